#pragma once
#include "engine/SceneScript.h"

/// The comment templates of the correction page.
class Slogans : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QStringList texts READ texts NOTIFY textsChanged)
    Q_PROPERTY(QString countText READ SavaCount NOTIFY textsChanged) // "2/20"; empty without templates
public:
    Q_INVOKABLE void OnSaveClick(const QString &comment);
    /// The comment after a tap on a template: it takes the place of the one before, and stands below typed words.
    Q_INVOKABLE QString withTemplate(QString comment, const QString &text) const;

    QStringList texts() const { return m_texts; }
    QString SavaCount() const;
    void Awake() override;

signals:
    void textsChanged();

private:
    void read();

    QStringList m_texts;
};
