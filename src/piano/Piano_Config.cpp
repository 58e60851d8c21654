#include "piano/Piano_Config.h"

#include "piano/PianoGateway.h"
#include "piano/Piano_Play.h"

namespace QK::Piano::Communication::Manager {

using namespace Models;

void Piano_Config::UpdateFirmware(std::string_view url)
{
    PianoGateway::SendBytes(ConInstructEnum::UpdateRom, Bytes(url.begin(), url.end()));
}

void Piano_Config::BaseDynamicsSet(ByteView ldbytes) { PianoGateway::SendBytes(ConInstructEnum::BaseDynamicsSet, ldbytes); }

void Piano_Config::BaseDynamicsGet() { PianoGateway::SendOK(ConInstructEnum::BaseDynamicsGet); }

void Piano_Config::Handle(const Instruct &instruct)
{
    switch (instruct.InstructType()) {
    case ConInstructEnum::ModelChoiceOK: {
        // The answer names no mode: it confirms whatever was asked for last.
        auto mode = PianoGateway::ModeConfirmed();
        if (!mode)
            return;
        ModenChoiceOK.raise(*mode);
        if (*mode == WorkModeEnum::ConfigNetWork)
            ConfigNetWorkStart.raise();
        else if (*mode == WorkModeEnum::AutoPlay)
            Piano_Play::ModelChoiceOK_Handle();
        return;
    }
    case ConInstructEnum::DelayCheckOK: {
        std::vector<uint16_t> ids;
        if (Instruct_Ids::read(instruct, ids) && !ids.empty())
            PianoGateway::DelayCheckReturn(ids[0]);
        return;
    }
    case ConInstructEnum::ConfigNetWorkOK: return ConfigNetWorkOK.raise();
    case ConInstructEnum::UpdateRomOK: return UpdateRomOK.raise();
    case ConInstructEnum::VolumeControlOK: return VolumeControlOK.raise();
    case ConInstructEnum::BaseDynamicsSetOK: return BaseDynamicsSetOK.raise();
    case ConInstructEnum::BaseDynamicsGetOK: return BaseDynamicsGetOK.raise(instruct.ParaData());
    default: return;
    }
}

}
