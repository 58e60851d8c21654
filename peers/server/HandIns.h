#pragma once
#include "Api.h"

namespace server {

/// The calls for hand-ins and their correction.
void addHandIns(Api &api);

/// Whether this saved result is handed in to the teacher.
bool wasHandedIn(Database &db, qint64 resultId, qint64 teacherId);

}
