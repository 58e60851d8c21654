#include "works/player/WorkAuthor.h"

#include "account/UserPage.h"
#include "account/UserRecords.h"
#include "engine/Device.h"
#include "shell/EditorPages.h"
#include "webapi/Faces.h"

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
    runTask("name", AuthorPatienceSeconds, UserRecords::userWork(row.UserID), [this](auto result) {
        if (!result || !result->value)
            return;
        const auto &author = result->value;
        m_row.Nickname = author->NickName;
        m_row.Summary = author->Summary;
        m_row.HeadImage = smallFaceOf(*author);
        emit changed();
    });
}

void WorkAuthor::OnDatumHeadCLick()
{
    if (m_row.UserID != 0)
        UserPage::open(this, m_row.UserID, [this] { emit pageOpened(); });
}

bool WorkAuthor::canFollow() const { return m_row.UserID != 0 && m_row.UserID != SeverLoad::PianoUser.Id; }

void WorkAuthor::toggleFollow()
{
    if (Device::get().reach() == Device::None)
        EditorPages::showNoNetwork();
    else
        m_follows.toggle(m_row.UserID);
}
