#include "teaching/teachers/PersonalAuthentication.h"

#include "account/SetAlls.h"
#include "account/SeverLoad.h"
#include "engine/Pages.h"
#include "webapi/SubscribeApi.h"

using QK::WebAPI::Client::SubscribeApi;

static const PageEntry managementPage{"PersonalAuthentication", "Teaching/ManagementPage"};

void PersonalAuthentication::open()
{
    const bool isTeacher = SeverLoad::PianoUser.Teacher == 1;
    if (isTeacher)
        Pages::get().open("PersonalAuthentication");
    if (!isTeacher || SetAlls::TeachorStudent == 2)
        AuthenticationManger();
}

void PersonalAuthentication::SubscribeManger() { Pages::get().open("dingyue"); }
void PersonalAuthentication::StudentManger() { Pages::get().open("xueyuanguanli"); }
void PersonalAuthentication::SubscribeMess() { Pages::get().open("ApplyPage"); }
void PersonalAuthentication::AuthenticationManger() { Pages::get().open("Authentication"); }
void PersonalAuthentication::OnCloes() { Pages::get().close("PersonalAuthentication"); }

void PersonalAuthentication::Awake()
{
    keep(SeverLoad::userChanged.subscribe(&PersonalAuthentication::OnCloes));
    connect(&m_students, &LoadState::changed, this, &PersonalAuthentication::countsChanged);
    connect(&m_applications, &LoadState::changed, this, &PersonalAuthentication::countsChanged);
    connect(&Pages::get(), &Pages::closed, this, [this] { // back from one of its ways
        m_applications.reload();
        m_students.reload();
    });
    ApplySubscribe();
    SubscriberStudent();
}

void PersonalAuthentication::SubscriberStudent()
{
    m_students.start(
        {.fetch = &SubscribeApi::GetMyStudents, .show = [](const Students &students) { StudentAllData = students; }});
}

void PersonalAuthentication::ApplySubscribe()
{
    m_applications.start({.fetch = &SubscribeApi::GetStudentApplications,
                          .show = [](const Applications &waiting) { ApplyStudentAllData = waiting; }});
}

QString PersonalAuthentication::ViewSubscribeCount() const
{
    const bool known = m_students.state() == LoadState::Ready || m_students.state() == LoadState::Empty;
    return known ? QString::number(StudentAllData->size()) + "人" : QString();
}
