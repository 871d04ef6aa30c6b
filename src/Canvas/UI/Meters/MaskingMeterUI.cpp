/*
 * Turns each band's loss of loudness into an opacity and paints the bands as stripes of full
 * height along the frequency scale. HandleResults computes the opacities, not Draw, so changes to
 * the range, the sensitivity or the alpha limits show only with the next results. The sensitivity
 * moves one end of the range for all bands, and the bass offsets lower the whole range for bands
 * up to the cutoff. Both start from the range in the property, so repeated changes don't add up.
 */
#include "Canvas/UI/Meters/MaskingMeterUI.h"

#include "Canvas/UI/Graphics/DrawContext.h"

#include <algorithm>
#include <cmath>

namespace UI {

namespace {

constexpr const char *AlphaMaxName = "Masking Alpha Max", *AlphaMinName = "Masking Alpha Min",
                     *CutoffName = "Masking Bass Scaling Cutoff";

// How far the sensitivity moves the ends of the range, in phons.
constexpr float LowestLoss = 0.0001F, HighestRaise = 70;

} // namespace

MaskingMeterUI::MaskingMeterUI(Frame* windowFrame, Window* windowParent, String windowName, Bands spacing,
                               FreqScale* scale)
    : Window(windowFrame, windowParent, std::move(windowName)),
      MeterUI(static_cast<Window*>(this), {"Masking Data"}),
      freqScale(scale),
      bands(std::move(spacing)),
      bandAlphas(bands.size()),
      bassOffsets(bands.size()) {
    SetSubscribesOnlyWhenVisible(true);
    layoutSaveMode = LayoutSaveMode::Save;

    const auto follow = [this](const char* property, auto handler) {
        GetPropertyChangedSignal(property).Connect(*this, handler);
    };
    AddProperty<float>(AlphaMaxName, "Float", 255);
    follow(AlphaMaxName, [this] { alphaMax = std::min(255.0F, GetProperty<float>(AlphaMaxName, 255)); });
    AddProperty<float>(AlphaMinName, "Float", 0);
    follow(AlphaMinName, [this] { alphaMin = std::max(0.0F, GetProperty<float>(AlphaMinName, 0)); });
    AddProperty<value_range<float>>(visibleRangeName, "Float Range", visibleRange);
    follow(visibleRangeName, [this] {
        UpdateVisibleRange();
        UpdateBassScaling();
    });
    AddProperty<String>(sensitivityName, "KeyPath", String());
    follow(sensitivityName, [this] { BindSensitivity(); });
    AddProperty<float>(CutoffName, "Float", 15);
    follow(CutoffName, [this] { UpdateBassScaling(); });
    // Reads the cutoff and the range, so both properties must have been added by now.
    UpdateBassScaling();
}

void MaskingMeterUI::BindSensitivity() {
    const auto path = GetProperty<String>(sensitivityName);
    sensitivity =
        path.IsEmpty() || !GetFrame()
            ? nullptr
            : Controller::GetKVCObject<Controller::FloatParam>(GetFrame()->ValueForKeyPath(path.GetView()));
    // A new tracker ends the tie to the former parameter, whose signal would otherwise go on
    // updating the range.
    sensitivityTracker = std::make_unique<Tracker>();
    if (sensitivity)
        sensitivity->GetValueSignal().Connect(*sensitivityTracker,
                                              [this](const float&) { UpdateVisibleRange(); });
    // Called without a parameter too, to return to the range in the property.
    UpdateVisibleRange();
}

void MaskingMeterUI::UpdateVisibleRange() {
    const auto range = GetProperty<value_range<float>>(visibleRangeName, {1, 0});
    const float value = sensitivity ? sensitivity->GetValue() : 0;
    // A NaN leaves the last range in place.
    if (std::isnan(value))
        return;
    visibleRange = range;
    // Without a parameter the value is 0, so from here on sensitivity can't be null.
    if (value == 0)
        return;
    const auto [lowest, highest] = sensitivity->GetRange();
    // For a parameter from -100 to 100 and a range of 10 to 60: at 50 the minimum drops to about
    // 5, so smaller losses show; at -50 the maximum rises by 35 to 95, so it takes more loss to
    // become opaque. A limit of 0 is caught to avoid dividing by it.
    if (value > 0)
        visibleRange.minimum = lowest == 0
                                   ? LowestLoss
                                   : LowestLoss + (range.minimum - LowestLoss) * (-value - lowest) / -lowest;
    else if (highest != 0)
        visibleRange.maximum = range.maximum + HighestRaise * -value / highest;
}

// The offset fades out towards the cutoff: with a cutoff of 200 and a minimum of 10, a centre of
// 50 gets 10 - 2.5 = 7.5, and one of 200 gets 0. A cutoff of 0 or less turns this off.
void MaskingMeterUI::UpdateBassScaling() {
    const float cutoff = GetProperty<float>(CutoffName, 0);
    const float lower = GetProperty<value_range<float>>(visibleRangeName, {1, 0}).minimum;
    for (std::size_t i = 0; i < bands.size(); ++i) {
        const float centre = bands[i].centreHz;
        bassOffsets[i] = cutoff > 0 && centre <= cutoff ? lower - centre / cutoff * lower : 0;
    }
}

// The curve rises slowly at first: halfway through a range of 0 to 100, with alphas from 0 to 255,
// exp2(0.5) - 1 = 0.414 gives 106. A loss at or below the lower end gives 0 even if alphaMin is
// higher. The division is reached only when upper exceeds lower.
std::uint8_t MaskingMeterUI::GetBandAlpha(float loss, float bassOffset) const {
    const float lower = visibleRange.minimum - bassOffset, upper = visibleRange.maximum - bassOffset;
    float opacity = 0;
    if (loss > upper)
        opacity = alphaMax;
    else if (loss > lower)
        opacity = alphaMin + (alphaMax - alphaMin) * (std::exp2((loss - lower) / (upper - lower)) - 1);
    return static_cast<std::uint8_t>(std::clamp(opacity, 0.0F, 255.0F) + 0.5F);
}

void MaskingMeterUI::HandleResults(const Batch& results, Channel) {
    const auto& losses = results.back()->values;
    // Bands for which the results hold no value become transparent.
    for (std::size_t i = 0; i < bands.size(); ++i)
        bandAlphas[i] = i < losses.size() ? GetBandAlpha(losses[i], bassOffsets[i]) : 0;
    Invalidate();
}

void MaskingMeterUI::Clear() {
    std::fill(bandAlphas.begin(), bandAlphas.end(), 0);
    Invalidate();
}

void MaskingMeterUI::Draw(DrawContext& context) {
    for (std::size_t i = 0; i < bands.size(); ++i) {
        if (bandAlphas[i] == 0)
            continue;
        // Both edges are clamped, so they are valid columns. Edges at 60 and 80 fill 60 to 79; on
        // a flipped scale they come as 80 and 60 and fill 61 to 80. Equal edges fill nothing.
        const int lower = freqScale->FrequencyToPixel(bands[i].lowerHz, 0, true).Get();
        const int upper = freqScale->FrequencyToPixel(bands[i].upperHz, 0, true).Get();
        // The next band begins with the column where this one ends.
        const auto [left, right] = lower <= upper ? std::pair(lower, upper - 1) : std::pair(upper + 1, lower);
        if (left <= right)
            context.DrawRect({left, right, 0, GetHeight() - 1}, ShapeStyle::Filled, GetColor(),
                             bandAlphas[i]);
    }
    // Comes last, so whatever the base class paints lies over the bands.
    Window::Draw(context);
}

} // namespace UI
