// The dictionary form of a single value.
#include "DSP/Meter/SingleValueResult.h"

namespace DSP::Meter {

Util::TypedDictionary SingleValueResult::ToDictionary() const {
    Util::TypedDictionary result;
    if (time)
        result["Time"] = static_cast<std::uint32_t>(*time);
    result["Value"] = value;
    result["Sample Frames"] = sampleFrames;
    if (channel)
        result["Channel"] = *channel;
    return result;
}

} // namespace DSP::Meter
