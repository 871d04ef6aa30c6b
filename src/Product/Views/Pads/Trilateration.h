// Finds a point by its distances from others.
#pragma once

#include "Kelvane/Geometry.h"

#include <span>

namespace OrvelReverb {

// There is a distance for each centre. Where they contradict each other it is a mean; of two points that fit
// alike it is the lower one, or the one to the right. One centre isn't enough, and gives the origin.
Kelvane::Point Trilaterate(std::span<const Kelvane::Point> centres, std::span<const float> distances);

} // namespace OrvelReverb
