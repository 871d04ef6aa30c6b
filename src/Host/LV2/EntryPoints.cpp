// The functions that LV2 hosts look up, each handed on to an LV2Plugin.
#include "Host/LV2/LV2Plugin.h"

#include <lv2/core/lv2.h>
#include <lv2/core/lv2_util.h>

#include <cstdio>
#include <cstring>
#include <exception>

namespace {

LV2Plugin& Get(LV2_Handle instance) { return *static_cast<LV2Plugin*>(instance); }

// The host owns the instance that it gets here, until it hands it to CleanUp. Null tells it that
// there is none.
LV2_Handle Instantiate(const LV2_Descriptor*, double sampleRate, const char* bundle,
                       const LV2_Feature* const* features) {
    // The simplest hosts offer no map: they send no events and keep no state.
    static constexpr LV2_URID_Map noMap{nullptr,
                                        [](LV2_URID_Map_Handle, const char*) -> LV2_URID { return 0; }};
    // Without the host's map every URI becomes 0, so the constructor can map its URIs without
    // asking whether there is a map.
    const auto* map = static_cast<const LV2_URID_Map*>(lv2_features_data(features, LV2_URID__map));
    try {
        // A core that can't be loaded ends up here as an exception, which mustn't reach the host's
        // C code.
        return new LV2Plugin(sampleRate, bundle, map ? *map : noMap);
    } catch (const std::exception& exception) {
        std::fprintf(stderr, "%s: %s\n", LV2Ports::uri, exception.what());
        return nullptr;
    }
}

void ConnectPort(LV2_Handle instance, std::uint32_t port, void* buffer) {
    Get(instance).ConnectPort(port, buffer);
}

void Activate(LV2_Handle instance) { Get(instance).Activate(); }

void Run(LV2_Handle instance, std::uint32_t frames) { Get(instance).Run(frames); }

void Deactivate(LV2_Handle instance) { Get(instance).Deactivate(); }

// Ends what Instantiate began with new. The destructor also closes an editor that is still open.
void CleanUp(LV2_Handle instance) { delete &Get(instance); }

LV2_State_Status Save(LV2_Handle instance, LV2_State_Store_Function store, LV2_State_Handle handle,
                      std::uint32_t, const LV2_Feature* const*) {
    return Get(instance).Save(store, handle);
}

// The flags and features of the host aren't used, here as in Save.
LV2_State_Status Restore(LV2_Handle instance, LV2_State_Retrieve_Function retrieve, LV2_State_Handle handle,
                         std::uint32_t, const LV2_Feature* const*) {
    return Get(instance).Restore(retrieve, handle);
}

// Hosts ask for the state functions by URI, and must get null for an extension that isn't there.
const void* GetExtension(const char* uri) {
    static constexpr LV2_State_Interface state{Save, Restore};
    return std::strcmp(uri, LV2_STATE__interface) == 0 ? &state : nullptr;
}

// The order is that of LV2_Descriptor's members. Activate and Deactivate have the same type, so
// the compiler wouldn't notice if they were swapped.
constexpr LV2_Descriptor descriptor{LV2Ports::uri, Instantiate, ConnectPort, Activate,
                                    Run,           Deactivate,  CleanUp,     GetExtension};

} // namespace

// Index 0 is the one plug-in, and null from 1 on ends the host's search.
LV2_SYMBOL_EXPORT const LV2_Descriptor* lv2_descriptor(std::uint32_t index) {
    return index == 0 ? &descriptor : nullptr;
}
