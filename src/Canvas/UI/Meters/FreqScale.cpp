/*
 * Converts between frequencies and pixel columns in two steps: Warp bends a frequency according to
 * the mode, then the result is stretched linearly over the width of a segment. PositionToFrequency
 * runs these steps backwards, while FrequencyToPixel goes on to round the position and to place it
 * in one of the segments. No conversion is cached, so a new size, range or mode counts from the
 * next call.
 */
#include "Canvas/UI/Meters/FreqScale.h"

#include <algorithm>
#include <cmath>

namespace UI {

FreqScale::FreqScale(String scaleName, bool isFlipped)
    : RangeScale(std::move(scaleName), "Hz", {0, 20000}, 1), flipped(isFlipped) {
    GetMinController().SetDefault(20);
    GetMaxController().SetDefault(20000);
    // Connected here, before other code can reach the signal, which is what puts updated ahead of
    // other listeners.
    changed.Connect(updated);
}

void FreqScale::SetMode(int newMode) {
    if (newMode == mode)
        return;
    mode = newMode;
    changed();
    modeChanged();
}

// A size of 101 with 2 segments gives (101 + 1 - 2) / 2 = 50 columns each, with one pixel between
// them. The count must not be 0 here.
int FreqScale::GetSegmentLength() const { return (size + 1 - segmentCount) / segmentCount; }

value_range<int> FreqScale::GetIndexRange() const {
    return segmentCount == 0 ? value_range<int>{1, 0} : value_range<int>{0, GetSegmentLength() - 1};
}

// Has to stay the inverse of Unwarp in each mode. Mel takes 1000 Hz to about 1000; Bark is 6 times
// the inverse hyperbolic sine of v.
double FreqScale::Warp(double frequency) const {
    const double v = frequency / 600;
    switch (mode) {
    case Linear: return frequency;
    case Mel: return 1127.01048 * SafeLog(1 + frequency / 700);
    case Bark: return 6 * SafeLog(v + std::sqrt(v * v + 1));
    case LogPlus100: return SafeLog(frequency + 100);
    case LogPlus20: return SafeLog(frequency + 20);
    case Log: return SafeLog(frequency);
    default: return 0;
    }
}

double FreqScale::Unwarp(double warped) const {
    switch (mode) {
    case Linear: return warped;
    case Mel: return 700 * (std::exp(warped / 1127.01048) - 1);
    case Bark: return 300 * (std::exp(warped / 6) - std::exp(-warped / 6));
    case LogPlus100: return std::exp(warped) - 100;
    case LogPlus20: return std::exp(warped) - 20;
    case Log: return std::exp(warped);
    default: return 0;
    }
}

double FreqScale::FrequencyToPosition(double frequency) const {
    if (mode < Linear || mode > Log)
        return 0;
    const auto range = GetRange();
    const double low = Warp(range.minimum), high = Warp(range.maximum);
    if (low == high)
        return -HalfCell;
    const auto [first, last] = GetIndexRange();
    // The ends of the range lie on the outer edges of the first and last columns, not on their
    // centres. Frequencies beyond the range get positions beyond those edges.
    return -HalfCell + (Warp(frequency) - low) / (high - low) * (last - first + 2 * HalfCell);
}

double FreqScale::PositionToFrequency(double position, bool clamp) const {
    const auto range = GetRange();
    const double low = Warp(range.minimum), high = Warp(range.maximum);
    const auto [first, last] = GetIndexRange();
    const double length = last - first + 2 * HalfCell;
    // A segment without columns has no length; the share of 0 then stands for the low end of the
    // range.
    const double share = length == 0 ? 0 : (position + HalfCell) / length;
    const double frequency = Unwarp(low + (high - low) * share);
    return clamp ? value_range<double>{range.minimum, range.maximum}.Clamp(frequency) : frequency;
}

checked_value<int> FreqScale::FrequencyToPixel(double frequency, unsigned segment, bool clamp) const {
    double position = FrequencyToPosition(frequency);
    const auto [first, last] = GetIndexRange();
    const bool isInside = position >= first - 0.5 && position <= last + 0.5;
    if (clamp)
        position = value_range<double>{double(first), double(last)}.Clamp(position);
    else if (!isInside)
        position = std::clamp(position, -1e9, 1e9);

    // The cast cuts towards 0, so the half is added away from 0: 2.6 becomes 3 and -0.6 becomes
    // -1.
    const int index = static_cast<int>(position + (position >= 0 ? 0.5 : -0.5));
    // With 2 segments of 50 columns, the second has pixels 51 to 100, and its index 0 is pixel 51,
    // or 100 when flipped.
    int start = 1, end = 0;
    if (segment < static_cast<unsigned>(segmentCount)) {
        const int length = GetSegmentLength();
        start = (length + 1) * static_cast<int>(segment);
        end = start + length - 1;
    }
    const int pixel = flipped ? end - index : start + index;
    return clamp || isInside ? checked_value<int>(pixel) : checked_value<int>();
}

} // namespace UI
