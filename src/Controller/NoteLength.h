// The lengths of the notes that tempo-synchronised values choose among.
#pragma once

#include <array>

namespace Controller {

// "1/128T" to "8.": triplet, straight and dotted of each power of two.
inline constexpr unsigned NoteCount = 33;

// In quarter notes. A note that doesn't exist counts as the first.
constexpr float GetNoteLength(unsigned note) {
    constexpr std::array<double, 3> factors{2.0 / 3, 1, 1.5};
    if (note >= NoteCount)
        note = 0;
    return static_cast<float>(factors[note % 3] * (1u << note / 3) / 32);
}

} // namespace Controller
