#pragma once
#include "engine/SceneScript.h"
#include "teaching/subscriptions/MySubsure.h"

/// The question before a row of my subscriptions is cancelled or deleted, and the request that follows a yes.
class MysubMessage : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(bool isOpen READ isOpen NOTIFY isOpenChanged)
    Q_PROPERTY(QString text READ text NOTIFY rowChanged)
    Q_PROPERTY(bool asks READ asks NOTIFY rowChanged) // false: it only tells that nothing can be done
    Q_PROPERTY(bool sending READ isSending NOTIFY sendingChanged)
public:
    void open(const MySubsure &row);
    Q_INVOKABLE void OnSureClick();
    Q_INVOKABLE void OnAbolishClick() { setOpen(false); }

    bool isOpen() const { return m_open; }
    QString text() const;
    bool asks() const { return m_row.ApplyID != 0; }
    bool isSending() const { return m_sending; }

signals:
    void isOpenChanged();
    void rowChanged();
    void sendingChanged();
    /// The server has been asked. The list may have changed even after a failure: the teacher may have been quicker.
    void sent();

private:
    void setOpen(bool open);
    void setSending(bool sending);

    MySubsure m_row;
    bool m_open = false, m_sending = false;
};
