// A row of smoothers that follow a rising input faster or slower than a falling one.
#pragma once

#include <array>
#include <cstddef>

namespace DSP::Shared::TransientShaper {

// The part of the way to the input that one sample takes; 1 copies the input.
template <std::size_t count>
struct FollowerCoefficients {
    std::array<float, count> attack, release;
};

// Each follower waits for its own last value: side by side they cost little more than one.
template <std::size_t count>
class EnvelopeFollowers {
public:
    const std::array<float, count>& Step(const FollowerCoefficients<count>& coefficients, float input) {
        for (std::size_t i = 0; i < count; ++i) {
            const float coefficient = values[i] < input ? coefficients.attack[i] : coefficients.release[i];
            values[i] += (input - values[i]) * coefficient;
        }
        return values;
    }

    void Reset() { values.fill(0); }

private:
    std::array<float, count> values{};
};

} // namespace DSP::Shared::TransientShaper
