// Older operations, which nothing calls: exchanged with the usual programs where there are some.
#include "TestKeys.h"
#include "webapi/DateTimeHelper.h"
#include "webapi/ExcelAccess.h"
#include "webapi/FlieTool.h"
#include "webapi/OldAccounts.h"
#include "webapi/OldTools.h"
#include "webapi/SecurityHelper.h"
#include "webapi/SerializeDataManager.h"
#include "webapi/ToolImage.h"
#include "webapi/ToolWrite.h"
#include "webapi/YCTool.h"
#include "webapi/ZipHelper.h"

#include <QColor>
#include <QDir>
#include <QFile>
#include <QImage>
#include <QTemporaryDir>

#include <gtest/gtest.h>
#include <zip.h>

using namespace QK::Helper;

namespace {

struct OldForms : ::testing::Test {
    QTemporaryDir dir;
    QString path(const QString &name) const { return dir.filePath(name); }
    void write(const QString &name, const QByteArray &bytes) const
    {
        QFile file(path(name));
        ASSERT_TRUE(file.open(QIODevice::WriteOnly) && file.write(bytes) == bytes.size());
    }
    QByteArray read(const QString &name) const
    {
        QFile file(path(name));
        return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray("(missing)");
    }
    void run(const std::string &command) const
    {
        ASSERT_EQ(std::system(("cd '" + dir.path().toStdString() + "' && " + command).c_str()), 0) << command;
    }
};

}

TEST_F(OldForms, StreamsThatOtherProgramsWriteAndRead)
{
    const QByteArray text = QByteArray("practise slowly\n").repeated(5000);
    write("plain", text);
    run("tar cf theirs.tar plain && bzip2 -c plain > theirs.bz2");
    write("theirs.zlib", qCompress(text).mid(4)); // after the length that Qt puts in front

    const struct {
        const char *name;
        QByteArray (*pack)(QByteArray &, bool);
        QByteArray (*unpack)(QByteArray &, bool);
        QString (*packText)(const QString &);
        QString (*unpackText)(const QString &);
    } forms[] = {{"zlib", ZipHelper::ZipCompress, ZipHelper::ZipDeCompress, ZipHelper::ZipCompress, ZipHelper::ZipDeCompress},
                 {"tar", ZipHelper::TarCompress, ZipHelper::TarDeCompress, ZipHelper::TarCompress, ZipHelper::TarDeCompress},
                 {"bz2", ZipHelper::BZipCompress, ZipHelper::BZipDeCompress, ZipHelper::BZipCompress, ZipHelper::BZipDeCompress}};
    for (const auto &form : forms) {
        SCOPED_TRACE(form.name);
        QByteArray data = read(QStringLiteral("theirs.") + form.name);
        EXPECT_EQ(form.unpack(data, false), text);

        for (QByteArray cutOff : {data.first(data.size() / 8), QByteArray(), QByteArray("garbage")}) {
            const QByteArray before = cutOff;
            EXPECT_THROW(form.unpack(cutOff, true), std::runtime_error);
            EXPECT_EQ(cutOff, before);
        }
        data = text;
        write(QStringLiteral("ours.") + form.name, form.pack(data, true));
        EXPECT_EQ(data, QByteArray(text.size(), '\0'));
        EXPECT_EQ(form.unpackText(form.packText("慢练")), "慢练");
        EXPECT_EQ(form.unpackText(form.packText("")), "");
    }
    run("tar xOf ours.tar | cmp - plain && bzip2 -dc ours.bz2 | cmp - plain");
    EXPECT_EQ(qUncompress(QByteArray(4, '\x1') + read("ours.zlib")), text);
    EXPECT_EQ(ZipHelper::GZipDeCompress(ZipHelper::GZipCompress(QStringLiteral("慢练"))), "慢练");
}

