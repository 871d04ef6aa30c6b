// The levels of two channels.
#pragma once

#include "DSP/Meter/ResultBase.h"

#include <array>

namespace MeterResults {

class SimpleStereoLevelResult final : public DSP::Meter::ResultBase {
public:
    std::uint32_t GetDataSize() const override { return sizeof *this; }

    std::array<float, 2> fLevels{};
};

} // namespace MeterResults
