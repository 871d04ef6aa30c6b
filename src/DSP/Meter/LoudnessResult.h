// Loudness levels across the bands of the loudness model.
#pragma once

#include "DSP/Meter/ResultBase.h"

#include <vector>

namespace DSP::Meter {

class LoudnessResult final : public ResultBase {
public:
    std::uint32_t GetDataSize() const override {
        return static_cast<std::uint32_t>(sizeof *this + values.size() * sizeof(float));
    }

    std::vector<float> values; // in phon, one per band
};

} // namespace DSP::Meter