TEST_F(OldForms, ArchivesOnTheCallersThread)
{
    write("a", "first");
    QDir(dir.path()).mkpath("F/sub");
    write("F/b", "second");
    EXPECT_THROW(ZipHelper::ZipCompress({path("a")}, path("x.zip"), 10), std::invalid_argument);
    EXPECT_THROW(ZipHelper::ZipCompress({path("a")}, path("none/x.zip"), 9), std::invalid_argument);
    EXPECT_THROW(ZipHelper::ZipCompress({path("a"), path("none")}, path("x.zip"), 9), std::runtime_error);
    EXPECT_FALSE(QFile::exists(path("x.zip")));
    ZipHelper::ZipCompress({path("a"), path("F/b")}, path("x.zip"), 0);
    EXPECT_THROW(ZipHelper::ZipDeCompress(path("x.zip"), path("out")), std::invalid_argument);
    QDir(dir.path()).mkpath("out");
    ZipHelper::ZipDeCompress(path("x.zip"), path("out"));
    EXPECT_EQ(read("out/a") + read("out/b"), "firstsecond");

    zip_t *archive = zip_open(path("parts.zip").toUtf8(), ZIP_CREATE, nullptr);
    EXPECT_TRUE(ZipHelper::ZipFile(path("a"), "", archive) && ZipHelper::ZipDirectory(path("F"), "G", archive));
    EXPECT_THROW(ZipHelper::ZipFile(path("none"), "", archive), std::runtime_error);
    ASSERT_EQ(zip_close(archive), 0);
    run("unzip -Z1 parts.zip | tr '\\n' ' ' | grep -qx 'a G/F/ G/F/b G/F/sub/ '");
    QFile stream(path("parts.zip"));
    ASSERT_TRUE(stream.open(QIODevice::ReadOnly));
    ZipHelper::UnzipFile(stream, path("streamed"));
    EXPECT_EQ(read("streamed/G/F/b"), "second");
}

TEST_F(OldForms, CiphersOfTexts)
{
    loadTestKeys();
    const QString text = "慢练 13800000000";
    EXPECT_EQ(AESHelper::Decrypt(AESHelper::Encrypt(text, "a phrase"), QStringLiteral("a phrase")), text);
    EXPECT_EQ(AESHelper::Encrypt(text, QString()), text.toUtf8());
    EXPECT_THROW(AESHelper::Encrypt(QString(), QStringLiteral("a phrase")), std::invalid_argument);
    EXPECT_THROW(AESHelper::DecryptStringFromBytes_Aes("x", {}, "y"), std::invalid_argument);

    write("keys", "first\nsecond\n");
    ToolBox::miTool::keys = path("keys").toStdString();
    EXPECT_EQ(ToolBox::miTool::Encrypt("ab", 1), "Egc="); // 'a' ^ 's', 'b' ^ 'e'
    EXPECT_EQ(ToolBox::miTool::Decrypt(ToolBox::miTool::Encrypt(text, 0), 0), text);
    EXPECT_THROW(ToolBox::miTool::Encrypt(text, 2), std::invalid_argument);
    EXPECT_EQ(ToolBox::miTool::Decrypt("no Base64!", 0), "no Base64!");

    const QString scrambled = AESHelper::Decrypt_CY(ToolBox::miTool::strToBase(text), 7);
    EXPECT_NE(scrambled, text);
    EXPECT_EQ(AESHelper::Decrypt_CY(ToolBox::miTool::strToBase(scrambled), 7), text);
    EXPECT_EQ(AESHelper::Decrypt_CY(ToolBox::miTool::strToBase(text), -1), text);

    EXPECT_THROW(SecurityHelper::GetMD5salt("a"), std::logic_error);
    SecurityHelper::salt = "bc";
    EXPECT_EQ(SecurityHelper::GetMD5salt("a"), "900150983CD24FB0D6963F7D28E17F72");
    SecurityHelper::salt.clear();
    EXPECT_EQ(SecurityHelper::GetLoginAscii("AB", 16), "|41|42");
    EXPECT_EQ(DateTimeHelper::Tostr().size(), 18);
    EXPECT_EQ(ToolBox::YCTool::timePointToString(61005), "1970:01:01 00:01:01.005");
}

