#pragma once
#include "engine/Guarded.h"

#include <QStringList>
#include <QtQml/qqmlregistration.h>

/// The topics of works, of which at most one is chosen.
class TopicChoice : public GuardedObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("part of a page's script")
    Q_PROPERTY(QStringList labels READ labels CONSTANT)
    Q_PROPERTY(int chosen READ chosen NOTIFY chosenChanged)
    Q_PROPERTY(QString label READ label NOTIFY chosenChanged)
public:
    /// The key by which the server knows each topic, and its name.
    static const QList<std::pair<QString, QString>> TagDict;

    using GuardedObject::GuardedObject;

    /// Chooses that topic, or none if it was the chosen one or `num` is -1.
    Q_INVOKABLE void OnTopicSelection(int num);
    void chooseByKey(const QString &key);

    static QStringList labels();
    int chosen() const { return m_chosen; }
    /// Of the chosen topic; empty without one.
    QString label() const { return labels().value(m_chosen); }
    QString TileContent() const { return TagDict.value(m_chosen).first; }

signals:
    void chosenChanged();

private:
    int m_chosen = -1;
};
