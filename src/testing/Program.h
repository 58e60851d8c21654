#pragma once
#include <QCoreApplication>
#include <QElapsedTimer>
#include <QProcess>

/// One of the programs beside the app, with what it writes on standard output.
class Program {
public:
    Program(const QString &name, const QStringList &arguments)
    {
        process.setProcessChannelMode(QProcess::ForwardedErrorChannel);
        process.start(QCoreApplication::applicationDirPath() + '/' + name, arguments);
    }
    ~Program() { stop(); }
    void stop()
    {
        process.kill();
        process.waitForFinished();
    }
    /// What it has returned and written, once it has ended by itself.
    std::pair<int, QString> result()
    {
        process.waitForFinished(120000);
        return {process.exitCode(), output += QString::fromUtf8(process.readAllStandardOutput())};
    }
    qint64 id() const { return process.processId(); }
    /// What follows the first word of the last line that begins with it; null when there is none yet.
    QString said(const QString &word)
    {
        process.waitForReadyRead(1);
        output += QString::fromUtf8(process.readAllStandardOutput());
        auto at = output.lastIndexOf(word + ' ');
        auto end = output.indexOf('\n', at);
        return at < 0 || end < 0 ? QString() : output.mid(at + word.size() + 1, end - at - word.size() - 1);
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
    QProcess process;
    QString output;
};
