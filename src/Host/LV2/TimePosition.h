// Reads the host's transport from the events that LV2 hosts send.
#pragma once

#include "PluginCore/HostRecords.h"

#include <lv2/atom/atom.h>
#include <lv2/urid/urid.h>

#include <cstdint>

// Between the events, which hosts send only at changes, time goes on by itself. [audio thread]
class TimePosition {
public:
    explicit TimePosition(const LV2_URID_Map& map);

    void Read(const LV2_Atom_Sequence& events);

    const HookMusicalContext& GetContext() const { return context; }

    void Advance(std::uint32_t frames);

private:
    // The offset is that of the event in the block.
    void ReadPosition(const LV2_Atom_Object& position, std::int64_t offset);
    double GetNumber(const LV2_Atom* value) const; // 0 for what isn't one

    struct Urids {
        LV2_URID blank, object, position, frame, speed, beatsPerMinute, beatsPerBar, beatUnit, floatType,
            doubleType, intType, longType;
    };

    const Urids urids;
    HookMusicalContext context{};
    bool isPlaying = false;
};
