// Reads the host's transport from the events that LV2 hosts send.
#pragma once

#include "PluginCore/HostRecords.h"

#include <lv2/atom/atom.h>
#include <lv2/urid/urid.h>

#include <cstdint>

// Between the events, which hosts send only at changes, time goes on by itself. If a host sends no position,
// all instances count the same time, so that their spectra can be compared. [audio thread]
class TimePosition {
public:
    TimePosition(const LV2_URID_Map& map, double sampleRate);

    // For the end of a pause, in which the other instances have gone on. [main thread, while no audio runs]
    void Restart();

    // Before each block, with the host's events, if there are any.
    void BeginBlock(const LV2_Atom_Sequence* events);

    const HookMusicalContext& GetContext() const { return context; }

    void Advance(std::uint32_t frames);

private:
    void Read(const LV2_Atom_Sequence& events);
    // The offset is that of the event in the block.
    void ReadPosition(const LV2_Atom_Object& position, std::int64_t offset);
    double GetNumber(const LV2_Atom* value) const; // 0 if it isn't a number

    struct Urids {
        LV2_URID blank, object, position, frame, speed, beatsPerMinute, beatsPerBar, beatUnit, floatType,
            doubleType, intType, longType;
    };

    const Urids urids;
    const double rate;
    HookMusicalContext context{};
    std::uint32_t lastBlock = 0; // its frames
    bool isPlaying = false;
    bool isTold = false; // whether the host has said which frame it plays
};
