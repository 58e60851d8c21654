#pragma once
// The app's only client of its web API. See docs/web-api.md.
#include "base/Event.h"
#include "piano/Models.h"
#include "webapi/HttpClient.h"
#include "webapi/Records.h"

#include <vector>

namespace QK::WebAPI::Client {

/// A reply, or nothing when no sound one came. A refusal (Code not 0) is a reply: Msg says why.
template <class T> using Reply = std::optional<ReturnInfo<T>>;

/// Every operation blocks its caller until the answer is in, tries once, and may be called from many threads at
/// a time. Failures are logged and give nothing; none is thrown. When the caller's CancelToken is raised the call
/// ends soon, with nothing, and leaves token, user and files as they were.
class HttpApi {
public:
    /// The server's address. Throws std::invalid_argument unless it is https, or http on this machine.
    static void configure(const QString &baseurl, const HttpLimits &limits = {});
    /// Ends in "/". File locations in records are relative to it or absolute; the operations here take both.
    static QString baseurl();
    /// The absolute, percent-encoded address of a file location; null for one that must not be fetched.
    static QString resolve(const QString &address);

    // Who is logged in.
    static bool IsLogin();
    static std::optional<User> PAUser();
    static Reply<bool> Login(LoginUser user);
    /// The two halves of Login, for a switch of accounts: until the second, calls go on under the present user's token.
    static Reply<bool> AskLogin(LoginUser user);
    static void UseLogin(const QString &token, const User &user);
    /// Asks the server whether a token is good, the current one when the text is empty.
    static Reply<bool> CheckLogin(const QString &token);
    static void LogOut();

    // Accounts. smsCodeType is a SmsCodeTypeEnum.
    static Reply<QDateTime> GetTime();
    static Reply<QJsonValue> GetSMSCode(int smsCodeType, const QString &telephone);
    static Reply<QJsonValue> Reg(int smscode, BaseUser user);
    static Reply<bool> FindPass(int smscode, LoginUser user);
    /// Changes the profile; neither telephone nor password.
    static Reply<QJsonValue> UpdateUserInfo(const BaseUser &user);
    static Reply<QJsonValue> UpdateUserInfo(const QualificationAudit &user);
    /// Password: the new one. Telephone: the old one.
    static Reply<bool> UpdatePass(const LoginUser &user);
    static Reply<QJsonValue> DeleteUser(const LoginUser &user);
    static Reply<User> GetUserInfo(qint64 Id);

    // Files on the server. filetype is a FileTypeEnum.
    static Reply<QList<UploadFile>> ListUploadFile(int filetype, int page, int limit);
    static Reply<bool> DelUploadFile(qint64 id);
    /// Stores a file unless the server has it already. scode: the key slot of a playwork file. Scores can't be uploaded.
    static Reply<UploadFile> Upload(const QString &filepath, FileTypeEnum filetype, int scode = 0);

    // Songs and textbooks
    static Reply<QMap<QString, QString>> GetMusicTags();
    static Reply<QList<TextBooks>> GetStudyMusicalList();
    static Reply<QList<Music>> GetStudyMusicalXmlList(const QString &book, const QString &chapter);
    static Reply<QList<Music>> getSeverMusicalList(int level, const PageTablePara &pageTablePara);
    static Reply<QList<QString>> GetAdvertising();
    static Reply<Music> GetMusical(qint64 id);
    static Reply<int> PlayCount(qint64 Id);
    static Reply<QList<ViewRank>> GetUserSing(qint64 id);

    // Piano
    /// The stored text, null when there is none; nothing when the server didn't say.
    static std::optional<QString> GetDriveConfig(const QString &bleAddress);
    static Reply<DriverConfig> setMac(const QString &mac, const QString &driverConfig);
    static Reply<Firmware> UpdateFirmware(quint8 pianotype, quint16 version);

    // Live rooms and videos
    static Reply<QList<LiveRoom>> GetLiveRoomList();
    static Reply<LiveRoom> GetLiveRoomMess(qint64 roomid);
    static Reply<LiveRoom> GetLiveMyRoomMess();
    static Reply<LiveRoom> UpdateLiveRoomMess(const LiveRoom &room);
    static Reply<LiveRoom> UpdateLiveRoomOnline(int online);
    /// "Online" or "Private"
    static Reply<LiveRoom> UpdateLiveRoom(const QString &online);
    static Reply<QJsonValue> GetLiveRoomOffine();
    static Reply<Video> GetVideoMess(qint64 id);
    static Reply<QList<Video>> GetVideoList();
    static Reply<QJsonValue> GetRemoveVideo(qint64 videoid);

