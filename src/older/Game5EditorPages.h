#pragma once
#include "shell/EditorPages.h"

/// The prompts and pages of EditorPages for a scene that nobody taps: its prompts go by themselves, a second after they
/// are told to.
class Game5EditorPages : public EditorPages {
public:
    Game5EditorPages() = delete;
    static void OnProtmptPageHide() { hideLater("ProtmptPage", 1); }
    static void OnBlePromptBoxPageHide() { hideLater("BlePromptBox", 1); }
};
