#pragma once
#include "messaging/Records.h"

namespace SharedWorks {

/// A tap on a shared work's bubble: the listening bar opens, gets the package if need be, and plays it on the piano.
void listen(const im::Message &message);

}