    // Practice results. gameType is a GameTypeEnum.
    static Reply<PlayInfo> SavePlayInfo(const PlayInfo &playInfo);
    static Reply<QList<PlayInfo>> QueryPlayList(int gameType, const PageTablePara &pageTablePara);
    static Reply<PlayInfo> GetPlayData(qint64 PlayId);

    // Works. searchType is a SearchTypeEnum.
    static Reply<QMap<QString, QString>> GetCreativeTags();
    static Reply<CreativeCenter> CreativeUpdate(qint64 Id, int p);
    static Reply<QJsonValue> CreativeDelete(qint64 Id);
    static Reply<QList<CreativeCenter>> CreativeGetList(const PageTablePara &pageTablePara);
    static Reply<CreativeCenter> CreativeGetTracks(qint64 Id);
    static Reply<CreativeCenter> CreativeAdd(const CreativeCenter &creativeCenter);
    static Reply<CreativeCenter> CreativeChange(const CreativeCenter &creativeCenter);
    static Reply<QList<ViewCreativeCenter>> GetPubList(const PageTablePara &pageTablePara, int searchType);

    // Catalogues, relations (FavoritesEnum, CollectionEnum) and comments
    static Reply<QList<Catalog>> MyCatalog(int collectionEnum);
    static Reply<QList<Catalog>> AddCatalog(const Catalog &catalog);
    static Reply<QList<Catalog>> UpdateCatalog(const Catalog &catalog);
    static Reply<QList<Catalog>> DelCatalog(qint64 catalogId);
    static Reply<QList<Collection>> GetCollection(int favoritesEnumId, int collectionEnumId, qint64 catalogId);
    static Reply<UserCounts> GetUserCounts(qint64 userId);
    static Reply<Collection> Add(const Collection &collection);
    static Reply<int> Del(qint64 collectionId);
    static Reply<QList<ViewComment>> GetViewComment(int collectionEnumId, qint64 contentId);
    static Reply<ViewComment> AddComment(const ViewComment &viewComment);
    static Reply<QJsonValue> DelComment(qint64 Id);

    // Practice rooms
    using LiveKeys = std::vector<Piano::Communication::Models::LiveKey>;
    static Reply<QList<PracticerRoom>> GetMyRooms();
    static Reply<PracticerRoom> UpdateMyRoom(const PracticerRoom &practicerRoom, const QString &groupid);
    static Reply<PracticerRoom> RoomInfo(const QString &groupid);
    static Reply<PracticerRoomHistory> GetPracticerRoom(const QString &groupid);
    static Reply<QList<PracticerRoomHistory>> RoomHistoryList(const QString &groupid);
    static Reply<QList<User>> RoomRecordUserList(qint64 roomHistoryId);
    static Reply<PracticerRecord> CreatePracticerRecord(const QString &groupid);
    /// Sends the keys from startpos on. None there: std::invalid_argument.
    static Reply<QJsonValue> SavePracticerRecord(const PracticerRecord &practicerRecord, const LiveKeys &liveKeys, int startpos);
    static Reply<QJsonValue> SavePracticerRecordFile(qint64 recordid);
    static Reply<QList<PracticerRecord>> GetRecordFileList(qint64 roomHistoryId, qint64 userid);
    static Reply<QList<PracticerRecord>> GetMyRecordHistory(const QString &groupid);
    /// The keys of a finished record; of a running one those since the last call, all with isNewRecord.
    /// Nothing when they can't be had just now.
    static std::optional<LiveKeys> GetRecordList(const PracticerRecord &practicerRecord, bool isNewRecord);

    // Downloads, by relative or absolute address
    static std::optional<QByteArray> DownBytes(const QString &url);
    /// The file appears whole or not at all. Its folder must exist.
    static bool DownFile(const QString &url, const QString &path);
    /// The text at an address, "" when there is none.
    static QString AddressGet(const QString &path);
    /// The local path of a cached copy, fetched first when there is none; null when it can't be had.
    static QString GetImgCache(const QString &url);
    static QString GetVideoCache(const QString &url);
    /// For a task that fetches a file of any length: one that stalls is ended here long before.
    static constexpr double LongestDownloadSeconds = 24 * 3600;
    /// An enciphered server file, cached, deciphered with the key slot and unpacked.
    static std::optional<QByteArray> GetCryptData(const QString &url, int keyid);
    static std::optional<QString> GetCryptFile(const QString &url, int keyid);

    /// Address and percent of a video that GetVideoCache fetches, and path and percent of an upload. Raised on
    /// the thread that does the work, only where the length is known.
    static base::Event<const QString &, double> videoProgress, uploadProgress;

    // What the operations above are made of. Paths begin with "/" and are percent-encoded; "" is a failure.
    static QByteArray Get(const QString &path);
    static QByteArray Post(const QString &path, const QByteArray &jstr);
};

}
