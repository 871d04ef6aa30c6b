// Measures the power spectrum of the signal that passes through.
#pragma once

#include "DSP/Element/ElementDispatcher.h"
#include "DSP/Meter/MeterResultDelegate.h"
#include "DSP/Meter/PowerSpectrumResult.h"
#include "DSP/Meter/SpectrumAnalysis.h"

#include <span>
#include <vector>

namespace DSP::Meter {

// Mixes its channels to one and makes a spectrum for each hop of the analysis, if it has a subscriber or is
// set to always compute. The audio stays as it is.
//
// Stream: "Power Spectrum Stream".
class PowerSpectrum final : public ElementDispatcher {
public:
    // Parameters, by index.
    enum Param : std::uint32_t { inputGainParam, computeModeParam };

    enum ComputeMode : unsigned { whileSubscribed, always };

    PowerSpectrum(ElementHost* host, ChannelConfig config, String name, float sampleRate);

    std::uint32_t GetFftSize() const { return analysis.GetFftSize(); }

    std::uint32_t GetHopSize() const { return analysis.GetHopSize(); }

    // The newest spectrum: linear, one value per bin. [audio thread]
    std::span<const float> GetPower() const { return analysis.GetPower(); }

protected:
    void ProcessImpl(std::uint32_t frames, float* const* channels) override;
    void Reset() override;

    bool WritesOutput() const override { return false; }

private:
    void Publish();

    static const ElementParamRegistrationData::List<PowerSpectrum>& GetParams();

    SpectrumAnalysis analysis;
    std::vector<float> mono;
    float inputGain = 1;
    unsigned computeMode = whileSubscribed;
    bool hasHistory = false;
    MeterResultDelegate<PowerSpectrumResult> stream;
};

} // namespace DSP::Meter
