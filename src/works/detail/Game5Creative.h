#pragma once
#include "webapi/Records.h"

/// The detail of a published work, with like, collect and comments.
class Game5Creative {
public:
    /// A tap on the tile of a public work: opens its detail, and the player on top of that.
    static void open(const QK::WebAPI::Client::CreativeCenter &) {}
};
