#pragma once
#include "Api.h"

namespace server {

/// The calls for teachers' terms, applications and subscriptions. The sample accounts must be there already.
void addSubscriptions(Api &api);

/// Whether the pupil has a running subscription, a trial included, with the teacher.
bool isSubscribed(Database &db, qint64 pupilId, qint64 teacherId);

}
