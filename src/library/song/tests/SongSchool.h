#pragma once
#include "account/SeverLoad.h"
#include "engine/Device.h"
#include "engine/Pages.h"
#include "library/song/SingDetails.h"
#include "shell/EditorPages.h"
#include "testing/School.h"
#include "webapi/HttpApi.h"

#include <gtest/gtest.h>

/// The keys that a piano plays by itself from now on.
class HeardKeys {
public:
    using Play = peers::PianoPeer::Play;
    explicit HeardKeys(peers::PianoPeer &piano)
        : m_listening(piano.Plays.subscribe([this](const Play &key) {
              std::lock_guard lock(m_mutex);
              m_keys.push_back(key);
          }))
    {}
    std::vector<Play> keys()
    {
        std::lock_guard lock(m_mutex);
        return m_keys;
    }

private:
    std::mutex m_mutex;
    std::vector<Play> m_keys;
    base::Subscription m_listening;
};

/// A school whose pupil opens songs of the server's catalogue.
struct SongSchool : School {
    using School::School;
    using HttpApi = QK::WebAPI::Client::HttpApi;
    using Music = QK::WebAPI::Client::Music;
    using Trouble = server::WebServer::Trouble;
    static constexpr qint64 Twinkle = 1;   // a video, and neither ranking nor comments
    static constexpr qint64 TwoTigers = 2; // nothing at all
    static constexpr qint64 OdeToJoy = 19; // a video, five players, six comments

    static Music song(qint64 id) { return HttpApi::GetMusical(id).value().Data.value(); }
    void open(const Music &music, const SingDetails::Opening &opening = {})
    {
        SingDetails::open(music, opening);
        settle();
    }
    void open(qint64 id) { open(song(id)); }
    /// Waits for the app's prompt with this text, and closes it.
    testing::AssertionResult prompted(const QString &text)
    {
        if (!waitFor([&] { return EditorPages::instance->shown().contains("ProtmptPage"); }))
            return testing::AssertionFailure() << "no prompt";
        const QString said = EditorPages::instance->prompt();
        EditorPages::HintHide2();
        run(0.4);
        return said == text ? testing::AssertionSuccess() : testing::AssertionFailure() << said.toStdString();
    }
    /// What the user has on the server of one kind of relation.
    static QList<qint64> related(int favoritesEnumId, int collectionEnumId)
    {
        QList<qint64> ids;
        const auto records = HttpApi::GetCollection(favoritesEnumId, collectionEnumId, 0).value().Data.value();
        for (const auto &record : records)
            ids += record.ContentId;
        return ids;
    }
};
