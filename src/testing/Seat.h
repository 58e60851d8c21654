#pragma once
#include "testing/School.h"

#include <QJsonArray>
#include <QProcess>

/// A further person at the server of a School: an app in a process of its own, with its own files and piano, which runs
/// on in real time between the calls. For chats and classes.
///
///     School teacher({.telephone = "13800000001"});
///     Seat pupil(teacher, "13800000003");
///     ASSERT_TRUE(pupil.tap("消息"));
///
/// The operations are those of Pupil. While one is awaited, the school's own frames go on. An unexpected warning of the
/// seat fails the test.
class Seat {
public:
    Seat(School &school, const QString &telephone);
    ~Seat();

    bool tap(const QString &words, bool first = false) { return ask({"tap", words, first}).toBool(); }
    bool type(const QString &placeholder, const QString &text) { return ask({"type", placeholder, text}).toBool(); }
    void back() { ask({"back"}); }
    bool sees(const QString &words) { return ask({"sees", words}).toBool(); }
    bool waitFor(const QString &words) { return ask({"waitFor", words}).toBool(); }
    QStringList texts() { return ask({"texts"}).toVariant().toStringList(); }
    void shot(const QString &name) { ask({"shot", name}); }
    /// As a picture, for somebody else's camera.
    bool saveScreen(const QString &file) { return ask({"saveScreen", file}).toBool(); }
    void expectLog(const QString &pattern) { ask({"expectLog", pattern}); }

    void connectPiano() { ask({"connectPiano"}); }
    /// Somebody strikes a key of this seat's piano; force 0 lets go.
    void press(int key, int force) { ask({"press", key, force}); }
    /// The keys that its piano has played by itself so far.
    QList<int> played() { return askNumbers("played"); }
    /// Their times on its timeline.
    QList<int> playedAtMs() { return askNumbers("playedAtMs"); }
    /// Those of them that are still down.
    QList<int> keysDown() { return askNumbers("keysDown"); }
    /// See testing/LiveState.h.
    QString liveState() { return ask({"liveState"}).toString(); }
    /// See testing/ChatState.h.
    QStringList chatLines() { return ask({"chatLines"}).toVariant().toStringList(); }
    QList<int> badges() { return askNumbers("badges"); }
    /// While held, the seat's frames go on between the calls but take no time: its countdowns wait for a busy machine.
    void holdClock(bool held) { ask({"holdClock", held}); }
    /// The app dies without a word to anybody. No call may follow.
    void kill();

private:
    QJsonValue ask(const QJsonArray &call);
    QList<int> askNumbers(const QString &call);
    School &m_school;
    QProcess m_process;
    bool m_killed = false;
};
