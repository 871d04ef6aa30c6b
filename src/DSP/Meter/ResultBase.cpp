// Time stamps, and the dictionary form that suits results without a value of their own.
#include "DSP/Meter/ResultBase.h"

#include "DSP/Element/Element.h"
#include "DSP/Element/ElementHost.h"

namespace DSP::Meter {

Util::TypedValue ResultBase::GetValue() const { return Util::TypedDictionary(); }

Util::TypedDictionary ResultBase::ToDictionary() const {
    Util::TypedDictionary result;
    if (time)
        result["Time"] = static_cast<std::uint32_t>(*time);
    result["Value"] = GetValue();
    return result;
}

std::int64_t ResultBase::GetTimeOfBlock(const Element& element) {
    const ElementHost& host = *element.GetElementHost();
    const auto position = host.GetSamplePosition().value_or(0);
    return (position != 0 ? position : static_cast<std::int64_t>(host.GetProcessedSamplePosition())) +
           element.GetTimeStampOffset() + host.GetBlockOffset();
}

} // namespace DSP::Meter
