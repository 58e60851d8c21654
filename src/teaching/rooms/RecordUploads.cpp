#include "teaching/rooms/RecordUploads.h"

#include "piano/LiveFile.h"
#include "webapi/Refusals.h"
#include "webapi/SerializeDataManager.h"

using QK::Piano::Communication::Models::LiveFile;
using QK::WebAPI::Client::LoggedOut;
using QK::WebAPI::Client::mayBeGrantedLater;

namespace {
// One name for requests and stores: they are made in order, so the store never holds a batch older than the server's last.
const QString UploadQueue = "practice keys";
const QString UnsentStore = "UnsentKeys";
constexpr double UploadPatienceSeconds = 30;
constexpr double RefusedPeriodSeconds = 600; // for a pupil who has left the group, perhaps for good
constexpr int UnsentKeptDays = 7;
}

void RecordUploads::useFolder(const QString &userFolder)
{
    m_visits.clear();
    m_suspended = false;
    m_storeSeconds = 0;
    m_userFolder = userFolder;
    if (userFolder.isEmpty())
        return;
    m_owner->runWrite(
        UploadQueue, UploadPatienceSeconds,
        [userFolder] { return SerializeDataManager::LoadOrSetAside<QList<Stored>>(userFolder + "/Room", UnsentStore); },
        [this, userFolder](auto stored) {
            if (!stored || userFolder != m_userFolder)
                return;
            for (const Stored &visit : **stored)
                if (visit.Began.daysTo(QDateTime::currentDateTime()) <= UnsentKeptDays)
                    m_visits[++m_count] = {visit};
        });
}

void RecordUploads::update(double dt)
{
    std::erase_if(m_visits, [this](auto &visit) {
        return visit.first != m_present && visit.second.Batches.isEmpty() && !visit.second.closed;
    });
    for (auto &[number, visit] : m_visits)
        if ((visit.retrySeconds -= dt) <= 0)
            advance(number);
    if (m_storeSeconds > 0 && (m_storeSeconds -= dt) <= 0)
        store();
}

void RecordUploads::begin(const QString &groupId)
{
    Visit &visit = m_visits[m_present = ++m_count];
    visit.GroupId = groupId;
    visit.Began = QDateTime::currentDateTime();
    visit.left = false;
    advance(m_present);
}

void RecordUploads::add(const HttpApi::LiveKeys &batch)
{
    if (batch.empty())
        return;
    const auto bytes = LiveFile::GetLiveDatas(batch, 0);
    m_visits.at(m_present).Batches.append(QByteArray(reinterpret_cast<const char *>(bytes.data()), qsizetype(bytes.size())));
    store();
}

void RecordUploads::leave(const HttpApi::LiveKeys &batch)
{
    add(batch);
    m_visits.at(m_present).left = true;
    advance(m_present);
}

void RecordUploads::close(std::function<void(bool)> done)
{
    if (!m_visits.contains(m_present))
        return done(true);
    m_visits[m_present].closed = std::move(done);
    advance(m_present);
}

bool RecordUploads::isBehind() const { return m_visits.contains(m_present) && m_visits.at(m_present).failed; }

void RecordUploads::advance(int number)
{
    const Visit &visit = m_visits.at(number);
    if (m_suspended || visit.busy || (visit.left && visit.Batches.isEmpty() && !visit.closed))
        return;
    if (!visit.practicerRecord) {
        send(
            number, [group = visit.GroupId] { return HttpApi::CreatePracticerRecord(group); },
            [this](Visit &visit, const auto &record) {
                visit.practicerRecord = record;
                if (!visit.Batches.isEmpty())
                    store();
                return record.has_value();
            });
    } else if (!visit.Batches.isEmpty()) {
        send(
            number,
            [record = *visit.practicerRecord, bytes = visit.Batches.first()] {
                const auto keys =
                    LiveFile::GetLiveKeys({reinterpret_cast<const uint8_t *>(bytes.data()), size_t(bytes.size())}, {});
                return HttpApi::SavePracticerRecord(record, keys, 0);
            },
            [this](Visit &visit, const auto &) {
                visit.Batches.removeFirst();
                store();
                return true;
            });
    } else if (visit.closed) {
        send(
            number, [id = visit.practicerRecord->Id] { return HttpApi::SavePracticerRecordFile(id); },
            [](Visit &visit, const auto &) {
                std::exchange(visit.closed, {})(true);
                return true;
            });
    }
}

template <class Request, class Success> void RecordUploads::send(int number, Request request, Success success)
{
    m_visits.at(number).busy = true;
    m_owner->runWrite(UploadQueue, UploadPatienceSeconds, std::move(request), [this, number, success](auto reply) {
        if (!m_visits.contains(number))
            return;
        Visit &visit = m_visits[number];
        visit.busy = false;
        visit.failed = !reply || reply->Code != 0 || !success(visit, reply->Data);
        const bool refused = reply && reply->Code != 0 && reply->Code != LoggedOut && !mayBeGrantedLater(reply->Code);
        visit.retrySeconds = refused && !visit.practicerRecord ? RefusedPeriodSeconds : visit.failed ? PeriodSeconds : 0;
        if (refused)
            visit.practicerRecord.reset(); // a restored backup doesn't know it: the keys go into a new one
        if (visit.failed && visit.closed)
            std::exchange(visit.closed, {})(false);
    });
}

void RecordUploads::store()
{
    QList<Stored> unsent;
    for (const auto &[number, visit] : m_visits)
        if (!visit.Batches.isEmpty())
            unsent.append(visit);
    m_owner->runWrite(
        UploadQueue, UploadPatienceSeconds,
        [folder = m_userFolder + "/Room", unsent] { SerializeDataManager::SaveData(folder, UnsentStore, unsent); },
        [this, folder = m_userFolder](auto stored) {
            if (folder == m_userFolder)
                m_storeSeconds = stored ? 0 : PeriodSeconds;
        });
}
