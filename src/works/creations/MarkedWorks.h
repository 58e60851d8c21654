#pragma once
#include "shell/Load.h"
#include "works/detail/CollectData.h"

/// The works that the user likes, or has collected: their own and those of others.
namespace MarkedWorks {

using Listed = QList<QK::WebAPI::Client::ViewCreativeCenter>;
using Works = QList<QK::WebAPI::Client::CreativeCenter>;

/// For a Load: from a copy, then from the server. `show` gets works that know only what a tile shows.
Load<Listed>::Source sourceOf(CollectData::Mark mark, std::function<void(const Works &)> show);

}
