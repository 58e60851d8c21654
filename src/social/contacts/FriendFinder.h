#pragma once
#include "social/contacts/ServiceScript.h"

/// The page "AddFriendUI": looks a user up by id.
class FriendFinder : public ServiceScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString IdInputBox MEMBER m_typed NOTIFY typedChanged)
    Q_PROPERTY(QString ownId READ ownId CONSTANT)
public:
    static constexpr const char *PageName = "AddFriendUI", *MenuName = "AddUI";

    Q_INVOKABLE void bntFindFrend();
    static QString ownId();

signals:
    void typedChanged();

private:
    QString m_typed;
};
