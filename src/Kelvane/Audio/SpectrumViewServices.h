// The axes that the views of one frequency display share, and filter responses along them.
#pragma once

#include "DSP/Primitives/FilterDesign/IIRDesign.h"
#include "DSP/Primitives/Spectral/FilterResponseEvaluator.h"
#include "VyxBase/Util/Signal.h"

#include <memory>
#include <vector>

namespace UI {
class FreqScale;
class MagScale;
} // namespace UI

namespace Kelvane {

// The scales must outlive this object. [main thread]
class SpectrumViewServices : public Trackable {
public:
    SpectrumViewServices(UI::FreqScale& frequencies, UI::MagScale& magnitudes, float rate);

    // Emitted when either scale maps differently.
    Connectable<>& GetChangedSignal() { return changed; }

    const UI::MagScale& GetMagScale() const { return magScale; }

    // In degrees and in microseconds. Without these scales, phase and delay curves lie at the top.
    void SetPhaseScale(const UI::MagScale* scale) { phaseScale = scale; }

    void SetDelayScale(const UI::MagScale* scale) { delayScale = scale; }

    const UI::MagScale* GetPhaseScale() const { return phaseScale; }

    const UI::MagScale* GetDelayScale() const { return delayScale; }

    DSP::IIRDesign& GetFilterDesigner();

    // Seconds, subtracted from group delays.
    void SetGroupDelayOffset(float offset) { groupDelayOffset = offset; }

    // In dB, one value for each column of the frequency scale. The column nearest to the band's frequency
    // shows a peak or notch in full that lies between two columns; not for a frequency of 0.
    void ComputeFilterResponse(const DSP::FilterResponseSpec& band, std::vector<float>& magnitudes,
                               const DSP::FilterResponseEvaluator::Outputs& outputs, float bandFrequency);

private:
    void UpdateGrid();
    void PlacePeak(const DSP::FilterResponseSpec& band, std::vector<float>& magnitudes,
                   float bandFrequency) const;

    Signal<> changed;
    UI::FreqScale& freqScale;
    UI::MagScale& magScale;
    const UI::MagScale* phaseScale = nullptr;
    const UI::MagScale* delayScale = nullptr;
    const float sampleRate;
    float groupDelayOffset = 0;
    DSP::FilterResponseEvaluator evaluator;
    std::unique_ptr<DSP::IIRDesign> filterDesigner;
    std::vector<float> frequencies; // of the columns
    bool isGridStale = true;
};

} // namespace Kelvane
