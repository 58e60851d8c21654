#pragma once

/// Keeps the screen on, or lets it sleep again: who plays doesn't touch it for long. Returns at once. Main thread.
void keepScreenOn(bool on);
