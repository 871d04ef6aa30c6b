/*
 * Turns the magnitudes of a spectrum into points of the view and paints them as a curve, with
 * fills, a gradient, colours for differences and a line for peaks. Draw maps bins to columns,
 * collects the points, joins them into a path, then paints the fills and, on top of them, the
 * lines. The map is kept between calls and rebuilt when sizes, the frequency scale or the bins'
 * frequencies change. The history of differences also lives on from one picture to the next.
 */
#include "Canvas/UI/Meters/SpectrumRenderer.h"

#include "VyxBase/Util/Decibels.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace UI {

namespace {

namespace Graphics = Platform::Graphics;

constexpr float LineWidth = 1.5F, ThinLineWidth = 1.05F;

// Points closer than this are joined by straight lines.
constexpr float ShortestCurve = 6;

// How far left of the view a curve begins.
constexpr int FirstColumn = -20;

// Alpha is the top byte: 0x00FFFFFF is invisible, 0x01000000 isn't.
bool IsVisible(std::uint32_t color) { return color >= 0x1000000; }

int RoundPosition(double position) { return static_cast<int>(std::lround(std::clamp(position, -1e9, 1e9))); }

Graphics::Point Centre(double column, double row) {
    return {static_cast<float>(column + 0.5), static_cast<float>(row + 0.5)};
}

// Needs at least one value. First falls to the default case.
float Reduce(std::span<const float> values, StreamStyle::Aggregation aggregation) {
    switch (aggregation) {
    case StreamStyle::Aggregation::Largest: return *std::max_element(values.begin(), values.end());
    case StreamStyle::Aggregation::Smallest: return *std::min_element(values.begin(), values.end());
    case StreamStyle::Aggregation::Mean:
        return std::accumulate(values.begin(), values.end(), 0.0F) / static_cast<float>(values.size());
    default: return values[0];
    }
}

// With a range of 0 to 12 and an opaque colour, a difference of 6 has a share of 0.5 and an alpha
// of 127.5, rounded to 128; one of 24 is clamped to 255.
std::uint32_t GetDifferenceColor(float value, const StreamStyle& style) {
    const bool isPositive = value > 0;
    const std::uint32_t color = isPositive ? style.differenceColor : style.negativeDifferenceColor;
    const auto [first, second] = isPositive ? style.differenceRange : style.negativeDifferenceRange;
    const float share = first == second ? 0 : (value - first) / (second - first);
    // Negative ranges start at the strongest value, so the share is turned round: in -12 to 0, a
    // value of -9 has a share of 0.25 and gets 0.75 of the alpha.
    const float alpha = static_cast<float>(color >> 24) * (isPositive ? share : 1 - share);
    return static_cast<std::uint32_t>(std::lround(std::clamp(alpha, 0.0F, 255.0F))) << 24 |
           (color & 0xFFFFFF);
}

Graphics::Paint MakeStroke(std::uint32_t color, float width) {
    return {.color = color, .style = Graphics::Paint::Style::Stroke, .antiAlias = true, .strokeWidth = width};
}

} // namespace

std::unique_ptr<FreqScale> SpectrumRenderer::MakeFreqScale() {
    auto scale = std::make_unique<FreqScale>("Freq Scale");
    scale->SetSegmentCount(1);
    scale->GetMinController().SetRange({20, 20000});
    scale->GetMaxController().SetRange({20, 20000});
    scale->SetRange({20, 20000});
    scale->SetMode(FreqScale::LogPlus100);
    return scale;
}

std::unique_ptr<MagScale> SpectrumRenderer::MakeMagScale(const String& name) {
    auto scale = std::make_unique<MagScale>(name);
    scale->GetMinController().SetDefault(-90);
    scale->GetMaxController().SetDefault(0);
    scale->SetRange({-90, 0});
    return scale;
}

SpectrumRenderer::SpectrumRenderer(float audioRate)
    : sampleRate(audioRate),
      ownMagScale(MakeMagScale("Mag Scale")),
      ownFreqScale(MakeFreqScale()),
      magScale(ownMagScale.get()) {
    SetFreqScale(ownFreqScale.get());
}

