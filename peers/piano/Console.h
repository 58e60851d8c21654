#pragma once
#include "peers/piano/PianoPeer.h"

namespace peers {

/// Obeys the lines of standard input until SIGTERM or SIGINT comes; goes on when the input closes. Block both
/// signals before the first thread starts.
void runConsole(PianoPeer &piano);

/// Writes a line to standard output, or drops it when nobody reads there: the piano never waits.
void say(const std::string &line);

extern const char *const CommandHelp;

}
