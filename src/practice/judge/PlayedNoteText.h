#pragma once
// The text in which a result keeps its played notes: docs/staff-play.md.
#include "practice/judge/note_gameCreat_Attribute.h"
#include "practice/score/Score.h"

#include <string_view>
#include <vector>

/// One line, with its end.
std::string CreatNoteToString(const PlayedNote &creatNote);
/// All notes, measure by measure.
std::string createNoteText(std::vector<PlayedNote> notes);
/// Takes any text. A line keeps the fields before its first unreadable one; a line that is too short ends the text, and so do
/// 20,000 lines: each costs time when it is drawn, and the text may be a stranger's.
std::vector<PlayedNote> readNoteText(std::string_view text);

/// The x of a note that is played at this time. Other versions of the app draw it there over their own print, which follows
/// the widths in the score. Where that has none, x runs evenly in time from 0 to PlayedNote::MeasureWidth.
float savedX(const score::Score &score, int measure, double time);
/// When a note of a text was played, whichever version of the app has written it. Its onset tells that, unless it may come from
/// another version's playhead that stood still; then x does.
double savedTime(const score::Score &score, const PlayedNote &note);
