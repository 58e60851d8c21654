#include "works/player/WorkAuthor.h"

#include "engine/Device.h"
#include "engine/Pages.h"
#include "shell/EditorPages.h"
#include "works/square/CreatRank.h"

static constexpr double AuthorPatienceSeconds = 10;

WorkAuthor::WorkAuthor(QObject *parent) : SceneScript(parent)
{
    connect(&m_follows, &Relations::changed, this, &WorkAuthor::followedChanged);
    connect(&m_follows, &Relations::failed, this,
            [](const QString &reason) { EditorPages::IntentShow(reason.isEmpty() ? "操作失败，请重试" : reason, 2); });
}

void WorkAuthor::show(const SquareItems &row)
{
    m_row = row;
    emit changed();
    if (canFollow()) {
        m_follows.reset(Relations::follows());
        m_follows.load();
    }
    if (row.UserID == 0 || !row.Nickname.isEmpty())
        return;
    load("name", [this](const Fetched<User> &author) {
        if (!author.value)
            return;
        m_row.Nickname = author.value->NickName;
        m_row.Summary = author.value->Summary;
        m_row.HeadImage = author.value->HeaderImg;
        emit changed();
    });
}

void WorkAuthor::load(const QString &task, std::function<void(const Fetched<User> &)> done)
{
    runTask(task, AuthorPatienceSeconds, CreatRank::userWork(m_row.UserID),
            [done](auto author) { done(author.value.value_or(Fetched<User>())); });
}

void WorkAuthor::OnDatumHeadCLick()
{
    if (m_row.UserID != 0)
        load("page", [this](const Fetched<User> &author) {
            author.value ? openPage(*author.value) : EditorPages::OnProtmptPageShow(author.failure);
        });
}

void WorkAuthor::openPage(const User &)
{
    EditorPages::basicShow();
    if (Pages::get().isOpen("basicPage"))
        emit pageOpened();
}

bool WorkAuthor::canFollow() const { return m_row.UserID != 0 && m_row.UserID != SeverLoad::PianoUser.Id; }

void WorkAuthor::toggleFollow()
{
    if (Device::get().reach() == Device::None)
        EditorPages::showNoNetwork();
    else
        m_follows.toggle(m_row.UserID);
}
