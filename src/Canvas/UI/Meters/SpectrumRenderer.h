// Draws one spectrum as a smooth curve.
#pragma once

#include "Canvas/UI/Geometry.h"
#include "Canvas/UI/Meters/FreqScale.h"
#include "Canvas/UI/Meters/MagScale.h"
#include "Canvas/UI/Meters/StreamStyle.h"
#include "Platform/Graphics/Canvas.h"

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

namespace UI {

// Several curves may take turns with one renderer, but only one of them with differences. [main thread]
class SpectrumRenderer : noncopyable {
public:
    explicit SpectrumRenderer(float audioRate);

    void SetSize(Size newSize);
    // Scales must outlive their use here. At first the renderer uses its own, from 20 Hz to 20 kHz and from
    // -90 to 0 dB. If either is null, nothing is drawn.
    void SetFreqScale(FreqScale* scale);

    void SetMagScale(MagScale* scale) { magScale = scale; }

    // Linear magnitudes at equal steps from 0 Hz up to half the sample rate, or at the given frequencies.
    // Differences and peaks may be missing.
    struct Spectrum {
        std::span<const float> magnitudes;
        std::span<const float> frequencies{};
        std::span<const float> differences{}; // colour the curve
        std::span<const float> peaks{};
    };

    // Draws in points of the view.
    void Draw(Platform::Graphics::Canvas& canvas, const Spectrum& spectrum, const StreamStyle& style);

    static std::unique_ptr<FreqScale> MakeFreqScale();
    static std::unique_ptr<MagScale> MakeMagScale(const String& name);

private:
    using Points = std::vector<Platform::Graphics::Point>;

    struct Difference {
        float position; // part of the width
        float value;
    };

    // A run of bins that make one point.
    struct Bins {
        std::size_t first;
        std::size_t end;
    };

    // A spectrum without the differences and peaks that aren't shown.
    struct Curve : Spectrum {
        const StreamStyle& style;
    };

    double GetFrequency(const Spectrum& spectrum, std::size_t bin) const;
    void UpdateBinMap(const Spectrum& spectrum);
    double GetRow(float magnitude) const;

    // False when no bin can be seen.
    bool CollectPoints(const Curve& curve);
    void AddStart(const Curve& curve, std::size_t firstBin);
    void AddPoint(const Curve& curve, int column, Bins bins);
    void ColourDifferences(const StreamStyle& style);
    void SmoothDifferences(float radius);

    void AddSmoothPath(Platform::Graphics::Path& path, const Points& through) const;
    void MakePath(Platform::Graphics::Path& path, Points& through, bool mirrored);
    void DrawFills(Platform::Graphics::Canvas& canvas, const StreamStyle& style);

    const float sampleRate;
    const std::unique_ptr<MagScale> ownMagScale;
    const std::unique_ptr<FreqScale> ownFreqScale;
    MagScale* magScale;
    FreqScale* freqScale = nullptr;
    std::unique_ptr<Tracker> freqScaleTracker;

    Size size{100, 100};
    bool mappingDirty = true;
    int mappedScaleSize = 0;              // the scale doesn't report a new size
    std::vector<float> mappedFrequencies; // as they were given
    std::vector<int> binToColumn;
    std::vector<int> columnBinCount;

    // Of the curve being drawn; kept only to reuse their memory, except for the history.
    Points points;
    Points peakPoints;
    float top = 0;       // of a spectrum
    float deviation = 0; // from the line of 0 dB
    Platform::Graphics::Path curvePath;
    Platform::Graphics::Path otherPath;
    std::vector<Difference> differencePoints;
    std::vector<float> smoothedDifferences;
    Platform::Graphics::LinearGradient differenceColors;
    std::vector<float> differenceHistory;
};

} // namespace UI
