#include "library/textbooks/BookDownload.h"

#include "engine/Device.h"
#include "webapi/FlieTool.h"
#include "webapi/LocalCache.h"
#include "webapi/SongFiles.h"

using namespace QK::WebAPI::Client;

// The parts of the book as the server has them now. Makes the folders of the book and its chapters.
static QStringList partsToDownload(const Textbook &book, const QString &singFolder)
{
    using ToolBox::FlieTool;
    if (book.graded)
        return book.parts();
    const QList<TextBooks> books = TextbookCache::requestBooks();
    const auto listed = std::ranges::find(books, book.key, &TextBooks::Name);
    if (listed == books.end())
        return {};
    const QString basicsPath = FlieTool::PathOf(singFolder, book.key, {});
    FlieTool::CreateDirectroryOfFile(basicsPath);
    if (book.chapters.isEmpty())
        return book.parts();
    const QStringList chapters = listed->Chapter.value_or(QStringList());
    for (const QString &chapter : chapters)
        FlieTool::CreateDirectroryOfFile(FlieTool::PathOf(basicsPath, chapter, {}));
    return chapters;
}

void BookDownload::start(int listedCount)
{
    if (m_running)
        return;
    m_running = true;
    m_fetched = 0;
    m_total = listedCount;
    emit changed();
    auto list = [book = m_book, folder = Device::get().dataFolder() + "/Sing"] { return partsToDownload(book, folder); };
    m_owner->runTask(taskName(), TextbookCache::RequestSeconds, list, [this](auto parts) {
        m_unlisted = parts.value.value_or(QStringList());
        goOn();
    });
}

void BookDownload::forget()
{
    m_owner->cancelTask(taskName());
    m_unlisted.clear();
    m_waiting.clear();
    m_fetched = m_total = 0;
    m_running = false;
    emit changed();
}

void BookDownload::goOn()
{
    m_running = !m_unlisted.isEmpty() || !m_waiting.isEmpty();
    emit changed();
    if (!m_unlisted.isEmpty())
        listNextPart();
    else if (m_running)
        fetchNextScore();
}

// After a time-out nothing more is asked for: a silent server would cost that time again for every request.
void BookDownload::listNextPart()
{
    auto list = [key = m_book.key, part = m_unlisted.takeFirst()] {
        return TextbookCache::request(key, part).value_or(TextbookCache::Songs());
    };
    m_owner->runTask(taskName(), TextbookCache::RequestSeconds, list, [this](auto songs) {
        m_waiting += songs.value.value_or(TextbookCache::Songs());
        if (songs.timedOut)
            m_unlisted.clear();
        // The scores of a chapter whose list didn't come still count as missing.
        m_total = std::max(m_total, int(m_waiting.size()));
        goOn();
    });
}

void BookDownload::fetchNextScore()
{
    auto fetch = [song = m_waiting.takeFirst()] {
        fetchScore(song, int(TextbookCache::RequestSeconds));
        return !LocalCache::GetCachePath(song.MusicPath + song.MusicXML_CMP).isEmpty(); // a full disk keeps nothing
    };
    m_owner->runTask(taskName(), TextbookCache::RequestSeconds, fetch, [this](auto fetched) {
        m_fetched += fetched.value.value_or(false);
        if (fetched.timedOut)
            m_waiting.clear();
        goOn();
    });
}

QString BookDownload::status() const
{
    if (m_total == 0)
        return {};
    const QString count = QString("%1/%2").arg(m_fetched).arg(m_total);
    return m_running ? "正在下载 " + count : isComplete() ? "已下载 " + count : "未下载完 " + count;
}
