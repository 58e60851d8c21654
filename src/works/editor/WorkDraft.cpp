#include "works/editor/WorkDraft.h"

#include "account/UserSession.h"

#include <QRandomGenerator>

WorkDraft::WorkDraft(std::optional<Work> opened)
    : m_store(UserSession::LocalAllPaths), m_userId(UserSession::PianoUser.Id), m_opened(std::move(opened))
{
    if (m_opened && m_opened->UserId != 0)
        m_base = m_opened;
}

WorkDraft::Work WorkDraft::record(const QString &title, const QString &poster, const WorkVideo &video)
{
    const QDateTime now = QDateTime::currentDateTime();
    if (!m_base) {
        m_base.emplace();
        m_base->Id = m_store.freeId(now);
        m_base->SecretCode = QRandomGenerator::global()->bounded(1, 100);
    }
    Work work = *m_base;
    work.UserId = m_userId;
    work.HeadLine = title.isNull() ? QString("") : title;
    work.PosterImg = poster;
    work.CreateTime = now;
    video.store(work);
    return work;
}

void WorkDraft::detach()
{
    if (m_opened)
        m_base.reset();
}
