/*
 * Turns typed text into a note's index or a number, and numbers into short readouts.
 */
#include "Product/Views/Reverb/NoteDivisions.h"

#include "Controller/BoolParam.h"

#include <algorithm>

namespace OrvelReverb {

std::optional<unsigned> ParseNoteDivision(std::string text, Controller::NoteRange notes) {
    // "1/4 t" becomes "1/4T" before it is compared with the names. Other spellings have to match
    // exactly.
    std::erase(text, ' ');
    std::ranges::replace(text, 't', 'T');
    const auto names = GetNoteNames(notes);
    const auto found = std::ranges::find(names, String(text));
    return found == names.end() ? std::nullopt : std::optional(static_cast<unsigned>(found - names.begin()));
}

std::optional<Kelvane::TypedValue> ParseTime(const std::string& text, const Controller::BoolParam* syncSwitch,
                                             Controller::NoteRange notes) {
    // The result's type tells callers which case it was: unsigned for a note, float for a number.
    // An unknown note stays empty and isn't tried as a number.
    if (syncSwitch && syncSwitch->GetValue())
        return ParseNoteDivision(text, notes);
    return Kelvane::ParseNumber(text);
}

std::string FormatKiloReadout(float value) {
    // Thousands are shortened only from 2000 on, so 1500 is written in full.
    if (value >= 2000)
        return Kelvane::FormatFixed(value / 1000, value >= 10000 ? 1 : 2) + "k";
    return String::FromDouble(value, 0).GetBytes();
}

std::string FormatDecayReadout(float seconds) {
    return String::FromDouble(seconds, seconds >= 10 ? 1 : 2).GetBytes();
}

} // namespace OrvelReverb
