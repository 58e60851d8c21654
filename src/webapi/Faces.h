#pragma once
#include "webapi/Records.h"

namespace QK::WebAPI::Client {

/// The server path of the small face, as lists and others' screens show it. An older server may have the whole one only.
inline QString smallFaceOf(const User &user) { return user.HeaderThumImg.isEmpty() ? user.HeaderImg : user.HeaderThumImg; }

}