void SpectrumRenderer::SetSize(Size newSize) {
    size = newSize;
    mappingDirty = true;
}

void SpectrumRenderer::SetFreqScale(FreqScale* scale) {
    freqScale = scale;
    mappingDirty = true;
    // The connections below belong to this tracker, which is replaced with the scale. They only
    // mark the map, so several changes before the next Draw cost one rebuild.
    freqScaleTracker = std::make_unique<Tracker>();
    if (!scale)
        return;
    for (auto* signal : {&scale->GetUpdatedSignal(), &scale->GetModeChangedSignal()})
        signal->Connect(*freqScaleTracker, [this] { mappingDirty = true; });
}

// Without given frequencies, bin 512 of 1024 at 48000 Hz lies at 12000 Hz.
double SpectrumRenderer::GetFrequency(const Spectrum& spectrum, std::size_t bin) const {
    return spectrum.frequencies.empty()
               ? sampleRate * 0.5F * static_cast<float>(bin) / static_cast<float>(spectrum.magnitudes.size())
               : spectrum.frequencies[bin];
}

void SpectrumRenderer::UpdateBinMap(const Spectrum& spectrum) {
    const std::size_t binCount = spectrum.magnitudes.size();
    if (size.IsEmpty() ||
        (!mappingDirty && binCount == binToColumn.size() && mappedScaleSize == freqScale->GetSize() &&
         std::ranges::equal(spectrum.frequencies, mappedFrequencies)))
        return;
    mappingDirty = false;
    mappedScaleSize = freqScale->GetSize();
    mappedFrequencies.assign(spectrum.frequencies.begin(), spectrum.frequencies.end());
    // Bins that keep -1 lie below the range.
    binToColumn.assign(binCount, -1);
    // Bins at or above the top of the range share column size.m_xWidth, just outside the view, so
    // a width of 100 needs 101 counters.
    columnBinCount.assign(static_cast<std::size_t>(size.m_xWidth) + 1, 0);
    const auto range = freqScale->GetRange();
    for (std::size_t i = 0; i < binCount; ++i) {
        const double frequency = GetFrequency(spectrum, i);
        if (frequency < range.minimum)
            continue;
        int& column = binToColumn[i];
        column =
            frequency < range.maximum ? freqScale->FrequencyToPixel(frequency, 0, true).Get() : size.m_xWidth;
        column = std::clamp(column, 0, size.m_xWidth);
        ++columnBinCount[static_cast<std::size_t>(column)];
    }
}

double SpectrumRenderer::GetRow(float magnitude) const {
    return magScale->DecibelsToPosition(Util::ToDecibels(magnitude));
}

void SpectrumRenderer::Draw(Graphics::Canvas& canvas, const Spectrum& spectrum, const StreamStyle& style) {
    const auto& [magnitudes, frequencies, differences, peaks] = spectrum;
    if (!magScale || !freqScale || magnitudes.empty() ||
        (!frequencies.empty() && frequencies.size() != magnitudes.size()))
        return;
    UpdateBinMap(spectrum);
    const bool isDeviation = style.curveKind == StreamStyle::Curve::Deviation;
    // For an empty view the map may never have been made, and CollectPoints would index past its
    // end.
    if (binToColumn.size() != magnitudes.size() || (isDeviation && style.drawMirrored))
        return;
    const bool hasDifferences =
        differences.size() >= magnitudes.size() &&
        (IsVisible(style.differenceColor) || IsVisible(style.negativeDifferenceColor));
    const bool hasPeaks = style.drawPeakHold && peaks.size() >= magnitudes.size();
    const Curve curve{{magnitudes, frequencies, hasDifferences ? differences : std::span<const float>(),
                       hasPeaks ? peaks : std::span<const float>()},
                      style};
    if (!CollectPoints(curve))
        return;

    // DrawFills takes an empty list to mean no differences; an earlier curve's colours would
    // otherwise be painted here.
    differenceColors.colors.clear();
    if (hasDifferences)
        ColourDifferences(style);
    curvePath.Clear();
    if (points.size() >= 2)
        MakePath(curvePath, points, style.drawMirrored);
    DrawFills(canvas, style);
    if (IsVisible(style.lineColor) && style.lineColor != style.fillColor)
        canvas.DrawPath(curvePath, MakeStroke(style.lineColor, LineWidth));
    if (peakPoints.size() >= 2) {
        otherPath.Clear();
        MakePath(otherPath, peakPoints, style.drawMirrored);
        canvas.DrawPath(otherPath, MakeStroke(style.peakHoldColor, ThinLineWidth));
    }
    if (IsVisible(style.midLineColor)) {
        const float middle = static_cast<float>(size.m_yHeight) * 0.5F;
        canvas.DrawLine({-1, middle}, {static_cast<float>(size.m_xWidth) + 1, middle},
                        MakeStroke(style.midLineColor, ThinLineWidth));
    }
}

