#pragma once
#include "engine/SceneScript.h"
#include "webapi/HttpApi.h"

#include <map>

/// Brings the keys of a pupil's visits to the server, each visit into a record of its own. A batch is sent until it has
/// had a good reply, unchanged and before later ones; the server stores a repeated one once. What is unsent is kept in
/// the user's folder, so it also arrives after the app has been closed.
class RecordUploads {
public:
    using HttpApi = QK::WebAPI::Client::HttpApi;
    static constexpr double PeriodSeconds = 10;

    explicit RecordUploads(SceneScript *owner) : m_owner(owner) {}

    /// Forgets the visits of the last user, and goes on with those that are stored in this folder.
    void useFolder(const QString &userFolder);
    const QString &folder() const { return m_userFolder; }
    /// Sends nothing more until the next useFolder(); keys are still stored.
    void suspend() { m_suspended = true; }
    /// Every frame.
    void update(double dt);

    // The present visit is the last one begun.
    void begin(const QString &groupId);
    void add(const HttpApi::LiveKeys &batch);
    /// Adds the last keys, and sends what is left without waiting for the period.
    void leave(const HttpApi::LiveKeys &batch);
    /// Closes its record once every batch is in. `done` gets false as soon as a request fails.
    void close(std::function<void(bool)> done);
    /// Its last request has failed.
    bool isBehind() const;

private:
    struct Stored {
        QString GroupId;
        QDateTime Began;
        std::optional<QK::WebAPI::Client::PracticerRecord> practicerRecord;
        QList<QByteArray> Batches;
        QK_FIELDS(GroupId, Began, practicerRecord, Batches)
    };
    struct Visit : Stored {
        bool left = true, busy = false, failed = false;
        double retrySeconds = 0;
        std::function<void(bool)> closed = {};
    };

    void advance(int number);
    template <class Request, class Success> void send(int number, Request request, Success success);
    void store();

    SceneScript *m_owner;
    QString m_userFolder;
    std::map<int, Visit> m_visits;
    int m_count = 0, m_present = 0;
    bool m_suspended = false;
    double m_storeSeconds = 0; // until what could not be stored is stored again; 0: all is
};
