/*
 * Computes filter responses on the frequencies of a scale's columns and passes on changes of both
 * scales as one signal. The column frequencies are kept between calls: a change of the frequency
 * scale only marks them as stale, and the next response rebuilds them.
 */
#include "Kelvane/Audio/SpectrumViewServices.h"

#include "Canvas/UI/Meters/FreqScale.h"
#include "Canvas/UI/Meters/MagScale.h"

#include <algorithm>

namespace Kelvane {

SpectrumViewServices::SpectrumViewServices(UI::FreqScale& frequencyScale, UI::MagScale& magnitudeScale,
                                           float rate)
    : freqScale(frequencyScale), magScale(magnitudeScale), sampleRate(rate), evaluator(rate) {
    freqScale.GetChangedSignal().Connect(*this, [this] {
        // Set before the signal goes out, since a listener may ask for a response at once and
        // would get the old columns.
        isGridStale = true; // before anybody computes on it
        changed();
    });
    freqScale.GetModeChangedSignal().Connect(*this, [this] { changed(); });
    magScale.GetChangedSignal().Connect(*this, [this] { changed(); });
}

DSP::IIRDesign& SpectrumViewServices::GetFilterDesigner() {
    if (!filterDesigner)
        filterDesigner = std::make_unique<DSP::IIRDesign>(sampleRate);
    return *filterDesigner;
}

// A different number of columns also causes a rebuild, and a negative size counts as none.
void SpectrumViewServices::UpdateGrid() {
    const auto count = static_cast<std::size_t>(std::max(0, freqScale.GetSize()));
    if (!isGridStale && frequencies.size() == count)
        return;
    frequencies.resize(count);
    for (std::size_t column = 0; column < count; ++column)
        frequencies[column] = static_cast<float>(freqScale.PositionToFrequency(static_cast<double>(column)));
    evaluator.SetFrequencies(frequencies);
    isGridStale = false;
}

void SpectrumViewServices::ComputeFilterResponse(const DSP::FilterResponseSpec& band,
                                                 std::vector<float>& magnitudes,
                                                 const DSP::FilterResponseEvaluator::Outputs& outputs,
                                                 float bandFrequency) {
    UpdateGrid();
    evaluator.Evaluate(band, magnitudes, outputs);
    for (float& delay : outputs.groupDelay)
        delay -= groupDelayOffset;
    if (bandFrequency > 0)
        PlacePeak(band, magnitudes, bandFrequency);
}

void SpectrumViewServices::PlacePeak(const DSP::FilterResponseSpec& band, std::vector<float>& magnitudes,
                                     float bandFrequency) const {
    // The search needs ascending frequencies. A band at or below the first column, or above the
    // last, has no column on both sides and is left alone.
    const auto above = std::ranges::lower_bound(frequencies, bandFrequency);
    if (above == frequencies.begin() || above == frequencies.end())
        return;
    DSP::FilterResponseEvaluator exact(sampleRate);
    exact.SetFrequencies({bandFrequency});
    std::vector<float> response;
    exact.Evaluate(band, response);
    const float peak = response.front();
    const auto right = magnitudes.begin() + (above - frequencies.begin());
    const auto left = right - 1;
    // Only a value beyond both neighbours is written, so a slope stays as it is. With columns at
    // 990 and 1020 Hz and a band at 1000, the left one is nearer and takes the peak; a tie goes to
    // the right.
    if ((peak > *left && peak > *right) || (peak < *left && peak < *right))
        *(*above - bandFrequency > bandFrequency - above[-1] ? left : right) = peak;
}

} // namespace Kelvane
