/*
 * Glides the sine and cosine rather than the angle, so that steps need no trigonometry; 0 degrees
 * gives 0 and 1.
 */
#include "DSP/Valdor/WidthAdjuster.h"

#include <cmath>
#include <numbers>

namespace DSP::Valdor {

void WidthAdjuster::SetAngle(bool immediate, float degrees) {
    const double angle = double(degrees) * 2 * std::numbers::pi / 360;
    const float targets[] = {float(std::sin(angle)), float(std::cos(angle))};
    rotation.SetAll(immediate, targets, 0.025f, Pace::EveryBlock);
}

} // namespace DSP::Valdor