TEST_F(OldForms, FilesAndPictures)
{
    EXPECT_TRUE(ToolBox::FlieTool::CreatFlie(path("a"), "一"));
    EXPECT_FALSE(ToolBox::FlieTool::CreatFlie(path("a"), "二"));
    EXPECT_EQ(read("a"), "一");

    using Songs = QList<QK::WebAPI::Client::Music>;
    Songs songs(1);
    songs[0].Id = 5000000000;
    const QByteArray bytes = SerializeDataManager::Serialize<Songs>(path("songs"), songs);
    EXPECT_EQ(read("songs"), bytes);
    EXPECT_EQ(SerializeDataManager::Deserialize<Songs>(path("songs")).value()[0].Id, 5000000000);
    EXPECT_FALSE(SerializeDataManager::Deserialize<int>(path("songs")));
    Older::ReturnInfo<Older::PianoTeacher, Datas> reply;
    reply.Data.emplace().Musics.Title = "夜曲";
    const QByteArray json = QK::WebAPI::Client::toJsonText(reply);
    EXPECT_EQ(QK::WebAPI::Client::fromJsonText<decltype(reply)>(json).value().Data.value().Musics.Title, "夜曲");
    EXPECT_FALSE(SerializeDataManager::Deserialize<Songs>(path("missing")));

    QImage red(2, 2, QImage::Format_RGB32), blue = red;
    red.fill(Qt::red);
    blue.fill(Qt::blue);
    const QImage stack = ToolBox::ToolImage::ImgGerge({red, blue}, 3, 4);
    EXPECT_EQ(stack.size(), QSize(3, 8));
    EXPECT_EQ(stack.pixelColor(1, 0), QColor(Qt::blue));
    EXPECT_EQ(ToolBox::ToolImage::Base64ToImg(QByteArray::fromBase64(ToolBox::ToolImage::imageString.toLatin1())), stack);
    EXPECT_EQ(ToolBox::ToolImage::ColorToByte({Qt::red, Qt::blue}, 2, 1, 2).toHex(),
              QByteArray("ff0000ff00000000ff0000ff").repeated(2));
    EXPECT_EQ(ToolBox::ToolImage::ColorToByte({Qt::red}, 2, 1, 2), "");

    ASSERT_TRUE(red.save(path("7.jpg")));
    QList<QSize> shown;
    for (const QString address : {"http://127.0.0.1:9/never-asked.jpg", ""})
        ToolWrite::IntentImages(dir.path(), address, "7", [&](const QImage &picture) { shown += picture.size(); });
    EXPECT_EQ(shown, (QList{QSize(2, 2), QSize(0, 0)}));
    EXPECT_TRUE(ToolWrite::Texture2DToBase64(red).startsWith("/9j")); // FF D8 FF
}

TEST_F(OldForms, WorkbookCellsAndRows)
{
    const QString file = path("SingData.xlsx");
    Excels book = ExcelHelper::CreateExcel(file);
    EXPECT_EQ(ExcelHelper::LoadExcel(file).Tables.size(), 1);

    ExcelTable &table = *book.Find("sheet");
    table.SetValue(2, 1, QStringLiteral("gone"));
    table.SetValue(3, 2, qint64(12));
    table.SetCellTypeColumn(2, ExcelTableCellType::Popup, QStringList{"12", "13"});
    table.DeleteRow(2);
    const ExcelTableCell cell = table.GetCell(2, 2).value();
    EXPECT_EQ(cell.Value, "12");
    EXPECT_EQ(cell.Type, ExcelTableCellType::Popup);
    EXPECT_EQ(cell.ValueSelected.size(), 2);
    EXPECT_FALSE(table.GetCell(1, 2));
    table.CorrectSize(5, 30);
    EXPECT_EQ(table.NumberOfRows(), 5);
    EXPECT_EQ(table.NumberOfColumns(), 30);

    const auto fill = [&](const QString &name, const QStringList &values) {
        ExcelTable &sheet = book.AddTable(name);
        for (int column = 0; column < values.size(); ++column)
            sheet.SetValue(2, column + 1, values[column]);
    };
    fill("reviews", {"1", "2", "3", "", "", "", "", "", "content", "4", "song", "head", "5", "time", "1", "data"});
    fill("pupils",
         {"5000000000", "2", "3", "4", "8", "2024/3/5 14:30:00", "nick", "", "1", "9", "note", "2024-03-05T08:00:00", ""});
    fill("favourites", {"1", "2", "3", "picture", "title", "composer", "path", "content"});
    fill("applications", {"1", "2", "3", "30", "nick", "", "1", "9", "8", "soon"});
    ExcelHelper::SaveExcel(book, file);
    ExcelAccess::UseFolder(dir.path());
    const ReviewData review = ExcelAccess::SelectMenuTable4("reviews").value(0);
    EXPECT_EQ(review.rev_MusicTitle + review.rev_HeadPath + review.Commentsdatas, "songheaddata");
    const EnshrineData favourite = ExcelAccess::SelectMenuTable3("favourites").value(0);
    EXPECT_EQ(favourite.love_Level + favourite.love_SingName + favourite.love_ConentID, "3titlecontent");
    const auto pupil = ExcelAccess::StudentSubscribes("pupils").value(0);
    EXPECT_EQ(pupil.ID, 5000000000);
    EXPECT_EQ(pupil.Expires, QDateTime(QDate(2024, 3, 5), QTime(14, 30)));
    EXPECT_EQ(pupil.CreateTime.time().hour(), 8);
    EXPECT_THROW(ExcelAccess::ApplyStudentSubscribes("applications"), std::invalid_argument);
    ExcelAccess::UseFolder({});

    book.CleadeTable();
    ExcelHelper::SaveExcel(book, file);
    EXPECT_TRUE(ExcelHelper::LoadExcel(file).Tables.empty());
}
