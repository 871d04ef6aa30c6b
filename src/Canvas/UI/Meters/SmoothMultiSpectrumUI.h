// Shows the spectra of one or more streams of audio, and how they differ.
#pragma once

#include "Canvas/UI/Meters/SmoothMeterWindow.h"
#include "Canvas/UI/Meters/SpectrumRenderer.h"
#include "DSP/Meter/SmoothSpectrumCalculator.h"

#include <memory>
#include <optional>
#include <vector>

namespace UI {

// Each stream's curve has properties of its own, such as "Line Color 0". Streams are identified by their
// number. [main thread]
class SmoothMultiSpectrumUI final : public SmoothMeterWindow {
public:
    SmoothMultiSpectrumUI(Frame* windowFrame, Window* windowParent, String windowName, float sampleRate,
                          int channelCount, const std::vector<String>& streamNames);
    ~SmoothMultiSpectrumUI() override;

    std::size_t GetStreamCount() const { return streams.size(); }

    DSP::SmoothSpectrumCalculator& GetCalculator(std::size_t stream) { return streams[stream].calculator; }

    // The view sets the sizes of these scales, except of another owner's level scale. Scales of another owner
    // must outlive their use here.
    FreqScale& GetFreqScale() const { return *freqScale; }

    MagScale& GetMagScale() const { return *magScale; }

    void SetFreqScale(FreqScale& scale);
    void SetMagScale(MagScale& scale);

    // Whether to draw a line for the peaks that the stream's calculator holds.
    void SetDrawPeakHold(std::size_t stream, bool draw);

    // Colours the target's curve by the level of one stream over that of another.
    struct DifferenceSelection {
        std::size_t target;
        std::size_t denominator;
        std::size_t numerator;
    };

    void SetDifference(const std::optional<DifferenceSelection>& selection);

    // Draws a separate curve for the ratio of two streams, around 0 dB of a scale that the caller owns.
    struct RatioSelection {
        std::size_t denominator;
        std::size_t numerator;
        MagScale* magScale;
    };

    void SetRatio(const std::optional<RatioSelection>& selection);

private:
    struct Stream {
        String name;
        DSP::SmoothSpectrumCalculator calculator;
        StreamStyle style{};
        bool hadContent = true; // when it was last checked
        bool needsDrawing = false;
    };

    struct Ratio;
    struct ColorProperty;

    void AddStreamProperties(std::size_t stream);
    template <typename T>
    void AddStyleProperty(const String& propertyName, const char* type, T initial, T fallback, bool repaints,
                          std::function<void(T)> store);
    void Repaint();

    void OnRectChanged() override;
    void FollowFrameRate();
    void ApplySize();

    FrameUpdate DrawFrameWithData(OffscreenMemoryDrawContext& context, StreamDataMap data) override;
    void ConsumeData(StreamDataMap data) override;
    FrameUpdate DrawFrame(OffscreenMemoryDrawContext& context) override;
    void OnDataStreamReset() override;

    void Compare();
    bool HasContent(std::size_t stream);
    bool NeedsDrawing();
    bool RatioNeedsDrawing();
    void DrawStreams(Platform::Graphics::Canvas& canvas);

    const float sampleRate;
    std::vector<Stream> streams;
    const std::unique_ptr<FreqScale> ownFreqScale;
    const std::unique_ptr<MagScale> ownMagScale;
    FreqScale* freqScale;
    MagScale* magScale;
    SpectrumRenderer renderer;

    std::optional<DifferenceSelection> difference;
    std::vector<float> differences; // in dB, one per bin
    std::unique_ptr<Ratio> ratio;
    StreamStyle ratioStyle;
    bool forceRedraw = false;
    std::unique_ptr<Tracker> frameRateTracker;
};

} // namespace UI
