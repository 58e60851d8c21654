#pragma once
// The tables of the user's workbook "SingData.xlsx" as records, one sheet for each kind.
#include "webapi/Json.h"
#include "webapi/OldRecords.h"
#include "webapi/Workbook.h"

#include <algorithm>

// A record's fields stand in the order of the sheet's columns. Headers are the texts of row 1, for the sheets that
// the app itself adds.

/// "Sheet0": the user's account card. The row of the logged-in user is the one with the telephone.
struct Login {
    QString m_LoginAll, m_Loginweek, m_Loginmoth, m_Loginexica, m_LoginLevel, m_LoginLevelExp, m_LoginAchievement, m_LoginOpenID,
        m_LoginUnionID, m_LoginUserName, m_LoginRealName;
    QString m_Logintele;     // 12: telephone
    QString m_LoginPassWord; // never written
    QString m_LoginNime;     // 14: nickname
    QString m_loginHead;     // 15: address of the head picture
    QString m_LoginSex, m_LoginAge, m_LoginAddress, m_LoginBirthday, m_LoginLiked, m_LoginID, m_LoginCreateTime,
        m_LoginUpdateTime;
    QString m_LoginheaderImgm; // 24: local path of the head picture
    QString m_Summary, m_Lable;
    QK_FIELDS(m_LoginAll, m_Loginweek, m_Loginmoth, m_Loginexica, m_LoginLevel, m_LoginLevelExp, m_LoginAchievement,
              m_LoginOpenID, m_LoginUnionID, m_LoginUserName, m_LoginRealName, m_Logintele, m_LoginPassWord, m_LoginNime,
              m_loginHead, m_LoginSex, m_LoginAge, m_LoginAddress, m_LoginBirthday, m_LoginLiked, m_LoginID, m_LoginCreateTime,
              m_LoginUpdateTime, m_LoginheaderImgm, m_Summary, m_Lable)
};

/// "Sheet1": songs.
struct Menu {
    QString m_Id;
    QString m_musicpath; // 2: the song's id
    QString m_Title, m_Year, m_StartTime, m_EndTime, m_Composer, m_Poster, m_MusicXML, m_AudioPath, m_VideoPath, m_LowVideoPath;
    QString m_Level; // "1" to "4"
    QString m_BaseType, m_Tags, m_Liked, m_PlayCount;
    QString m_Path; // 18: local folder of the song, "0" when there is none
    int m_SecretCode = 0;
    QString m_MusicText;
    QK_FIELDS(m_Id, m_musicpath, m_Title, m_Year, m_StartTime, m_EndTime, m_Composer, m_Poster, m_MusicXML, m_AudioPath,
              m_VideoPath, m_LowVideoPath, m_Level, m_BaseType, m_Tags, m_Liked, m_PlayCount, m_Path, m_SecretCode, m_MusicText)
};

/// "Sheet4": homework and practice records.
struct ExerciseData {
    int m_Homeworkid = 0, m_Id = 0;
    QString m_MusicPoster;
    int m_MusicLevel = 0;
    QString m_MusicTitle, m_MusicCompose;
    int m_PractiseId = 0, m_PractiseDuation = 0, m_PractiseGrade = 0;
    QString m_Remarks, m_Conent, m_Comment, status, m_WorkMid;
    int m_Submit = 0;
    QString m_Type; // 16: the list of the homework page that the row belongs to
    QString m_paths;
    QK_FIELDS(m_Homeworkid, m_Id, m_MusicPoster, m_MusicLevel, m_MusicTitle, m_MusicCompose, m_PractiseId, m_PractiseDuation,
              m_PractiseGrade, m_Remarks, m_Conent, m_Comment, status, m_WorkMid, m_Submit, m_Type, m_paths)
    static constexpr const char *Headers[] = {"Homeworkid",   "ID",         "MusicPostr",      "MusicLevel",    "MusicTile",
                                              "MusicCompose", "PractiseID", "PractiseDuation", "PractiseGrade", "Remarks",
                                              "Conent",       "Comment",    "Status",          "WorkMid",       "Submit",
                                              "Type",         "SingPath"};
};

