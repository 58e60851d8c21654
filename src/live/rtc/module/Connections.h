#pragma once
#include "live/rtc/Media.h"

namespace rtc {

void startGStreamer();
std::unique_ptr<Connection> openConnection(Connection::Setup setup);

}
