// What can be typed into a gauge whose time may follow the host's tempo, and how plain values read.
#pragma once

#include "Kelvane/ValueReadout.h"

#include <optional>
#include <string>

namespace Controller {
class BoolParam;
}

namespace OrvelReverb {

// Both ends belong to it.
struct NoteRange {
    unsigned first, last;
};

constexpr NoteRange PreDelayNotes{0, 16}, DecayNotes{3, 32};

// Where the note is in the range. Blanks don't count, and "1/4t" is a triplet too.
std::optional<unsigned> ParseNoteDivision(std::string text, NoteRange notes);

// A note while the switch is on, else a number. There may be no switch.
std::optional<Kelvane::TypedValue> ParseTime(const std::string& text, const Controller::BoolParam* syncSwitch,
                                             NoteRange notes);

// "980", "2.50k", "12.5k"
std::string FormatKiloReadout(float value);
// "9.99", "12.5"
std::string FormatDecayReadout(float seconds);

} // namespace OrvelReverb
