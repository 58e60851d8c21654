#include "social/contacts/FiledFriends.h"

#include "engine/Pages.h"
#include "social/contacts/FrendAttribute.h"
#include "social/contacts/Friends.h"
#include "social/contacts/Pinyin.h"

static const PageEntry contactsPage{FiledFriends::PageName, "Social/ContactsPage"};

QList<FriendRow> FiledFriends::file(const QList<im::FriendProfile> &friends)
{
    std::vector<std::pair<QString, FriendRow>> keyed;
    for (const auto &entry : friends) {
        const QString spelled = Pinyin::spelled(entry.showName()), letter = Pinyin::initialOf(spelled);
        keyed.push_back(
            {(letter == u"#" ? '1' : '0') + spelled, {entry.profile.id, entry.showName(), entry.profile.face, letter}});
    }
    std::ranges::stable_sort(keyed, {}, &std::pair<QString, FriendRow>::first);

    QList<FriendRow> rows;
    for (auto &[key, row] : keyed) {
        row.opensLetter = rows.isEmpty() || rows.last().letter != row.letter;
        row.closesLetter = true;
        if (!row.opensLetter)
            rows.last().closesLetter = false;
        rows.append(row);
    }
    return rows;
}

void FiledFriends::Awake()
{
    connect(&Friends::get(), &Friends::changed, this, &FiledFriends::refile);
    connect(Friends::get().load(), &LoadState::changed, this, &FiledFriends::filed);
    Friends::get().ensureLoaded();
    refile();
}

void FiledFriends::refile()
{
    constexpr double PatienceSeconds = 60;
    auto friends = Friends::get().all();
    friends.removeIf([this](const im::FriendProfile &entry) { return !isListed(entry.profile.id); });
    m_filing = true;
    runTask(
        "file", PatienceSeconds, [friends] { return file(friends); },
        [this](const auto &rows) {
            m_filing = false;
            if (rows)
                m_rows.set(*rows);
            emit filed();
        });
    emit filed();
}

void FiledFriends::reload() { Friends::get().ensureLoaded(); }

void FiledFriends::openCard(const QString &userId) { FrendAttribute::GetFriendInfo(userId); }

int FiledFriends::rowOfLetter(const QString &letter) const
{
    const auto row = std::ranges::find(m_rows.all(), letter, &FriendRow::letter);
    return row == m_rows.all().end() ? -1 : int(row - m_rows.all().begin());
}

QStringList FiledFriends::letters() const
{
    QStringList letters;
    for (const auto &row : m_rows.all())
        if (row.opensLetter)
            letters.append(row.letter);
    return letters;
}

QString FiledFriends::state() const
{
    if (!m_rows.isEmpty())
        return "ready";
    if (const auto *load = Friends::get().load(); load->state() == LoadState::Loading || load->state() == LoadState::Failed)
        return load->stateName();
    return m_filing ? "loading" : "empty";
}
