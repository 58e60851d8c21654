#pragma once
// Uses the real app as a person would: looks for words on the screen, taps them, types.
#include "shell/App.h"

#include <QCoreApplication>
#include <QElapsedTimer>
#include <QInputMethodEvent>
#include <QMouseEvent>
#include <QProcess>
#include <QThread>

#include <functional>

class Pupil {
public:
    explicit Pupil(App &app) : window(app.window()) {}

    /// What shows these words: a button, a row, a field's placeholder, an icon of that name. The one on top when there are
    /// several, or the first.
    QQuickItem *find(const QString &words, bool first = false) const
    {
        QList<QQuickItem *> found;
        collect(window.contentItem(), words, found);
        return found.isEmpty() ? nullptr : first ? found.first() : found.last();
    }
    bool sees(const QString &words) const { return find(words); }

    bool waitFor(const std::function<bool()> &isSo, double seconds = 15) const
    {
        QElapsedTimer since;
        for (since.start(); !isSo(); QThread::msleep(2)) {
            if (since.elapsed() > seconds * 1000)
                return false;
            QCoreApplication::processEvents();
        }
        return true;
    }
    bool waitFor(const QString &words, double seconds = 15) const
    {
        return waitFor([&] { return sees(words); }, seconds);
    }

    /// Taps the words when they are there and everything has come to rest. False when they don't come.
    bool tap(const QString &words, bool first = false)
    {
        QElapsedTimer moment;
        moment.start();
        waitFor([&] { return moment.elapsed() > 350; });
        if (!waitFor([&] { return find(words, first); }))
            return false;
        auto *item = find(words, first);
        QPointF middle = item->mapToScene(QPointF(item->width() / 2, item->height() / 2));
        mouse(QEvent::MouseButtonPress, middle);
        mouse(QEvent::MouseButtonRelease, middle);
        QCoreApplication::processEvents();
        return true;
    }
    bool type(const QString &placeholder, const QString &text)
    {
        if (!tap(placeholder) || !window.focusObject())
            return false;
        QInputMethodEvent event;
        event.setCommitString(text);
        QCoreApplication::sendEvent(window.focusObject(), &event);
        return true;
    }

    /// The phone's back key.
    void back()
    {
        for (auto type : {QEvent::KeyPress, QEvent::KeyRelease}) {
            QKeyEvent event(type, Qt::Key_Back, {});
            QCoreApplication::sendEvent(&window, &event);
        }
        QCoreApplication::processEvents();
    }

private:
    void collect(QQuickItem *item, const QString &words, QList<QQuickItem *> &found) const
    {
        if (!item->isVisible() || item->opacity() == 0)
            return;
        for (const char *property : {"text", "title", "placeholder", "name"})
            if (item->property(property).toString() == words && item->width() > 0 && item->isEnabled()) {
                QPointF middle = item->mapToScene(QPointF(item->width() / 2, item->height() / 2));
                if (QRectF(0, 0, window.width(), window.height()).contains(middle))
                    found.append(item);
                break;
            }
        for (QQuickItem *child : item->childItems())
            collect(child, words, found);
    }
    void mouse(QEvent::Type type, QPointF p)
    {
        auto button = type == QEvent::MouseButtonRelease ? Qt::NoButton : Qt::LeftButton;
        QMouseEvent event(type, p, window.mapToGlobal(p), Qt::LeftButton, button, {});
        QCoreApplication::sendEvent(&window, &event);
    }
    AppWindow &window;
};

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
        for (since.start(); since.elapsed() < 20000;)
            if (auto port = said(QStringLiteral("ready")); !port.isNull())
                return port.toInt();
        return 0;
    }

private:
    QProcess process;
    QString output;
};
