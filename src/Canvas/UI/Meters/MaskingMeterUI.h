// Shows in which bands of hearing a sound is masked: the more of its loudness is lost, the more opaque.
#pragma once

#include "Canvas/UI/Meters/FreqScale.h"
#include "Canvas/UI/Meters/MeterUI.h"
#include "Controller/FloatParam.h"
#include "DSP/Meter/LoudnessResult.h"
#include "DSP/Primitives/Spectral/Psychoacoust.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace UI {

// Draws in the window's colour. The property "Masking Data Result Delegate" names the meter. [main thread]
class MaskingMeterUI final : public Window, public MeterUI<DSP::Meter::LoudnessResult> {
public:
    using Bands = std::vector<DSP::Psychoacoust::BarkBand>;

    // Names of properties.
    static constexpr const char* visibleRangeName = "Visible Loudness Loss Range (Phons)";
    static constexpr const char* sensitivityName = "Masking Meter Sensitivity Controller";

    // The scale must outlive the view.
    MaskingMeterUI(Frame* windowFrame, Window* windowParent, String windowName, Bands spacing,
                   FreqScale* scale);

    // Shows nothing until the next results.
    void Clear();

    void Draw(DrawContext& context) override;

    // From 0 to 255, one per band.
    const std::vector<std::uint8_t>& GetBandAlphas() const { return bandAlphas; }

private:
    void HandleResults(const Batch& results, Channel) override;
    std::uint8_t GetBandAlpha(float loss, float bassOffset) const;

    void BindSensitivity();
    void UpdateVisibleRange();
    void UpdateBassScaling();

    FreqScale* const freqScale;
    const Bands bands;
    std::vector<std::uint8_t> bandAlphas;
    std::vector<float> bassOffsets; // how much lower a band's range lies, in phons
    float alphaMax = 255;
    float alphaMin = 0;
    value_range<float> visibleRange{0, 100};
    Controller::FloatParam* sensitivity = nullptr;
    std::unique_ptr<Tracker> sensitivityTracker;
};

} // namespace UI
