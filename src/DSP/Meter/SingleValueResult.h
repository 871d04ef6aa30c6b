// A meter result of one number.
#pragma once

#include "DSP/Meter/ResultBase.h"

namespace DSP::Meter {

class SingleValueResult final : public ResultBase {
public:
    std::uint32_t GetDataSize() const override { return sizeof *this; }

    Util::TypedDictionary ToDictionary() const override;

    float value = 0;
    std::uint32_t sampleFrames = 0; // that the value covers
    std::optional<std::uint32_t> channel;
};

} // namespace DSP::Meter
