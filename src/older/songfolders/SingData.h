#pragma once
#include "webapi/ExcelAccess.h"
#include "webapi/Records.h"

/// Holds rows that were read from the user's workbook, a list for each kind of sheet.
struct SingData {
    QList<Login> Logins;
    QList<Menu> menus;
    QList<ExerciseData> exercise;
    QList<ReviewData> review, Createreview;
    QList<YunData> yunDatas;
    QList<BasicDetailData> BasicDetailDatas;
    QList<MySubsircebeData> MySu;
    QList<CreationsData> CreationS;
    QList<CommentReviewData> CommentsReview;
    QList<QK::WebAPI::Client::ViewSubscribe> StudentScriberList;
    QList<QK::WebAPI::Client::ViewSubscribeLog> ApplyStudentScriberList;
};