// Each low bin with a column to itself makes a point; from the first shared column on, bins are
// merged per column. With columns -1, 0, 4, 8, 9, 9, 10, 10, the first bin is skipped, the next
// three make points at 0, 4 and 8, and the two pairs make one each at 9 and 10. Columns must not
// fall from bin to bin.
bool SpectrumRenderer::CollectPoints(const Curve& curve) {
    points.clear();
    peakPoints.clear();
    differencePoints.clear();
    top = static_cast<float>(size.m_yHeight);
    deviation = 0;

    const std::size_t count = curve.magnitudes.size();
    std::size_t bin = 0;
    while (bin < count && binToColumn[bin] < 0)
        ++bin;
    if (bin == count)
        return false;
    const auto isAlone = [&](std::size_t i) {
        return columnBinCount[static_cast<std::size_t>(binToColumn[i])] == 1;
    };
    if (isAlone(bin))
        AddStart(curve, bin);
    for (; bin < count && isAlone(bin); ++bin)
        AddPoint(curve, binToColumn[bin], {bin, bin + 1});

    // From here on, column by column up to the first one without bins.
    for (int column = bin < count ? binToColumn[bin] : 0; bin < count && binToColumn[bin] == column;
         ++column) {
        const std::size_t first = bin;
        while (bin < count && binToColumn[bin] == column)
            ++bin;
        AddPoint(curve, column, {first, bin});
    }

    // Repeats the last height beyond the right edge to keep the side of the fill out of sight: at
    // a width of 100 the last column is centred on 100.5 and this point is at 101.5.
    const float end = static_cast<float>(size.m_xWidth) + 1.5F;
    points.push_back({end, points.back().y});
    if (!peakPoints.empty())
        peakPoints.push_back({end, peakPoints.back().y});
    return true;
}

// Starts at the last bin below the scale, so that the curve comes in from outside; level if there is none.
void SpectrumRenderer::AddStart(const Curve& curve, std::size_t firstBin) {
    const std::size_t bin = firstBin > 0 ? firstBin - 1 : 0;
    int column = FirstColumn;
    if (firstBin > 0) {
        const int position =
            RoundPosition(freqScale->FrequencyToPosition(std::max(GetFrequency(curve, bin), 1e-6)));
        column = freqScale->IsFlipped() ? freqScale->GetIndexRange().maximum - position : position;
    }
    const double row = GetRow(curve.magnitudes[bin]);
    if (column >= FirstColumn) {
        points.push_back(Centre(column, row));
    } else {
        // A start too far to the left is replaced by the point where the straight line to the
        // first visible bin crosses FirstColumn. From column -60 to column 20 the distance is 80
        // and FirstColumn is 40 along, so the row is halfway between the two. The distance can't
        // be 0, as it spans more than 20 columns.
        const double nextRow = GetRow(curve.magnitudes[firstBin]),
                     distance = double(binToColumn[firstBin]) - column;
        points.push_back(
            Centre(FirstColumn, row + (nextRow - row) * (FirstColumn - double(column)) / distance));
    }
    if (!curve.differences.empty())
        differencePoints.push_back(
            {points.back().x / static_cast<float>(size.m_xWidth), curve.differences[firstBin]});
    if (!curve.peaks.empty())
        peakPoints.push_back(
            Centre(0, magScale->DecibelsToPosition(Util::ToDecibels(curve.peaks[bin]), true)));
}

