// The notes that times in tempo choose among.
#pragma once

#include "VyxBase/Util/String.h"

#include <array>
#include <vector>

namespace Controller {

// "1/128T" to "8.": triplet, straight and dotted of each power of two.
inline constexpr unsigned NoteCount = 33;

// The notes that a parameter's values stand for. Both ends belong to it.
struct NoteRange {
    unsigned first, last;
};

inline constexpr NoteRange PreDelayNotes{0, 16}, DecayNotes{3, NoteCount - 1};

std::vector<String> GetNoteNames(NoteRange notes);

// Of a parameter's value, in quarter notes. A note that doesn't exist counts as the first of all.
constexpr float GetNoteLength(NoteRange notes, unsigned value) {
    constexpr std::array<double, 3> factors{2.0 / 3, 1, 1.5};
    unsigned note = notes.first + value;
    if (note >= NoteCount)
        note = 0;
    return static_cast<float>(factors[note % 3] * (1u << note / 3) / 32);
}

} // namespace Controller
