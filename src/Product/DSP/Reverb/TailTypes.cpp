/*
 * Works out how loud a tail of the given type is from its time and size, and returns the negative
 * as the gain that evens it out.
 */
#include "Product/DSP/Reverb/TailTypes.h"

#include <cmath>

namespace OrvelReverb {

float GetTailCompensation(ReverbTail tail, unsigned type, float time, float size) {
    const TailModel& model = GetTailTypes(tail)[type].model;
    const float line = model.lineSlope * size + model.lineOffset;
    const float curve = model.sizeFactor * std::log(size + model.sizeShift) + model.sizeOffset;
    const float shortness = std::exp(-(model.fade * time));
    const float bySize = line * shortness + (1 - shortness) * curve;
    const float byTime = model.timeFactor * std::log(time + model.timeShift) + model.timeOffset;
    return -(bySize + byTime);
}

} // namespace OrvelReverb
