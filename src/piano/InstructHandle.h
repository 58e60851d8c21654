#pragma once
#include "piano/Models.h"

namespace QK::Piano::Communication::Manager {

/// Hands a frame from the piano to the service that it is for, by its type and the present work mode.
class InstructHandle {
public:
    static void Handle(const Models::Instruct &instruct);
    /// For frames that are typed by hand: "FF E4 01 02". Spaces may stand anywhere.
    static Models::Bytes ConvertHexStringToBytes(std::string hexString);
};

}
