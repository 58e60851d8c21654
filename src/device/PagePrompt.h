#pragma once
#include <QObject>
#include <QtQml/qqmlregistration.h>

/// What a page's own prompt box says; PagePromptBox shows it. Unlike the app's prompt it ends with its page, and the
/// connection manager's messages don't replace it.
class PagePrompt : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("scripts own their prompts")
    Q_PROPERTY(QString text MEMBER m_text NOTIFY changed)
    Q_PROPERTY(QString warning MEMBER m_warning NOTIFY changed)
    Q_PROPERTY(bool shown MEMBER m_shown NOTIFY changed)
public:
    explicit PagePrompt(QObject *script) : QObject(script) {}

    void show(const QString &text, const QString &warning = {})
    {
        m_text = text;
        m_warning = warning;
        m_shown = true;
        emit changed();
    }
    void hide()
    {
        m_shown = false;
        emit changed();
    }

signals:
    void changed();

private:
    QString m_text, m_warning;
    bool m_shown = false;
};
