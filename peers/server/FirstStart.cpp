// What a new server has: the songs and textbooks, a logo, and on one's own machine six accounts with results and comments.
#include "Api.h"
#include "SmallPictures.h"
#include "SongFiles.h"

#include "base/Files.h"

#include <QBuffer>
#include <QImage>
#include <QPainter>

namespace server {

namespace {

QByteArray encoded(const QImage &picture, const char *format)
{
    QByteArray bytes;
    QBuffer buffer(&bytes);
    if (!buffer.open(QIODevice::WriteOnly) || !picture.save(&buffer, format, 90))
        throw std::runtime_error(std::string("can't write pictures as ") + format);
    return bytes;
}

// Teachers wear glasses.
QByteArray portrait(int number, bool woman, bool teacher)
{
    QImage picture(400, 400, QImage::Format_RGB32);
    picture.fill(QColor::fromHsv(number * 57 % 360, 45, 235));
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    QColor hair = number % 2 ? QColor(40, 34, 36) : QColor(84, 58, 44), skin(250, 219, 190);

    painter.setBrush(QColor::fromHsv((number * 57 + 180) % 360, 130, 170));
    painter.drawEllipse(QRectF(60, 305, 280, 220));
    painter.setBrush(hair);
    if (!woman)
        painter.drawEllipse(QRectF(105, 75, 190, 190));
    else if (number % 4 == 1)
        painter.drawRoundedRect(QRectF(102, 90, 196, 240), 90, 90);
    else
        for (int x : {92, 248})
            painter.drawEllipse(QRectF(x, 80, 60, 60));
    painter.setBrush(skin);
    painter.drawRect(QRectF(175, 260, 50, 60));
    painter.drawEllipse(QRectF(115, 110, 170, 190));
    painter.setBrush(hair);
    painter.drawChord(QRectF(113, 100, 174, 180), 20 * 16, 140 * 16);
    painter.setBrush(QColor(50, 40, 40));
    for (int x : {160, 228})
        painter.drawEllipse(QRectF(x, 202, 13, 16));
    painter.setBrush(Qt::NoBrush);
    painter.setPen(QPen(QColor(190, 84, 80), 6, Qt::SolidLine, Qt::RoundCap));
    painter.drawArc(QRectF(173, 222, 54, 40), 210 * 16, 120 * 16);
    if (teacher) {
        painter.setPen(QPen(QColor(60, 60, 70), 5));
        painter.drawEllipse(QRectF(143, 187, 46, 46));
        painter.drawEllipse(QRectF(211, 187, 46, 46));
        painter.drawLine(189, 208, 211, 208);
    }
    painter.end();
    return encoded(picture, "PNG");
}

QByteArray logo()
{
    QImage picture(400, 400, QImage::Format_RGB32);
    picture.fill(QColor(250, 245, 236));
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QPen(QColor(44, 38, 40), 6));
    for (int key = 0; key < 5; ++key) {
        painter.setBrush(Qt::white);
        painter.drawRoundedRect(QRectF(60 + key * 56, 90, 56, 220), 8, 8);
    }
    painter.setBrush(QColor(44, 38, 40));
    for (int key : {0, 1, 3})
        painter.drawRoundedRect(QRectF(98 + key * 56, 90, 36, 130), 5, 5);
    painter.end();
    return encoded(picture, "JPG");
}

void addUsers(Api &api)
{
    struct Person {
        const char *name, *summary, *address;
        int sex, birth;
    };
    static constexpr Person people[] = {
        {"林音老师", "弹琴二十年，教琴十二年。慢慢来，比较快。", "上海市|徐汇区", 2, 1985},
        {"周一鸣老师", "古典为主，偶尔爵士。欢迎来我的直播课。", "广东省|广州市", 1, 1990},
        {"小雨点", "今天也要练琴四十分钟！", "浙江省|杭州市", 2, 2013},
        {"陈子墨", "正在练《致爱丽丝》", "北京市|海淀区", 1, 2011},
        {"弹琴的橙子", "成年以后才开始学琴，不晚。", "四川省|成都市", 2, 1996},
        {"乐乐", "", "江苏省|南京市", 1, 2014},
    };
    int number = 0;
    for (const Person &person : people) {
        bool teacher = ++number <= 2;
        api::User user;
        user.Telephone = QStringLiteral("1380000000%1").arg(number);
        user.NickName = QString::fromUtf8(person.name);
        user.Summary = QString::fromUtf8(person.summary);
        user.Address = QString::fromUtf8(person.address);
        user.Sex = person.sex;
        user.Birthday = QDate(person.birth, 1 + number, 3 * number).startOfDay();
        user.Age = QDate::currentDate().year() - person.birth;
        user.Teacher = teacher;
        user.Enable = 1;
        api.db.insert(user);
        user.HeaderImg = api.store(user.Id, portrait(number, person.sex == 2, teacher), QStringLiteral("png"));
        user.HeaderThumImg = smallFace(user.HeaderImg);
        api.db.update(user);
    }
    // Hashing is slow by design, and this password is no secret: one hash serves all six.
    setPassword(api.db, FirstUserId, QStringLiteral("piano123"));
    api.db.run(
        "INSERT INTO Password (UserId, Salt, Hash) SELECT u.Id, p.Salt, p.Hash FROM User u, Password p WHERE u.Id <> p.UserId");
}

qint64 songId(Api &api, const char *title)
{
    return api.db.value<qint64>("SELECT Id FROM Music WHERE Title = ?", QString::fromUtf8(title));
}

// Accounts are counted from 1, as their telephones are. The third has no results and comments: it is the one to try
// the app with as a new pupil.
void addResults(Api &api)
{
    struct Result {
        const char *song;
        int account, grade, seconds;
    };
    static constexpr Result results[] = {
        {"欢乐颂", 1, 99, 50},   {"欢乐颂", 2, 97, 52},   {"欢乐颂", 4, 91, 58},   {"欢乐颂", 5, 84, 66}, {"欢乐颂", 6, 72, 80},
        {"致爱丽丝", 1, 98, 64}, {"致爱丽丝", 4, 86, 75}, {"致爱丽丝", 5, 69, 96}, {"茉莉花", 2, 96, 92}, {"茉莉花", 5, 88, 101},
        {"卡农", 2, 95, 98},     {"卡农", 4, 77, 120},    {"小蜜蜂", 6, 93, 36},   {"小蜜蜂", 5, 90, 38},
    };
    for (const Result &result : results) {
        api::PlayInfo played;
        played.UserId = FirstUserId + result.account - 1;
        played.MusicId = songId(api, result.song);
        played.GameTypeId = int(api::GameTypeEnum::走谱);
        played.Grades = played.Grades_1 = played.Grades_2 = played.Grades_3 = result.grade;
        played.Duration = result.seconds;
        played.PlayData = QLatin1String("");
        api.db.insert(played);
        api.db.run("UPDATE Music SET PlayCount = PlayCount + 1 WHERE Id = ?", played.MusicId);
    }
}

void addComments(Api &api)
{
    struct Comment {
        const char *song;
        int account;
        const char *text;
    };
    static constexpr Comment comments[] = {
        {"欢乐颂", 1, "第四小节的附点要数满，先分手慢练，再合起来。"},
        {"欢乐颂", 6, "我会弹前八小节啦！"},
        {"欢乐颂", 5, "学琴第三个月，这是我完整弹下来的第一首曲子。"},
        {"欢乐颂", 4, "第十二小节那个提前进来的音总是弹晚。"},
        {"欢乐颂", 2, "那是切分音，跟着左手数拍子就不会晚了。"},
        {"欢乐颂", 6, "今天得了72分，明天继续。"},
        {"致爱丽丝", 4, "左右手交接的地方练了一个星期，终于连起来了。"},
        {"致爱丽丝", 1, "踏板跟着左手的低音换，声音会干净很多。"},
        {"茉莉花", 5, "弹给妈妈听，她跟着唱起来了。"},
        {"卡农", 2, "左手从头到尾只有八个和弦，先把它背下来。"},
        {"小蜜蜂", 6, "嗡嗡嗡，真好玩！"},
    };
    for (const Comment &comment : comments) {
        api::ViewComment said;
        said.UserId = FirstUserId + comment.account - 1;
        said.CollectionEnumId = int(api::CollectionEnum::曲谱);
        said.ContentId = songId(api, comment.song);
        said.Content = QString::fromUtf8(comment.text);
        api.db.insert(said);
    }
}

}

