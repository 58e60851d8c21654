#include "social/groups/GroupForm.h"

#include "engine/Pages.h"
#include "media/pictures/PictureLists.h"
#include "social/game6manger.h"

static const PageEntry groupFormPage{"ChangeGroupInfoUI", "Social/GroupFormPage"};

void GroupForm::Awake()
{
    GroupScript::Awake();
    game6manger::ChangeGroupHeadUpdate = false; // a choice for a group whose form has closed meanwhile
    m_atStart = group();
    m_head = face();
    emit headChanged();
    emit filled(name(), introduction(), notification());
}

void GroupForm::Update(double)
{
    if (!game6manger::ChangeGroupHeadUpdate.take())
        return;
    m_head = *game6manger::Game6ChangeGroupHead;
    emit headChanged();
}

void GroupForm::ChangeGroupHead() { PictureLists::open(PictureLists::GroupHead); }

void GroupForm::ChangeGroupName(const QString &name, const QString &introduction, const QString &notification)
{
    if (isBusy())
        return;
    auto ifChanged = [](const QString &now, const QString &before) { return now == before ? std::nullopt : std::optional(now); };
    const im::GroupChange change{groupId(), ifChanged(name.trimmed(), m_atStart.name), ifChanged(m_head, m_atStart.face),
                                 ifChanged(introduction.trimmed(), m_atStart.introduction),
                                 ifChanged(notification.trimmed(), m_atStart.notification)};
    if (change.name || change.face || change.introduction || change.notification)
        IMSDK::get().GroupModifyGroupInfo(change, whenDone([this] { emit finished(); }));
    else
        emit finished();
}
