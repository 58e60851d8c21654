#include "social/contacts/KeptList.h"

#include "account/SeverLoad.h"

KeptList::KeptList() : m_userChanged(SeverLoad::userChanged.subscribe([this] { startAnew(); }))
{
    connect(&IMSDK::get(), &IMSDK::reloadNeeded, &m_load, &LoadState::reload);
    m_retry.setSingleShot(true);
    m_retry.callOnTimeout(&m_load, &LoadState::reload);
    connect(&m_load, &LoadState::fetched, this, [this](bool well) {
        constexpr std::chrono::seconds Pause{3};
        if (!well && IMSDK::get().isSignedIn() && IMSDK::get().GetLoginStatus() != IMSDK::Status::PushedOut)
            m_retry.start(Pause);
        else
            m_retry.stop();
        m_answered = true;
        emit loaded();
    });
}

void KeptList::startAnew()
{
    m_answered = false;
    m_retry.stop();
    m_load.reset();
    clear();
    emit changed();
    if (IMSDK::get().isSignedIn() && IMSDK::get().userid() == QString::number(SeverLoad::PianoUser.Id))
        m_load.reload();
}

void KeptList::ensureLoaded()
{
    if (!m_load.hasValue() && !m_load.isBusy())
        m_load.reload();
}

void KeptList::noteChange(bool empty)
{
    if (m_load.hasValue())
        m_load.setEmpty(empty);
    emit changed();
}
