// Reports the bands of an equaliser to the curve view, from copies that follow their parameters.
#pragma once

#include "Kelvane/Audio/Drovel/EQController.h"
#include "Kelvane/Audio/Drovel/SelectedBandsController.h"
#include "Kelvane/Audio/EQCurveViewReporter.h"

#include <functional>
#include <vector>

namespace Drovel {

// What a band's filter is designed from.
struct EQBandDesign {
    unsigned shape;
    double sampleRate;
    double frequency;
    double gain;
    double q;
    bool alternateUsesOwnGain;
    value_range<float> gainRange;
    value_range<float> qRange;
};

// Any function may be empty.
struct EQCurveViewOptions {
    // The alternate gain for a gain and a gain mode.
    std::function<float(float, unsigned)> alternateGainFunction{};
    // Whether a shape does nothing at 0 dB.
    std::function<bool(unsigned)> flatAtZeroGain{};
    std::function<DSP::FilterResponseSpec(const EQBandDesign&, DSP::IIRDesign&)> coefficientDesigner{};
};

// The composite may show a band at another gain and, for as long as the predicate holds, at another
// frequency. Both controllers must outlive this object. [main thread]
class EQCurveViewReporterImpl final : public Kelvane::EQCurveViewReporter, public Trackable {
public:
    EQCurveViewReporterImpl(EQCurveViewOptions curveOptions, EQController& bandController,
                            SelectedBandsController& selection, std::function<bool()> alternateActive = {});

    int GetNumBands() const override { return static_cast<int>(bands.size()); }

    const std::vector<int>& GetSelectedBands() const override { return selectedBands.GetSelectedBands(); }

    bool IsBandVisible(int band) const override { return At(band).shown; }

    bool IsBandActive(int band) const override { return At(band).enabled; }

    bool IsBandFlat(int band) const override;

    float GetBandFrequency(int band) const override { return At(band).frequency; }

    float GetBandGain(int band) const override { return At(band).gain; }

    DSP::FilterResponseSpec GetBandCoefficients(int band, DSP::IIRDesign& design) const override;

    bool IsCompositeBandFlat(int band) const override;
    bool CompositeMatchesBand(int band) const override;
    float GetCompositeBandFrequency(int band) const override;
    float GetCompositeBandGain(int band) const override;
    DSP::FilterResponseSpec GetCompositeBandCoefficients(int band, DSP::IIRDesign& design) const override;

private:
    struct Band {
        EQBandController& controller;
        float frequency;
        float gain;
        float q;
        unsigned shape;
        unsigned gainMode;
        bool enabled;
        bool shown;
        bool useAlternateFrequency;
        bool alternateUsesOwnGain;
        float alternateFrequency;
        float alternateGain;
    };

    const Band& At(int band) const { return bands.at(static_cast<std::size_t>(band)); }

    Band& At(int band) { return bands.at(static_cast<std::size_t>(band)); }

    void Follow(int band);
    // Keeps the field equal to the parameter, and calls the handler when it has changed.
    template <typename Param, typename T>
    void Follow(Param* param, int band, T Band::* field, void (EQCurveViewReporterImpl::*handler)(int));

    void OnCurveChanged(int band);
    void OnEnabledChanged(int band);
    void OnShownChanged(int band);
    void OnUseAlternateFrequencyChanged(int band);
    void OnAlternateUsesOwnGainChanged(int band);
    void OnGainModeChanged(int band);
    void UpdateAlternateGain(Band& band);

    bool IsAlternateActive() const { return isAlternateActive && isAlternateActive(); }

    DSP::FilterResponseSpec Design(int band, float frequency, float gain, DSP::IIRDesign& design) const;

    const EQCurveViewOptions options; // no function is empty
    SelectedBandsController& selectedBands;
    const std::function<bool()> isAlternateActive;
    std::vector<Band> bands;
};

} // namespace Drovel