// The largest magnitude stands for the whole run, so a narrow peak survives when many bins share a
// column. The run must not be empty.
void SpectrumRenderer::AddPoint(const Curve& curve, int column, Bins bins) {
    const auto [first, end] = bins;
    const auto getLargest = [&](std::span<const float> values) {
        return *std::max_element(values.begin() + static_cast<std::ptrdiff_t>(first),
                                 values.begin() + static_cast<std::ptrdiff_t>(end));
    };
    const double row = GetRow(getLargest(curve.magnitudes));
    points.push_back(Centre(column, row));
    if (curve.style.curveKind == StreamStyle::Curve::Deviation)
        deviation = std::max(deviation, static_cast<float>(std::abs(row - magScale->DecibelsToPosition(0))));
    else
        top = std::min(top, static_cast<float>(row));
    if (!curve.peaks.empty())
        peakPoints.push_back(Centre(column, GetRow(getLargest(curve.peaks))));
    if (!curve.differences.empty())
        differencePoints.push_back(
            {points.back().x / static_cast<float>(size.m_xWidth),
             Reduce(curve.differences.subspan(first, end - first), curve.style.differenceAggregation)});
}

// Holds and smooths the differences, then turns them into gradient stops. The history is matched
// by index, so a second curve with differences would mix its values into it.
void SpectrumRenderer::ColourDifferences(const StreamStyle& style) {
    // Differences rise at once and fall slowly.
    if (differenceHistory.size() == differencePoints.size()) {
        for (std::size_t i = 0; i < differencePoints.size(); ++i) {
            float &value = differencePoints[i].value, &held = differenceHistory[i];
            const float fallen = held - style.differenceDecayPerFrame;
            // With 6 held and a decay of 0.24837, a new 2 shows as 5.75163 and a new 9 as 9. The
            // floor of 0 turns a -3 into 0 once the held value has run down.
            held = value <= fallen ? std::max(fallen, 0.0F) : value;
            value = held;
        }
    } else {
        // Another number of points means other columns, so the old values no longer belong. This
        // picture shows its differences as they came, negative ones included.
        differenceHistory.assign(differencePoints.size(), 0);
    }
    SmoothDifferences(style.differenceSmoothingRadius / static_cast<float>(size.m_xWidth));

    differenceColors.positions.clear();
    bool isVisible = false;
    for (std::size_t i = 0; i < differencePoints.size(); ++i) {
        differenceColors.colors.push_back(GetDifferenceColor(smoothedDifferences[i], style));
        differenceColors.positions.push_back(differencePoints[i].position);
        isVisible |= IsVisible(differenceColors.colors.back());
    }
    if (!isVisible)
        differenceColors.colors.clear();
}

// Averages the points within the radius on either side. Positions grow, so both ends of the window
// only move forward. With a radius of 0.05, positions 0.10, 0.14 and 0.20 and values 3, 6 and 9,
// the results are 4.5, 4.5 and 9.
void SpectrumRenderer::SmoothDifferences(float radius) {
    smoothedDifferences.clear();
    std::size_t first = 0, end = 0;
    for (std::size_t i = 0; i < differencePoints.size(); ++i) {
        const float position = differencePoints[i].position;
        while (first < i && differencePoints[first].position < position - radius)
            ++first;
        // The window always holds the point itself, so the division below is never by 0.
        end = std::max(end, i + 1);
        while (end < differencePoints.size() && differencePoints[end].position <= position + radius)
            ++end;
        float sum = 0;
        for (std::size_t k = first; k < end; ++k)
            sum += differencePoints[k].value;
        smoothedDifferences.push_back(sum / static_cast<float>(end - first));
    }
}

