#pragma once
#include <QCoreApplication>
#include <QElapsedTimer>
#include <QProcess>

/// One of the programs beside the app, with what it writes on standard output.
class Program {
public:
    Program(const QString &name, const QStringList &arguments)
    {
        m_process.setProcessChannelMode(QProcess::ForwardedErrorChannel);
        m_process.start(QCoreApplication::applicationDirPath() + '/' + name, arguments);
    }
    ~Program() { stop(); }
    void stop()
    {
        m_process.kill();
        m_process.waitForFinished();
    }
    /// What it has returned and written, once it has ended by itself.
    std::pair<int, QString> result()
    {
        m_process.waitForFinished(120000);
        return {m_process.exitCode(), m_output += QString::fromUtf8(m_process.readAllStandardOutput())};
    }
    qint64 id() const { return m_process.processId(); }
    /// What follows the first word of the last line that begins with it; null when there is none yet.
    QString said(const QString &word)
    {
        m_process.waitForReadyRead(1);
        m_output += QString::fromUtf8(m_process.readAllStandardOutput());
        auto at = m_output.lastIndexOf(word + ' ');
        auto end = m_output.indexOf('\n', at);
        return at < 0 || end < 0 ? QString() : m_output.mid(at + word.size() + 1, end - at - word.size() - 1);
    }
    /// The port on which it listens.
    int port()
    {
        QElapsedTimer since;
        for (since.start(); since.elapsed() < 120000;)
            if (auto port = said(QStringLiteral("ready")); !port.isNull())
                return port.toInt();
        return 0;
    }

private:
    QProcess m_process;
    QString m_output;
};