/// "Sheet6": teacher cards.
struct YunData {
    QString Yun_NickName, Yun_CoverImg, Yun_SubscribeCount, Yun_TeachId, Yun_Path, Yun_Address;
    int MonthPrice = 0, QuarePrice = 0, HalfYearPrice = 0, YearPrice = 0, SeventFree = 0;
    QString Summery;
    QK_FIELDS(Yun_NickName, Yun_CoverImg, Yun_SubscribeCount, Yun_TeachId, Yun_Path, Yun_Address, MonthPrice, QuarePrice,
              HalfYearPrice, YearPrice, SeventFree, Summery)
    static constexpr const char *Headers[] = {"NickName",   "CoverImg",  "SubscribeCount", "TeachId",   "Path",        "Address",
                                              "MonthPrice", "QurePrice", "HalfyearPrice",  "YearPrice", "SeventPrice", "Summery"};
};

/// "Sheet7": organisation offers.
struct BasicDetailData {
    QString BasicDetail_YearDiscount, BasicDetail_HalfYearDiscount, BasicDetail_SeasonDiscount, BasicDetail_MonthPrice,
        BasicDetail_CoverImg, BasicDetail_Organization, BasicDetail_Summary, BasicDetail_OpenExperience, BasicDetail_DetailsImg,
        BasicDetail_TeachId, BasicDetail_Path, BasicDetail_detailsPath;
    QK_FIELDS(BasicDetail_YearDiscount, BasicDetail_HalfYearDiscount, BasicDetail_SeasonDiscount, BasicDetail_MonthPrice,
              BasicDetail_CoverImg, BasicDetail_Organization, BasicDetail_Summary, BasicDetail_OpenExperience,
              BasicDetail_DetailsImg, BasicDetail_TeachId, BasicDetail_Path, BasicDetail_detailsPath)
    static constexpr const char *Headers[] = {"YearDiscount", "HalfYearDiscount", "SeasonDiscount", "MonthPrice",
                                              "CoverImg",     "Organization",     "Summary",        "OpenExperience",
                                              "DetailsImg",   "TeachId",          "PathImg",        "detailsPath"};
};

/// "Sheet9": the user's subscriptions.
struct MySubsircebeData {
    QString MS_ID, MS_TeachID, MS_HeadImg, MS_NickName, MS_Audit, MS_CreateTime, MS_Duation, MS_Type, MS_HeadImagePath,
        MS_Exprice;
    QK_FIELDS(MS_ID, MS_TeachID, MS_HeadImg, MS_NickName, MS_Audit, MS_CreateTime, MS_Duation, MS_Type, MS_HeadImagePath,
              MS_Exprice)
    static constexpr const char *Headers[] = {"ID",         "TeachID", "HeadImage", "NickName",      "Audit",
                                              "CreateTime", "Duation", "Type",      "HeadImagePath", "Exprice"};
};

/// "Sheet11": the user's works on the older page.
struct CreationsData {
    int cre_ID = 0;
    QString cre_MID, cre_Name, cre_Poster, cre_Time, cre_PlayerXML, cre_PoserPath, cre_TxtName, cre_CodePlayXML, cre_Published;
    int cre_Duration = 0, cre_PlaybackTimes = 0, cre_Liked = 0;
    QString cre_Catalog, cre_CreationTime;
    int cre_SecretCode = 0;
    QK_FIELDS(cre_ID, cre_MID, cre_Name, cre_Poster, cre_Time, cre_PlayerXML, cre_PoserPath, cre_TxtName, cre_CodePlayXML,
              cre_Published, cre_Duration, cre_PlaybackTimes, cre_Liked, cre_Catalog, cre_CreationTime, cre_SecretCode)
    static constexpr const char *Headers[] = {
        "ID",          "MID",       "Name",     "Poster",        "Times", "PlayerXML", "PosterPath",   "TxtName",
        "CodePlayXML", "Published", "Duration", "PlayBackTimes", "Liked", "CatalogID", "CreationTime", "SecretCodes"};
};

