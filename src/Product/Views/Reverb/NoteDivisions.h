// Reads what is typed into a gauge whose time may follow the host's tempo, and formats plain values.
#pragma once

#include "Controller/NoteLength.h"
#include "Kelvane/ValueReadout.h"

#include <optional>
#include <string>

namespace Controller {
class BoolParam;
}

namespace OrvelReverb {

// The note's place in the range. Spaces don't count, and "1/4t" is a triplet too.
std::optional<unsigned> ParseNoteDivision(std::string text, Controller::NoteRange notes);

// A note while the switch is on, else a number. The switch may be null.
std::optional<Kelvane::TypedValue> ParseTime(const std::string& text, const Controller::BoolParam* syncSwitch,
                                             Controller::NoteRange notes);

// "980", "2.50k", "12.5k"
std::string FormatKiloReadout(float value);
// "9.99", "12.5"
std::string FormatDecayReadout(float seconds);

} // namespace OrvelReverb
