#pragma once
#include "teaching/subscriptions/tests/TeacherSchool.h"
#include "webapi/HomeworkApi.h"

#include <gtest/gtest.h>

/// A school with the web calls by which a test prepares hand-ins. They are made for whoever acts just now.
struct HandInSchool : TeacherSchool {
    using TeacherSchool::TeacherSchool;
    using HomeworkApi = QK::WebAPI::Client::HomeworkApi;
    using HomeWorkUser = QK::WebAPI::Client::HomeWorkUser;
    using Rows = QList<QK::WebAPI::Client::ViewHandIn>;

    static constexpr const char *OneWrongNote = "1:0.5:1:False:4:00200:up:0:45:0.5:512:4:4:0:256\r\n";

    static void subscribe(int teacher) { ASSERT_EQ(QK::WebAPI::Client::SubscribeApi::StartTrial(idOf(teacher)).value().Code, 0); }
    static int saveRun(int songId, int grade = 80)
    {
        QK::WebAPI::Client::PlayInfo run;
        run.MusicId = songId;
        run.GameTypeId = int(QK::WebAPI::Client::GameTypeEnum::走谱);
        run.Grades = grade;
        run.Grades_1 = grade + 1; // force
        run.Grades_2 = grade + 2; // rhythm
        run.Grades_3 = grade + 3; // note values
        run.Duration = 95;
        run.PlayData = OneWrongNote;
        return int(QK::WebAPI::Client::HttpApi::SavePlayInfo(run).value().Data.value().Id);
    }
    /// The hand-in's id; 0 when it is refused.
    static qint64 handIn(int resultId, int teacher, int homeWorkId = 0, const QString &remarks = {})
    {
        HomeWorkUser record;
        record.PlayID = resultId;
        record.TeacherID = int(idOf(teacher));
        record.HomeWorkID = homeWorkId;
        record.Content = homeWorkId ? "第" + QString::number(homeWorkId) + "课" : QString();
        record.Remarks = remarks;
        const auto reply = HomeworkApi::SubmitHomeWork(record).value();
        return reply.Code == 0 ? reply.Data->Id : 0;
    }
    static bool correct(qint64 handInId, const QString &comment)
    {
        HomeWorkUser record;
        record.Id = handInId;
        record.Comment = comment;
        return HomeworkApi::CorrectHomeWork(record).value().Code == 0;
    }
    static Rows myHandIns() { return HomeworkApi::GetMyHandIns().value().Data.value(); }
};
