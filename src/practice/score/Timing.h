#pragma once
#include "Score.h"

namespace score {

/// The places of all notes and rests in order of onset; those that begin together keep the file's order.
std::vector<int> notesByOnset(const Score &score);

/// Ends each note where its key is struck again, if that is no later than its own end, and has it released early.
/// The reader doesn't do this.
void calculateNoteActualDuration(Score &score);

}
