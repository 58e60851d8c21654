#pragma once
// The text in which a result keeps its played notes: docs/staff-play.md.
#include "practice/judge/note_gameCreat_Attribute.h"

#include <string_view>
#include <vector>

/// One line, with its end.
std::string CreatNoteToString(const PlayedNote &creatNote);
/// All notes, measure by measure.
std::string createNoteText(std::vector<PlayedNote> notes);
/// Takes any text. A line keeps the fields before its first unreadable one; a line that is too short ends the text, and so do
/// 20,000 lines: each costs time when it is drawn, and the text may be a stranger's.
std::vector<PlayedNote> readNoteText(std::string_view text);
