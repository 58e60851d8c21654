#pragma once
#include "piano/Models.h"

namespace QK::Piano::Communication::Manager {

/// Hands a frame from the piano to the service that it is for, by its type and the present work mode.
class InstructHandle {
public:
    static void Handle(const Models::Instruct &instruct);
};

}