/// "Sheet12" and "Sheet13": replies to the comments of a song and of a work.
struct CommentReviewData {
    QString com_id;
    int com_TypeID = 0, com_contentID = 0;
    QString com_title;
    int com_collectType = 0;
    QString com_userid, com_userhead, com_userNickName, com_content;
    int com_liked = 0;
    QString com_HeadPath, com_CreateTime;
    QString com_GiveUser; // 13: "1" when the user has liked the reply, else "0"
    QK_FIELDS(com_id, com_TypeID, com_contentID, com_title, com_collectType, com_userid, com_userhead, com_userNickName,
              com_content, com_liked, com_HeadPath, com_CreateTime, com_GiveUser)
    static constexpr const char *Headers[] = {
        "ID",           "TypeID",  "ContentID", "Title",          "CollectType", "UserID",  "UserHeadImage",
        "UserNickName", "Content", "Likeds",    "HeadImagePaths", "CreateTime",  "GiveUser"};
};

/// "Sheet121": comments of a work.
struct ReviewData {
    int IDS = 0; // place in a shown list; not stored
    QString rev_id;
    int rev_TypeID = 0, rev_contentID = 0;
    QString rev_title;
    int rev_collectType = 0;
    QString rev_userid, rev_userhead, rev_userNickName, rev_content;
    int rev_liked = 0;
    QString rev_HeadPath, rev_DiscussType, rev_CreateTime;
    QString rev_GiveUser; // 14: "1" when the user has liked the comment, else "0"
    // For the screens; not stored
    QString rev_MusicTitle, Commentsdatas;
    QList<ViewExperience> CommentChild; // its replies
    QK_FIELDS(rev_id, rev_TypeID, rev_contentID, rev_title, rev_collectType, rev_userid, rev_userhead, rev_userNickName,
              rev_content, rev_liked, rev_HeadPath, rev_DiscussType, rev_CreateTime, rev_GiveUser)
    static constexpr const char *Headers[] = {"ID",       "TypeID",     "ContentID",    "Title",   "CollectType",
                                              "UserID",   "UserHead",   "UserNickName", "Content", "Likeds",
                                              "HeadPath", "DiscussNum", "CreateTime",   "GiveUser"};
};

/// A player of a song's ranking, from before rankings had stores of their own.
struct SingRankData {
    QString m_Id, m_MusicID, m_Head, m_Nickname, m_SubName, m_Duration, m_Grade, m_HeadPath;
    QK_FIELDS(m_Id, m_MusicID, m_Head, m_Nickname, m_SubName, m_Duration, m_Grade, m_HeadPath)
};

/// The same for a list; nothing fills it.
struct SingRankDatas {
    int ID = 0, id = 0;
    QString headImage, nickname, subName, duration, grade, mid, path;
};

/// The user's own result on a song, from the same time.
struct SingDetailPerson {
    QString PersonName, MusicMID, PersinDurtion, PersonGrade;
    QK_FIELDS(PersonName, MusicMID, PersinDurtion, PersonGrade)
};

/// A favourite song, from before favourites were kept on the server.
struct EnshrineData {
    QString love_ID, love_Mid, love_Level, love_Picture, love_SingName, love_SingCompose, love_Path, love_ConentID;
    QK_FIELDS(love_ID, love_Mid, love_Level, love_Picture, love_SingName, love_SingCompose, love_Path, love_ConentID)
};

/// A room, in a sheet that nothing writes.
struct RoomCreatData {
    QString Room_ID, Room_UserHeading, Room_UserNickname, Room_Name, Room_Type, Room_Pass;
    QK_FIELDS(Room_ID, Room_UserHeading, Room_UserNickname, Room_Name, Room_Type, Room_Pass)
};

/// An uploaded picture, from before the picture library had a store of its own.
struct PictureMapData {
    qint64 ID = 0;
    int UserID = 0;
    QString UserType, ImagePath, ImageLocalPath;
    int Sort = 0;
    QK_FIELDS(ID, UserID, UserType, ImagePath, ImageLocalPath, Sort)
};

/// Readers give the rows of one sheet of the current user's workbook, none when there is no such sheet. They load the
/// file each time, on any thread. They throw Excels::Damaged for a damaged file and std::invalid_argument for a number
/// column that holds other text; an empty cell counts as 0.
///
/// Writers change sheets through ExcelHelper::ChangeExcel(path, ...), with a path taken before the work began:
///     ExcelHelper::ChangeExcel(path, [&](Excels &book) { ExcelAccess::AddRow(book, "Sheet11", work); });
class ExcelAccess {
public:
    /// Turns to the workbook in another user's folder ("": nobody, no rows).
    static void UseFolder(const QString &userFolder);
    /// The current user's workbook; null while there is no user.
    static QString path();

