// A reverb's response to a click, and measures of how it sounds.
#pragma once

#include <vector>

namespace OrvelReverb {

class ClickResponse {
public:
    ClickResponse(std::vector<float> samples, float sampleRate);

    float GetOnset() const; // ms, until it has given a hundredth of its energy
    float GetDecay() const; // s, to -60 dB
    // How dense the echoes are after 100 ms: noise has 1, and single echoes, which sound like gravel, near 0.
    float GetDensity() const;
    // In dB: how much the level goes up and down at regular intervals, as between two walls.
    float GetFlutter() const;

private:
    float FindFall(double decibels) const;
    float GetDensityAt(float time) const;
    double GetHighsAt(std::size_t millisecond) const;

    float rate;
    std::vector<float> response;
    std::vector<double> energyLeft; // from each sample on
    std::size_t start;              // of the first echo
};

} // namespace OrvelReverb
