// What a newcomer finds in the square.
#include "Api.h"

#include "base/Files.h"
#include "base/Program.h"
#include "peers/music/Performances.h"
#include "piano/PlayFile.h"

#include <QRandomGenerator>

namespace server {

namespace {

const QString SampleFolder = QStringLiteral("works");

qint64 userOf(int account) { return FirstUserId + account - 1; }

bool stillThere(Api &api, int account)
{
    return api.db.value<qint64>("SELECT COUNT(*) FROM User WHERE Id = ? AND Deleted = 0", userOf(account));
}

QByteArray keyStreamOf(const music::Performance &performance)
{
    using namespace QK::Piano::Communication::Models;
    std::vector<PlayKey> keys;
    for (const music::Stroke &stroke : performance.strokes())
        keys.emplace_back(keys.size(), stroke.time, stroke.key, stroke.force, stroke.length);
    const Bytes bytes = PlayFile::GetPlayDatas(keys);
    return {reinterpret_cast<const char *>(bytes.data()), qsizetype(bytes.size())};
}

qint64 publish(Api &api, const music::Performance &performance, int hoursAgo)
{
    const QString files = SampleFolder + u'/' + QLatin1String(performance.name);
    api::CreativeCenter work;
    work.UserId = userOf(performance.account);
    work.HeadLine = QString::fromUtf8(performance.title);
    work.Tags = QLatin1String(performance.topic);
    work.Address = QString::fromUtf8(performance.city);
    work.SecretCode = QRandomGenerator::system()->bounded(1, 100);
    work.PlayData_B = encipher(keyStreamOf(performance), work.SecretCode);
    work.PlayFilePath = api.store(work.UserId, work.PlayData_B, QStringLiteral("key"));
    work.PlayDataLength = performance.lengthMs() / 1000 * 1000;
    work.PosterImg = files + ".jpg";
    work.VideoUrl = files + ".mp4";
    work.VideoTime = performance.videoLengthMs() / 1000 * 1000;
    work.VideoOffset = performance.offsetMs;
    work.Published = work.Enable = 1;
    work.PublishTime = api::localNow().addSecs(-3600 * hoursAgo);
    api.db.insert(work);
    return work.Id;
}

// Whoever has commented on a work has liked it too, but for its author.
void addReactions(Api &api, const music::Performance &performance, qint64 work)
{
    struct Comment {
        const char *work;
        int account;
        const char *text;
    };
    static constexpr Comment comments[] = {
        {"twinkle", 1, "节奏很稳，乐乐真棒！"},
        {"twinkle", 4, "我第一首弹的也是这个。"},
        {"minuet", 4, "跟着这个速度练，左手终于不乱了。"},
        {"minuet", 6, "老师，什么时候教下一首呀？"},
        {"minuet", 1, "先把这一首弹熟，下周就教。"},
        {"jasmine", 2, "乐句唱起来了，很有味道。"},
        {"bamboo", 5, "连上钢琴听，像雨下在自己家里。"},
        {"turkish", 6, "好快！我什么时候才能弹这个？"},
        {"turkish", 4, "已经下载了，慢慢学。"},
        {"turkish", 1, "倚音很干净。"},
        {"elise", 1, "比上个星期连贯多了，踏板再换得快一点。"},
        {"elise", 5, "太好听了，这是我的下一个目标。"},
    };
    for (const Comment &comment : comments) {
        if (qstrcmp(comment.work, performance.name) != 0 || !stillThere(api, comment.account))
            continue;
        api::ViewComment said;
        api::Collection liked;
        liked.UserId = said.UserId = userOf(comment.account);
        liked.CollectionEnumId = said.CollectionEnumId = int(api::CollectionEnum::创作);
        liked.ContentId = said.ContentId = work;
        said.Content = QString::fromUtf8(comment.text);
        liked.FavoritesEnumId = int(api::FavoritesEnum::点赞);
        api.db.insert(said);
        if (comment.account != performance.account)
            api.db.insert(liked);
    }
}

}

void addSampleWorks(Api &api)
{
    if (api.db.value<qint64>("SELECT COUNT(*) FROM CreativeCenter"))
        return;
    int left = std::size(music::performances);
    for (const music::Performance &performance : music::performances) {
        const int hoursAgo = 19 * --left + 2;
        if (stillThere(api, performance.account))
            addReactions(api, performance, publish(api, performance, hoursAgo));
    }
}

void makeSampleFile(Api &api, const QStringList &path)
{
    if (path.size() != 2 || path[0] != SampleFolder)
        return;
    for (const music::Performance &performance : music::performances)
        for (const char *ending : {".mp4", ".jpg"})
            if (const std::string name = std::string(performance.name) + ending; name == path[1].toStdString())
                base::writeFile(api.files / SampleFolder.toStdString() / name,
                                base::readFile(base::asset("works/" + name)).value());
}

}
