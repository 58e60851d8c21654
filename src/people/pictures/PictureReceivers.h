#pragma once
#include "webapi/Records.h"

/// Where the choice for each PictureLists::Purpose goes.
namespace PictureReceivers {
/// Gives a choice, which is never empty, to the purpose's receiver and raises its flag.
void handOver(const QList<QK::WebAPI::Client::UploadFile> &chosen);
}
