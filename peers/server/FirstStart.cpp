// What a new server has: six accounts, the songs and textbooks, a logo.
#include "Api.h"

#include "base/Files.h"
#include "peers/music/Songs.h"

#include <QBuffer>
#include <QImage>
#include <QPainter>
#include <QPainterPath>
#include <QRandomGenerator>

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
        api.db.update(user);
        setPassword(api.db, user.Id, QStringLiteral("piano123"));
    }
}

void addSongs(Api &api)
{
    for (music::Song &song : music::songs()) {
        api::Music &record = song.record;
        if (!song.chapter.isEmpty())
            record.Tags = song.chapter;
        record.SecretCode = QRandomGenerator::system()->bounded(1, 100);
        record.Enable = 1;
        api.db.insert(record);
        record.MusicPath = QStringLiteral("music/%1/").arg(record.Id);
        auto write = [&](const char *name, const QByteArray &bytes) {
            base::writeFile(api.files / (record.MusicPath + QLatin1String(name)).toStdString(),
                            {bytes.constData(), size_t(bytes.size())});
            return QString::fromLatin1(name);
        };
        record.Poster = write("poster.jpg", song.poster);
        record.MusicXML = write("score.xml", song.score);
        record.MusicXML_CMP = write("score.cmp", encipher(song.score, record.SecretCode));
        record.MusicText = write("play.txt", song.playText);
        record.MusicText_CMP = write("play.cmp", encipher(song.playText, record.SecretCode));
        api.db.update(record);
    }
    int bookAt = 0;
    for (const api::TextBooks &book : music::textbooks()) {
        ++bookAt;
        int at = 0;
        QList<QString> chapters = book.Chapter.value_or(QList<QString>());
        if (chapters.isEmpty())
            chapters.append(QString());
        for (const QString &chapter : chapters)
            api.db.run("INSERT INTO Chapter (Book, BookAt, Name, At) VALUES (?, ?, ?, ?)", book.Name, bookAt, chapter, ++at);
    }
}

}

void firstStart(Api &api)
{
    api.db.run("INSERT INTO sqlite_sequence (name, seq) VALUES ('User', 10000)"); // account ids of five digits
    addUsers(api);
    addSongs(api);
    QByteArray picture = logo();
    base::writeFile(api.files / "Logo.jpg", {picture.constData(), size_t(picture.size())});
}

}
