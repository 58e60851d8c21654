#pragma once
#include "base/Event.h"
#include "piano/Models.h"

#include <string_view>

namespace QK::Piano::Communication::Manager {

/// The piano's settings and its answers to them, in every work mode. Events come on the receive thread.
class Piano_Config {
public:
    static inline base::Event<Models::WorkModeEnum> ModenChoiceOK; ///< the work mode that now holds
    static inline base::Event<> ConfigNetWorkStart;
    static inline base::Event<> ConfigNetWorkOK;
    static inline base::Event<> UpdateRomOK;
    static inline base::Event<> VolumeControlOK;
    static inline base::Event<> BaseDynamicsSetOK;
    static inline base::Event<const Models::Bytes &> BaseDynamicsGetOK; ///< byte i: least force of key i + 1

    /// Has the piano load its firmware from there. An address over 250 bytes throws std::invalid_argument.
    static void UpdateFirmware(std::string_view url);
    static void BaseDynamicsSet(Models::ByteView ldbytes);
    static void BaseDynamicsGet();

    static void Handle(const Models::Instruct &instruct);
};

}
