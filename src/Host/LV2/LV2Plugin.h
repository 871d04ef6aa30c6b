// The plug-in as LV2 hosts see it: ports in place of calls.
#pragma once

#include "Host/LV2/CoreInstance.h"
#include "Host/LV2/Ports.h"
#include "Host/LV2/TimePosition.h"

#include <lv2/state/state.h>

#include <array>
#include <vector>

class LV2Plugin {
public:
    // Throws when the core can't be had.
    LV2Plugin(double sampleRate, const std::string& bundleFolder, const LV2_URID_Map& map);

    void ConnectPort(std::uint32_t port, void* buffer);

    void Activate() { core.SetActive(true); }

    void Run(std::uint32_t frames);

    void Deactivate() { core.SetActive(false); }

    LV2_State_Status Save(LV2_State_Store_Function store, LV2_State_Handle handle) const;
    LV2_State_Status Restore(LV2_State_Retrieve_Function retrieve, LV2_State_Handle handle);

private:
    struct Parameter {
        const float* port = nullptr;
        float value; // that the core has last been sent
    };

    void SendParameters();
    void ProcessAudio(std::uint32_t frames);

    static constexpr std::uint32_t chunkSize = 8192;

    const LV2_URID chunkType;
    const LV2_URID intType;
    const LV2_URID stateKey;
    const LV2_URID versionKey;
    CoreInstance core;
    TimePosition time;
    std::vector<Parameter> parameters;
    std::array<const float*, 2> inputs{};
    std::array<float*, 2> outputs{};
    const LV2_Atom_Sequence* events = nullptr;
    float* latencyPort = nullptr;
    std::array<std::array<float, chunkSize>, 2> audio; // a host may use one buffer for several ports
};
