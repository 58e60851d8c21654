#pragma once
#include <optional>
#include <string>

/// The app's key in the desktop's key store (Secret Service); when there is none yet, `fresh` becomes it, unless empty.
/// Nothing when there is no store, it is locked, or it takes longer than two seconds. Blocks; never asks the user.
std::optional<std::string> desktopKey(const std::string &fresh = {});

/// Whether a session bus runs. Without one GLib would start its own.
bool hasSessionBus();
