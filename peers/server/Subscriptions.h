#pragma once
#include "Api.h"

namespace server {

/// The calls for teachers' terms, applications and subscriptions. The sample accounts must be there already.
void addSubscriptions(Api &api);

/// A column with the number of pupils who have a running subscription with the user u. Through the view "RunningSubscription",
/// each user would take a look at all subscriptions.
inline constexpr const char *SubscribeCount =
    "(SELECT COUNT(DISTINCT UserId) FROM SubscribeLog WHERE TeacherId = u.Id AND EndSeconds > unixepoch()) AS SubscribeCount ";

/// Whether the pupil has a running subscription, a trial included, with the teacher.
bool isSubscribed(Database &db, qint64 pupilId, qint64 teacherId);

}
