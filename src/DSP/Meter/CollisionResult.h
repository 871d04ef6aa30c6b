// How often the bands of the loudness model have collided of late.
#pragma once

#include "DSP/Meter/ResultBase.h"

#include <vector>

namespace DSP::Meter {

class CollisionResult final : public ResultBase {
public:
    std::uint32_t GetDataSize() const override { return sizeof *this; }

    std::vector<float> values; // one per band
};

} // namespace DSP::Meter
