// Shows the spectra of one or more streams of audio, and how they differ.
#pragma once

#include "Canvas/UI/Meters/SmoothMeterWindow.h"
#include "Canvas/UI/Meters/SpectrumRenderer.h"
#include "DSP/Meter/SmoothSpectrumCalculator.h"

#include <memory>
#include <optional>
#include <vector>

namespace UI {

// Each stream's curve has properties of its own, such as "Line Color 0". Streams are named by their number.
// [main thread]
class SmoothMultiSpectrumUI final : public SmoothMeterWindow {
public:
    SmoothMultiSpectrumUI(Frame* windowFrame, Window* windowParent, String windowName, float sampleRate,
                          int channelCount, const std::vector<String>& streamNames);
    ~SmoothMultiSpectrumUI() override;

    std::size_t GetStreamCount() const { return streams.size(); }

    DSP::SmoothSpectrumCalculator& GetCalculator(std::size_t stream) { return streams[stream].calculator; }

    // The view tells its scales its size. Those of another owner have to outlive their use here.
    FreqScale& GetFreqScale() const { return *freqScale; }

    MagScale& GetMagScale() const { return *magScale; }

    void SetFreqScale(FreqScale& scale);
    void SetMagScale(MagScale& scale);

    // The line of the peaks that the stream's calculator holds.
    void SetDrawPeakHold(std::size_t stream, bool draw);

    // Colours the target's curve by the level of one stream over that of another.
    struct DifferenceSelection {
        std::size_t target;
        std::size_t denominator;
        std::size_t numerator;
    };

    void SetDifference(const std::optional<DifferenceSelection>& selection);

    // A curve of its own for the ratio of two streams, around 0 dB of a scale that the caller keeps.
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
        bool hadContent = true; // the last time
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
    std::vector<float> differences; // dB a bin
    std::unique_ptr<Ratio> ratio;
    StreamStyle ratioStyle;
    bool forceRedraw = false;
    std::unique_ptr<Tracker> frameRateTracker;
};

} // namespace UI
