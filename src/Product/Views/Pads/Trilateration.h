// Finds a point by its distances from others.
#pragma once

#include "Kelvane/Geometry.h"

#include <span>

namespace OrvelReverb {

// There is a distance for each centre. If the distances contradict each other, the result is a mean; of two
// points that fit alike, the lower one, or the right one if they are level. One centre isn't enough, and
// gives the origin.
Kelvane::Point Trilaterate(std::span<const Kelvane::Point> centres, std::span<const float> distances);

} // namespace OrvelReverb
