/*
 * Draws the spectra of several audio streams, and optionally how two of them differ, into one
 * picture. Audio goes through ConsumeData into a calculator per stream, Compare derives
 * differences and ratios from the calculators, and DrawFrame paints what they hold. A frame
 * without new audio skips the first two steps and reuses the last results. Before painting,
 * NeedsDrawing and RatioNeedsDrawing find out whether the picture would change, and they update
 * state as they do, so they must run once per frame. The scales may belong to others, and
 * ApplySize keeps them in line with the window.
 */
#include "Canvas/UI/Meters/SmoothMultiSpectrumUI.h"

#include "Canvas/UI/Graphics/BufferCanvas.h"
#include "Canvas/UI/Graphics/MemoryDrawContext.h"
#include "Canvas/UI/Swirlent/SwirlentInterface.h"

#include <algorithm>
#include <cmath>

namespace UI {

namespace {

using Color = std::uint32_t;

// -180 dB.
constexpr float Silence = 1e-9F;

constexpr float UsualFrameRate = 60;

// An empty spectrum counts as silent.
bool IsHeard(const std::vector<float>& magnitudes) {
    return std::any_of(magnitudes.begin(), magnitudes.end(), [](float value) { return value > Silence; });
}

// The factor is 20 / ln 10, which turns a natural logarithm into decibels: a ratio of 2 gives
// about 6.02. The floor of -400 is where a ratio of 1e-20 lies, and it also covers a numerator of
// 0, whose logarithm is infinite. A denominator up to 1e-6 is too small to divide by and gives a
// fixed 1.
float GetDifference(float numerator, float denominator) {
    if (denominator <= 1e-6F)
        return 1;
    const float ratio = numerator / denominator;
    return ratio < 1e-20F ? -400 : std::log(ratio) * 8.685889F;
}

// The offsets pull quiet bands towards 1 and prevent a division by 0: 0 against 0 gives 1, and
// 0.0002 against 0 gives 3. Equal inputs give exactly 1, which RatioNeedsDrawing relies on.
float GetRatio(float numerator, float denominator) { return (numerator + 0.0001F) / (denominator + 0.0001F); }

// One color property that each stream has. The stream's number is appended to the name, so the
// names end in a space, and the member pointer tells where the value goes.
struct StreamColor {
    const char* name;
    Color initial;
    Color StreamStyle::* field;
    bool repaints;
};

constexpr StreamColor StreamColors[] = {
    {"Peak Hold Color ", 0xFFFFFFFF, &StreamStyle::peakHoldColor, true},
    {"Fill Color ", 0, &StreamStyle::fillColor, true},
    {"Line Color ", 0xFFFFFFFF, &StreamStyle::lineColor, true},
    {"Difference Color ", 0, &StreamStyle::differenceColor, true},
    {"Negative Difference Color ", 0, &StreamStyle::negativeDifferenceColor, true},
    {"Mid Line Color ", 0, &StreamStyle::midLineColor, false},
};

} // namespace

// The ratio curve has a renderer of its own because it shares the frequency axis with the streams
// but not their magnitude axis. A new selection means a new object, see SetRatio.
struct SmoothMultiSpectrumUI::Ratio {
    Ratio(const RatioSelection& newSelection, float rate) : selection(newSelection), renderer(rate) {}

