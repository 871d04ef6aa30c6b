// The notes that times in tempo can be set to.
#pragma once

#include "VyxBase/Util/String.h"

#include <array>
#include <vector>

namespace Controller {

// "1/128T" to "8.": triplet, straight and dotted of each power of two.
inline constexpr unsigned NoteCount = 33;

// The notes that a parameter's values stand for, first and last included.
struct NoteRange {
    unsigned first, last;
};

inline constexpr NoteRange PreDelayNotes{0, 16}, DecayNotes{3, NoteCount - 1};

std::vector<String> GetNoteNames(NoteRange notes);

// The length that a parameter's value stands for, in quarter notes. A note that doesn't exist counts as the
// shortest.
constexpr float GetNoteLength(NoteRange notes, unsigned value) {
    constexpr std::array<double, 3> factors{2.0 / 3, 1, 1.5};
    unsigned note = notes.first + value;
    if (note >= NoteCount)
        note = 0;
    return static_cast<float>(factors[note % 3] * (1u << note / 3) / 32);
}

} // namespace Controller
