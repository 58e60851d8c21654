#include "library/textbooks/BookDownload.h"

#include "engine/Device.h"
#include "webapi/FlieTool.h"
#include "webapi/HttpApi.h"

using namespace QK::WebAPI::Client;

static constexpr double BookStepSeconds = 30;

// Asks the server for the book's songs as they are now, and makes the folders of the book and its chapters.
static TextbookCache::Songs songsToDownload(const Textbook &book, const QString &singFolder)
{
    using ToolBox::FlieTool;
    const auto songsOf = [&](const QString &part) {
        return TextbookCache::request(book.key, part).value_or(TextbookCache::Songs());
    };
    if (book.graded)
        return songsOf(Textbook::WholeBook);

    const QList<TextBooks> books = TextbookCache::requestBooks();
    const auto listed = std::ranges::find(books, book.key, &TextBooks::Name);
    if (listed == books.end())
        return {};
    const QString basicsPath = FlieTool::PathOf(singFolder, book.key, {});
    FlieTool::CreateDirectroryOfFile(basicsPath);
    if (book.chapters.isEmpty())
        return songsOf(Textbook::WholeBook);
    TextbookCache::Songs songs;
    for (const QString &chapter : listed->Chapter.value_or(QStringList())) {
        FlieTool::CreateDirectroryOfFile(FlieTool::PathOf(basicsPath, chapter, {}));
        songs += songsOf(chapter);
    }
    return songs;
}

void BookDownload::start(int listedCount)
{
    if (m_running)
        return;
    m_running = true;
    m_fetched = 0;
    m_total = listedCount;
    emit changed();
    auto list = [book = m_book, folder = Device::get().dataFolder() + "/Sing"] { return songsToDownload(book, folder); };
    m_owner->runTask(taskName(), BookStepSeconds, list, [this](auto songs) {
        m_waiting = songs.value.value_or(TextbookCache::Songs());
        // The scores of a chapter whose list didn't come still count as missing.
        m_total = std::max(m_total, int(m_waiting.size()));
        fetchNext();
    });
}

void BookDownload::fetchNext()
{
    m_running = !m_waiting.isEmpty();
    emit changed();
    if (!m_running)
        return;
    auto fetch = [song = m_waiting.takeFirst()] {
        return HttpApi::GetCryptFile(song.MusicPath + song.MusicXML_CMP, song.SecretCode).has_value();
    };
    m_owner->runTask(taskName(), BookStepSeconds, fetch, [this](auto fetched) {
        m_fetched += fetched.value.value_or(false);
        if (fetched.timedOut) // a silent server would cost that time again for every score
            m_waiting.clear();
        fetchNext();
    });
}

QString BookDownload::status() const
{
    if (m_total == 0)
        return {};
    const QString count = QString("%1/%2").arg(m_fetched).arg(m_total);
    return m_running ? "正在下载 " + count : isComplete() ? "已下载 " + count : "未下载完 " + count;
}