    const RatioSelection selection;
    SpectrumRenderer renderer;
    std::vector<float> values{};
    bool wasFlat = false; // when it was drawn last
};

// The name is copied to the base class rather than moved, as the magnitude scale's name is built
// from it afterwards.
SmoothMultiSpectrumUI::SmoothMultiSpectrumUI(Frame* windowFrame, Window* windowParent, String windowName,
                                             float rate, int channelCount,
                                             const std::vector<String>& streamNames)
    : SmoothMeterWindow(windowFrame, windowParent, windowName, {rate, streamNames}),
      sampleRate(rate),
      ownFreqScale(SpectrumRenderer::MakeFreqScale()),
      ownMagScale(SpectrumRenderer::MakeMagScale(windowName + " Mag Scale")),
      freqScale(ownFreqScale.get()),
      magScale(ownMagScale.get()),
      renderer(rate) {
    // The vector must not grow or shrink after the constructor: the property callbacks keep
    // references to the styles inside its elements. That is why all streams are added before any
    // property is.
    streams.reserve(streamNames.size());
    for (const String& streamName : streamNames)
        streams.push_back({streamName, {rate, static_cast<std::uint32_t>(std::max(channelCount, 0))}});
    SetFreqScale(*ownFreqScale);
    SetMagScale(*ownMagScale);

    for (std::size_t i = 0; i < streams.size(); ++i)
        AddStreamProperties(i);
    constexpr Color blue = 0xFF0000FF;
    ratioStyle.curveKind = StreamStyle::Curve::Deviation;
    // The outer two colors apply at the curve and the middle one, at 0.5, at zero, so the first
    // property below writes both ends.
    ratioStyle.gradientColors = {blue, blue, blue};
    ratioStyle.gradientPositions = {0, 0.5F, 1};
    AddStyleProperty<Color>("Difference Curve Fill Color At Curve", "Color", blue, 0, true,
                            [this](Color value) {
                                ratioStyle.gradientColors.front() = ratioStyle.gradientColors.back() = value;
                            });
    AddStyleProperty<Color>("Difference Curve Fill Color At Zero", "Color", blue, 0, true,
                            [this](Color value) { ratioStyle.gradientColors[1] = value; });
    AddStyleProperty<Color>("Difference Curve Line Color", "Color", 0xFFFFFFFF, 0, true,
                            [this](Color value) { ratioStyle.lineColor = value; });
    GetFrameChangedSignal().Connect(*this, [this] { FollowFrameRate(); });
}

// Defined here because Ratio is an incomplete type in the header, and destroying it needs the full
// one.
SmoothMultiSpectrumUI::~SmoothMultiSpectrumUI() = default;

// Registers a property and passes its value to store, now and after each change. The initial value
// is what the property starts with, while the fallback stands in when no value can be read.
template <typename T>
void SmoothMultiSpectrumUI::AddStyleProperty(const String& propertyName, const char* type, T initial,
                                             T fallback, bool repaints, std::function<void(T)> store) {
    AddProperty<T>(propertyName, type, initial);
    store(GetProperty<T>(propertyName, fallback)); // the style sheet may have had another
    GetPropertyChangedSignal(propertyName)
        .Connect(*this, [this, propertyName, fallback, repaints, store = std::move(store)] {
            store(GetProperty<T>(propertyName, fallback));
            if (repaints)
                Repaint();
        });
}

void SmoothMultiSpectrumUI::AddStreamProperties(std::size_t stream) {
    using Range = value_range<float>;
    const String number = String::FromUnsigned(static_cast<unsigned>(stream));
    StreamStyle& style = streams[stream].style;
    for (const StreamColor& row : StreamColors)
        AddStyleProperty<Color>(row.name + number, "Color", row.initial, 0, row.repaints,
                                [&style, field = row.field](Color value) { style.*field = value; });
    // The fallback from 1 to 0 is an empty range, as its maximum is below its minimum.
    AddStyleProperty<Range>("Difference Range " + number, "Float Range", {0, 12}, {1, 0}, true,
                            [&style](Range value) { style.differenceRange = value; });
    AddStyleProperty<Range>("Negative Difference Range " + number, "Float Range", {-12, 0}, {1, 0}, true,
                            [&style](Range value) { style.negativeDifferenceRange = value; });
    AddStyleProperty<float>("Difference Smoothing Radius " + number, "Float", 10, 0, true,
                            [&style](float value) { style.differenceSmoothingRadius = value; });
    AddStyleProperty<bool>("Draw Mirrored Spectrum " + number, "Bool", false, false, false,
                           [&style](bool value) { style.drawMirrored = value; });
}

// It takes both flags: RequestRedraw gets past the test in DrawAnimationFrame, and forceRedraw
// past the one in HasContent, which would otherwise find nothing to draw in silence.
void SmoothMultiSpectrumUI::Repaint() {
    forceRedraw = true;
    RequestRedraw();
    Invalidate();
}

// The scale is kept by pointer, so it must live as long as it is in use here. ApplySize follows
// because a new scale doesn't know the window's width yet.
void SmoothMultiSpectrumUI::SetFreqScale(FreqScale& scale) {
    freqScale = &scale;
    renderer.SetFreqScale(freqScale);
    if (ratio)
        ratio->renderer.SetFreqScale(freqScale);
    ApplySize();
}

void SmoothMultiSpectrumUI::SetMagScale(MagScale& scale) {
    magScale = &scale;
    renderer.SetMagScale(magScale);
    ApplySize();
}

// The index isn't checked and must be below the number of streams.
void SmoothMultiSpectrumUI::SetDrawPeakHold(std::size_t stream, bool draw) {
    streams[stream].style.drawPeakHold = draw;
    Repaint();
}

void SmoothMultiSpectrumUI::SetDifference(const std::optional<DifferenceSelection>& selection) {
    difference = selection;
    // The old values belong to the previous pair of streams. Until the next Compare the target is
    // drawn without differences.
    differences.clear();
    Repaint();
}

// The ratio's renderer needs its scales first, then ApplySize gives it and its magnitude scale the
// size. The ratio has no values until the next Compare, so RatioNeedsDrawing reports false up to
// then.
void SmoothMultiSpectrumUI::SetRatio(const std::optional<RatioSelection>& selection) {
    ratio.reset();
    if (selection) {
        ratio = std::make_unique<Ratio>(*selection, sampleRate);
        ratio->renderer.SetFreqScale(freqScale);
        ratio->renderer.SetMagScale(selection->magScale);
    }
    ApplySize();
    Repaint();
}

void SmoothMultiSpectrumUI::OnRectChanged() { ApplySize(); }

void SmoothMultiSpectrumUI::ApplySize() {
    const Size size = GetRect().GetSize();
    // A width or height of 0, as before the first layout, is kept from the scales, while the
    // renderers get any size.
    if (size.m_xWidth > 0)
        freqScale->SetSize(size.m_xWidth);
    if (magScale == ownMagScale.get() && size.m_yHeight > 0) // the owners of others do this
        magScale->SetSize(size.m_yHeight);
    renderer.SetSize(size);
    if (!ratio)
        return;
    ratio->renderer.SetSize(size);
    if (size.m_yHeight > 0 && ratio->selection.magScale)
        ratio->selection.magScale->SetSize(size.m_yHeight);
}

void SmoothMultiSpectrumUI::FollowFrameRate() {
    // The connection hangs on the tracker, so replacing it lets go of the previous frame, even if
    // there is no new one.
    frameRateTracker = std::make_unique<Tracker>();
    Frame* const newFrame = GetFrame();
    if (!newFrame)
        return;
    const auto update = [this, newFrame] {
        const auto* const engine = newFrame->GetSwirlent();
        for (Stream& stream : streams)
            stream.calculator.SetUpdateRate(engine ? engine->GetRefreshRate() : UsualFrameRate);
    };
    newFrame->GetFrameRateChangedSignal().Connect(*frameRateTracker, update);
    // The signal tells of later changes, so the present rate has to be set here.
    update();
}

void SmoothMultiSpectrumUI::ConsumeData(StreamDataMap data) {
    // A name that is missing from the map yields a default view, not an exception.
    for (Stream& stream : streams)
        stream.calculator.Process(data[stream.name]);
}

SmoothAnimationWindow::FrameUpdate
SmoothMultiSpectrumUI::DrawFrameWithData(OffscreenMemoryDrawContext& context, StreamDataMap data) {
    ConsumeData(std::move(data));
    // Has to follow ConsumeData, or the comparison would lag one frame behind the curves.
    Compare();
    return DrawFrame(context);
}

void SmoothMultiSpectrumUI::Compare() {
    const auto compare = [this](std::size_t numerator, std::size_t denominator, std::vector<float>& results,
                                float (*function)(float, float)) {
        const auto &above = streams[numerator].calculator.GetValues(),
                   &below = streams[denominator].calculator.GetValues();
        // With unequal sizes the results stay empty, which later code takes as nothing to show.
        results.clear(); // bands and bins can't be compared
        if (above.size() == below.size())
            std::transform(above.begin(), above.end(), below.begin(), std::back_inserter(results), function);
    };
    if (difference)
        compare(difference->numerator, difference->denominator, differences, GetDifference);
    if (ratio)
        compare(ratio->selection.numerator, ratio->selection.denominator, ratio->values, GetRatio);
}

void SmoothMultiSpectrumUI::OnDataStreamReset() {
    differences.clear();
    for (Stream& stream : streams)
        stream.calculator.Clear(); // or music that has long stopped would show again
    // The base class requests the redraw itself after this call. This flag makes that redraw erase
    // the old curves although the calculators are now empty.
    forceRedraw = true;
}

bool SmoothMultiSpectrumUI::HasContent(std::size_t stream) {
    // The first stream to be tested uses up the flag. One is enough, since it gets the whole
    // picture cleared, and the others are drawn if they have content.
    if (std::exchange(forceRedraw, false))
        return true;
    const Stream& tested = streams[stream];
    const auto& values = tested.calculator.GetValues();
    const auto isOneOf = [stream](std::initializer_list<std::size_t> compared) {
        return std::find(compared.begin(), compared.end(), stream) != compared.end();
    };
    // Compared streams count even when silent, because silence against sound still differs. While
    // a difference is selected, the ratio's streams get no such treatment.
    const bool isCompared =
        difference ? isOneOf({difference->target, difference->denominator, difference->numerator})
                   : ratio && isOneOf({ratio->selection.denominator, ratio->selection.numerator});
    // Held peaks can outlast the sound, so they keep a silent stream on screen.
    return (isCompared && !values.empty()) || IsHeard(values) ||
           (tested.style.drawPeakHold && tested.calculator.HoldsPeaks() &&
            IsHeard(tested.calculator.GetPeaks()));
}

bool SmoothMultiSpectrumUI::NeedsDrawing() {
    bool isAnyStream = false;
    // The loop doesn't stop at the first hit, as each stream has to update its own state. Content
    // in one frame and none in the next two gives needsDrawing true, true, false.
    for (std::size_t i = 0; i < streams.size(); ++i) {
        Stream& stream = streams[i];
        const bool hasContent = HasContent(i);
        // Draw once more without content, to erase the last curve.
        stream.needsDrawing = std::exchange(stream.hadContent, hasContent) || hasContent;
        isAnyStream |= stream.needsDrawing;
    }
    return isAnyStream;
}

bool SmoothMultiSpectrumUI::RatioNeedsDrawing() {
    if (!ratio || ratio->values.empty())
        return false;
    const bool isFlat =
        std::all_of(ratio->values.begin(), ratio->values.end(), [](float value) { return value == 1; });
    // A flat ratio is drawn once, to replace the last curve, and then no more until a value
    // departs from 1.
    return !std::exchange(ratio->wasFlat, isFlat) || !isFlat;
}

void SmoothMultiSpectrumUI::DrawStreams(Platform::Graphics::Canvas& canvas) {
    for (std::size_t i = 0; i < streams.size(); ++i) {
        const Stream& stream = streams[i];
        if (!stream.needsDrawing)
            continue;
        const auto& calculator = stream.calculator;
        SpectrumRenderer::Spectrum spectrum{calculator.GetValues(), calculator.GetBandFrequencies()};
        // The differences belong to the target's curve, which may be neither of the two compared
        // streams.
        if (difference && difference->target == i)
            spectrum.differences = differences;
        if (calculator.HoldsPeaks())
            spectrum.peaks = calculator.GetPeaks();
        renderer.Draw(canvas, spectrum, stream.style);
    }
}

SmoothAnimationWindow::FrameUpdate SmoothMultiSpectrumUI::DrawFrame(OffscreenMemoryDrawContext& context) {
    // Both are called before either is tested, since a short circuit would leave the ratio's state
    // behind.
    const bool hasStreams = NeedsDrawing(), hasRatio = RatioNeedsDrawing();
    if (!hasStreams && !hasRatio)
        return {};
    context.SetClipRect({0, 9999, 0, 99999});
    context.Clear();
    const auto buffer = context.GetPixelBuffer();
    if (!buffer || !buffer->HasPixels())
        return {};
    const Rect clip = context.GetClipRect();
    const Point origin = context.GetOrigin();
    // The integer rectangle includes its last pixel and the other one ends after it, so a right
    // edge of 99 becomes 100.
    BufferCanvas canvas(
        {Platform::Graphics::Rect{static_cast<float>(clip.left), static_cast<float>(clip.top),
                                  static_cast<float>(clip.right) + 1, static_cast<float>(clip.bottom) + 1},
         Platform::Graphics::Point{static_cast<float>(origin.m_x), static_cast<float>(origin.m_y)}},
        buffer);
    DrawStreams(*canvas);
    // Painted last, so the ratio lies over the streams. Its values exist only if both streams have
    // equally many, so the denominator's frequencies fit them.
    if (hasRatio)
        ratio->renderer.Draw(
            *canvas, {ratio->values, streams[ratio->selection.denominator].calculator.GetBandFrequencies()},
            ratioStyle);
    // Reports the whole window in scaled pixels, because Clear has touched more than the curves.
    return {{{{}, GetRect().GetSize().Scaled(context.GetScaleFactor()), {}}}, Point()};
}

} // namespace UI
