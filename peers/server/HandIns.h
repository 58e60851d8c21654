#pragma once
#include "Api.h"

namespace server {

/// The calls for hand-ins and their correction.
void addHandIns(Api &api);

/// A result is of use only with as many played notes as an app reads. Thrown: Refusal.
void needReadableNotes(const api::PlayInfo &result);

/// Whether this saved result is handed in to the teacher.
bool wasHandedIn(Database &db, qint64 resultId, qint64 teacherId);

}
