#pragma once
#include "peers/piano/PianoPeer.h"
#include "peers/server/Server.h"
#include "testing/Log.h"
#include "testing/Pupil.h"

#include <QTemporaryDir>

#include <memory>

class App;

/// The real app for one test, with a server of its own and, when asked for, a piano. It starts at the home screen:
///
///     School school;
///     auto &piano = school.connectPiano();
///     ASSERT_TRUE(school.tap("曲库"));
///
/// A failed test leaves a picture of the screen in the temporary folder.
class School : public Pupil {
public:
    struct Options {
        QString telephone = "13800000003"; ///< who is signed in; nobody, and the login scene, when empty
        QSize screen{1242, 2688};
        std::function<void(server::WebServer::Options &)> server = {}; ///< changes how the server is started
        QString settings = {};  ///< the settings file of another school, whose server is used: see Seat
        bool messaging = false; ///< starts the messaging service too, and returns when the app is signed in to it: see Peer
        bool watchesLiveRooms = false;         ///< as in real life, a live room goes offline 15 s after its owner is out of it
        std::chrono::seconds linePatience{60}; ///< until a member of a class or call whose app has died counts as gone
    };
    School() : School(Options{}) {}
    explicit School(Options options);
    ~School();

    App &app() { return *m_app; }
    AppWindow &window() { return *m_window; }
    /// A path in the test's own folder.
    QString path(const QString &name) const { return m_folder.filePath(name); }
    /// Ends the app and starts it again on the same files, signed in as before, with or without a server.
    void restartApp();
    /// The same after its folder, at first path("app"), was moved to path(name).
    void moveApp(const QString &name);

    server::WebServer &server() { return *m_server; }
    /// The last line of the server that begins with this word, without the word.
    QString serverSaid(const QString &word) const;
    void stopServer() { m_server.reset(); }
    /// Again, on its port and with its data.
    void startServer();

    /// Ends broker and service, and starts them again on their data.
    void stopMessaging();
    void startMessaging();

    /// Switches a piano on, if there is none, and returns when the app is connected to it. Its link stays up however
    /// fast the test's clock runs.
    peers::PianoPeer &connectPiano(const peers::PianoPeer::Options &options = {});
    peers::PianoPeer &piano() { return *m_piano; }
    /// Switches it off and returns when the app has noticed.
    void losePiano();

private:
    void startApp();
    struct Parts;
    Options m_options;
    QTemporaryDir m_folder;
    QString m_appFolder = "app";
    std::unique_ptr<Parts> m_parts;
    std::unique_ptr<server::WebServer> m_server;
    std::unique_ptr<peers::PianoPeer> m_piano;
    std::unique_ptr<App> m_app;
};