// Catmull-Rom curves where points are far apart.
void SpectrumRenderer::AddSmoothPath(Graphics::Path& path, const Points& through) const {
    path.MoveTo(through[0]);
    for (std::size_t i = 1; i < through.size(); ++i) {
        const Graphics::Point from = through[i - 1], to = through[i];
        if (to.x - from.x < ShortestCurve) {
            path.LineTo(to);
            continue;
        }
        // The first point has no neighbour before it, so one is made up that gives a level
        // tangent: from x = 0 to x = 30 it lies at -30 with the height of the next point, which
        // puts the handle at x = 10 and at the first point's own height.
        const Graphics::Point before = i > 1 ? through[i - 2] : Graphics::Point{2 * from.x - to.x, to.y};
        const Graphics::Point after =
            i + 1 < through.size() ? through[i + 1] : Graphics::Point{2 * to.x - from.x, from.y};
        path.CubicTo({from.x + (to.x - before.x) / 6, from.y + (to.y - before.y) / 6},
                     {to.x - (after.x - from.x) / 6, to.y - (after.y - from.y) / 6}, to);
    }
}

// A mirrored curve is squeezed into the upper half and its reflection appended: at a height of
// 100, a row of 20 becomes 10 above and 90 below. The points are changed and left reversed, so
// callers must not use them as the curve afterwards.
void SpectrumRenderer::MakePath(Graphics::Path& path, Points& through, bool mirrored) {
    if (!mirrored) {
        AddSmoothPath(path, through);
        return;
    }
    const auto height = static_cast<float>(size.m_yHeight);
    for (Graphics::Point& point : through)
        point.y = std::min(point.y * 0.5F, height * 0.5F);
    AddSmoothPath(path, through);
    std::reverse(through.begin(), through.end());
    for (Graphics::Point& point : through)
        point.y = height - point.y;
    Graphics::Path lower;
    AddSmoothPath(lower, through);
    path.Append(lower);
    path.LineTo({-1, 0});
    path.LineTo({-1, height});
}

void SpectrumRenderer::DrawFills(Graphics::Canvas& canvas, const StreamStyle& style) {
    const bool hasFill = IsVisible(style.fillColor), hasDifferences = !differenceColors.colors.empty();
    const bool hasGradient = !style.gradientPositions.empty() &&
                             std::any_of(style.gradientColors.begin(), style.gradientColors.end(), IsVisible);
    if (curvePath.IsEmpty() || (!hasFill && !hasGradient && !hasDifferences))
        return;

    const bool isDeviation = style.curveKind == StreamStyle::Curve::Deviation;
    const auto zero = static_cast<float>(magScale->DecibelsToPosition(0));
    const auto width = static_cast<float>(size.m_xWidth), height = static_cast<float>(size.m_yHeight);
    // Ends below the view, so that the lower edge of the fill can't be seen.
    const float bottom = isDeviation ? zero : height + 5;
    otherPath.Clear();
    otherPath.Append(curvePath);
    if (!style.drawMirrored) {
        otherPath.LineTo({width + 1.5F, bottom});
        otherPath.LineTo({0, bottom});
        otherPath.Close();
    }

    if (hasFill)
        canvas.DrawPath(otherPath, {.color = style.fillColor, .antiAlias = true});
    if (hasGradient) {
        // The gradient begins at the curve's highest point, not at the top of the view. Mirrored
        // rows are halved as in MakePath: with a top of 20 and a height of 100 it runs from 10 to
        // 90. A deviation of 12 around row 50 gives 38 to 62.
        float start = top, end = height;
        if (isDeviation) {
            start = zero - deviation;
            end = zero + deviation;
        } else if (style.drawMirrored) {
            start = top * 0.5F;
            end = height - start;
        }
        canvas.DrawPath(otherPath,
                        {.antiAlias = true,
                         .gradient = Graphics::LinearGradient{
                             {0, start}, {0, end}, style.gradientColors, style.gradientPositions}});
    }
    if (hasDifferences) {
        // Runs only sideways across the width, which is why positions of differences are parts of
        // the width.
        differenceColors.start = {0, bottom};
        differenceColors.end = {width, bottom};
        canvas.DrawPath(otherPath, {.gradient = differenceColors});
    }
}

} // namespace UI
