// Note values, to which times can be tied: triplet, straight and dotted, from 1/128T to 8 dotted whole notes.
#pragma once

#include "VyxBase/Util/String.h"

#include <vector>

namespace OrvelReverb {

inline constexpr unsigned noteValueCount = 33;

std::vector<String> GetNoteValueNames(unsigned first, unsigned count);

// The tempo is in quarter notes a minute.
float GetNoteSeconds(unsigned noteValue, float tempo);

} // namespace OrvelReverb
