#pragma once
#include "webapi/ExcelAccess.h"
#include "webapi/Records.h"

/// Holds rows that were read from the user's workbook, a list for each kind of sheet.
struct SingData {
    QList<Login> Logins;
    QList<Menu> menus;
    QList<SingRankData> ranks;
    QList<ExerciseData> exercise;
    QList<EnshrineData> collects;
    QList<ReviewData> review, Createreview;
    QList<RoomCreatData> roomcreat;
    QList<YunData> yunDatas;
    QList<BasicDetailData> BasicDetailDatas;
    QList<SingDetailPerson> GradePersons;
    QList<MySubsircebeData> MySu;
    QList<CreationsData> CreationS;
    QList<CommentReviewData> CommentsReview;
    QList<PictureMapData> MapPicture;
    QList<QK::WebAPI::Client::ViewSubscribe> StudentScriberList;
    QList<QK::WebAPI::Client::ViewSubscribeLog> ApplyStudentScriberList;
};
