#pragma once
#include "engine/SceneScript.h"
#include "messaging/Records.h"

/// The message tab "MessPage": what its buttons and the rows of ConversationList do.
class MessageTab : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(int requestCount READ requestCount NOTIFY requestCountChanged)
    /// The name of the conversation that a long press has chosen.
    Q_PROPERTY(QString toolBoxTitle READ toolBoxTitle NOTIFY toolBoxRequested)
public:
    static constexpr const char *PageName = "MessPage";

    MessageTab();

    Q_INVOKABLE static void OnSousuo();
    Q_INVOKABLE static void OnMailListUI();
    Q_INVOKABLE static void OnWorkUI();
    Q_INVOKABLE static void AddClick();
    Q_INVOKABLE static void retry();

    Q_INVOKABLE static void openRow(int row);
    Q_INVOKABLE void ToolBoxIsShow(int row);
    /// Deletes the chosen conversation, wherever its row has moved meanwhile.
    Q_INVOKABLE void chatObjiectDelet();

    int requestCount() const;
    QString toolBoxTitle() const { return m_chosen.showName; }

signals:
    void requestCountChanged();
    void toolBoxRequested();

private:
    im::Conversation m_chosen;
};