// One step ahead of a new qinfang-piano, which never looks into the file.
void addFirmware(Api &api)
{
    if (std::filesystem::exists(api.options.data / "firmware.json"))
        return;
    base::writeFile(api.files / "firmware/piano-1.2.bin", "qinfang-piano 1.2\n");
    base::writeFile(api.options.data / "firmware.json",
                    R"([{"PianoType": 2, "Version": 258, "DownUrl": "firmware/piano-1.2.bin", "UpdateInfo": "固件 1.2"}])");
}

void closeSampleAccounts(Database &db)
{
    db.run("DELETE FROM Token WHERE UserId < ?", FirstOwnUserId);
    db.run("UPDATE User SET SubscribeOpen = 0 WHERE Id < ?", FirstOwnUserId);
}

void firstStart(Api &api)
{
    addOwnSongs(api);
    // The numbers of the sample accounts are never anybody else's.
    const bool samples = api.options.sampleAccounts;
    api.db.run("INSERT INTO sqlite_sequence (name, seq) VALUES ('User', ?)", (samples ? FirstUserId : FirstOwnUserId) - 1);
    if (samples) {
        addUsers(api);
        addResults(api);
        addComments(api);
    }
    QByteArray picture = logo();
    base::writeFile(api.files / "Logo.jpg", {picture.constData(), size_t(picture.size())});
}

}
