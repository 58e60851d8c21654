#pragma once
#include "social/groups/GroupScript.h"

/// The page "ChangeGroupInfoUI": picture, name, introduction and notification of a group. Only what the user has changed
/// is sent, so that it doesn't undo what another admin has written meanwhile.
class GroupForm : public GroupScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString GroupHead READ GroupHead NOTIFY headChanged)
public:
    void Awake() override;
    void Update(double dt) override;

    /// Opens the picture library.
    Q_INVOKABLE static void ChangeGroupHead();
    /// Saves.
    Q_INVOKABLE void ChangeGroupName(const QString &name, const QString &introduction, const QString &notification);

    QString GroupHead() const { return m_head; }

signals:
    void headChanged();
    /// Once: the texts with which the fields begin.
    void filled(const QString &name, const QString &introduction, const QString &notification);

private:
    im::Group m_atStart;
    QString m_head;
};