    static QList<Login> SelectLogins(const QString &sheetName) { return select<Login>(sheetName); }
    static QList<Menu> SelectMenuTable(const QString &sheetName) { return select<Menu>(sheetName); }
    static QList<ExerciseData> SelectMenuTable2(const QString &sheetName) { return select<ExerciseData>(sheetName); }
    static QList<ReviewData> SelectMenuTableCreate(const QString &sheetName) { return select<ReviewData>(sheetName); }
    static QList<YunData> SelectYunData(const QString &sheetName) { return select<YunData>(sheetName); }
    static QList<BasicDetailData> SelectBasicDetailData(const QString &sheetName) { return select<BasicDetailData>(sheetName); }
    static QList<MySubsircebeData> SelectMySubsircebeData(const QString &sheetName)
    {
        return select<MySubsircebeData>(sheetName);
    }
    static QList<CreationsData> SelectCreationTable(const QString &sheetName) { return select<CreationsData>(sheetName); }
    static QList<CommentReviewData> SelectCommentTable(const QString &sheetName) { return select<CommentReviewData>(sheetName); }
    static QList<SingDetailPerson> SelectSingDetailData(const QString &sheetName) { return select<SingDetailPerson>(sheetName); }
    static QList<EnshrineData> SelectMenuTable3(const QString &sheetName) { return select<EnshrineData>(sheetName); }
    static QList<RoomCreatData> SelectMenuTable5(const QString &sheetName) { return select<RoomCreatData>(sheetName); }
    static QList<PictureMapData> SuccessPicture(const QString &sheetName) { return select<PictureMapData>(sheetName); }
    /// `m_MusicID` stays empty.
    static QList<SingRankData> SelectMenuTables(const QString &sheetName)
    {
        auto ranks = select<SingRankData>(sheetName);
        for (auto &rank : ranks)
            rank.m_MusicID.clear();
        return ranks;
    }

    /// ReviewData with the song's title as column 11, and `Commentsdatas` at the end.
    static QList<ReviewData> SelectMenuTable4(const QString &sheetName);
    static QList<QK::WebAPI::Client::ViewSubscribe> StudentSubscribes(const QString &SheetName);
    static QList<QK::WebAPI::Client::ViewSubscribeLog> ApplyStudentSubscribes(const QString &SheetName);

    /// Writes the record below the last row. A missing sheet is added with its header.
    template <class Row> static void AddRow(Excels &book, const QString &sheetName, const Row &record)
    {
        auto *found = book.Find(sheetName);
        auto &table = found ? *found : book.AddTable(sheetName);
        int row = std::max(table.NumberOfRows(), 1) + 1;
        if (table.NumberOfRows() == 0)
            for (int column = 0; const char *header : Row::Headers)
                table.SetValue(1, ++column, QString::fromLatin1(header));
        int column = 0;
        Row::eachField(record, [&](const char *, const auto &field) { table.SetValue(row, ++column, cellText(field)); });
    }

private:
    template <class Row> static QList<Row> select(const QString &sheetName)
    {
        QList<Row> records;
        Excels book = ExcelHelper::LoadExcel(path());
        const ExcelTable *table = book.Find(sheetName);
        const int rows = table ? table->NumberOfRows() : 0;
        for (int row = 2; row <= rows; ++row) {
            if (table->GetValue(row, 1).isEmpty())
                continue;
            int column = 0;
            Row::eachField(records.emplaceBack(),
                           [&](const char *name, auto &field) { read(table->GetValue(row, ++column), name, field); });
        }
        return records;
    }
    static QString cellText(const QString &text) { return text; }
    static QString cellText(int number) { return QString::number(number); }
    static void read(const QString &text, const char *, QString &field) { field = text; }
    static void read(const QString &text, const char *name, int &field);
    static void read(const QString &text, const char *name, qint64 &field);
    static void read(const QString &text, const char *name, QDateTime &field);
};
