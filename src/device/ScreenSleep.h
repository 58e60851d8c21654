#pragma once

/// Keeps the screen on until the program ends: who plays doesn't touch it for long. Returns at once.
void neverSleep();
