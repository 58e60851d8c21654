#pragma once
#include "engine/Guarded.h"
#include "piano/Models.h"

#include <QVariant>
#include <QtQml/qqmlregistration.h>

/// What the user can do with one piano of the list.
class soketeClick : public GuardedObject {
    Q_OBJECT
    QML_NAMED_ELEMENT(SoketeClick)
    Q_PROPERTY(QVariant localQKPiano READ pianoValue WRITE setPianoValue NOTIFY pianoChanged)
public:
    using QKPiano = QK::Piano::Communication::Models::QKPiano;

    /// Connects the piano, or ends its link.
    Q_INVOKABLE void click();
    /// Every change of the piano's nickname.
    Q_INVOKABLE void OnInputValueChangedzhuche(const QString &text);

    QKPiano piano() const { return localQKPiano; }
    void setPiano(const QKPiano &piano)
    {
        localQKPiano = piano;
        emit pianoChanged();
    }

signals:
    void pianoChanged();

private:
    QVariant pianoValue() const { return QVariant::fromValue(localQKPiano); } // QML only hands it through
    void setPianoValue(const QVariant &value) { setPiano(value.value<QKPiano>()); }
    QKPiano localQKPiano;
};
