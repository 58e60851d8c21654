#pragma once
#include "practice/notation/Layout.h"

#include <string>
#include <vector>

/// What a reader would object to in a layout, found from its shapes alone: one line for each fault, with its measure.
std::vector<std::string> faultsOf(const notation::Layout &layout, float width);
