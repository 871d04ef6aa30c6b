/*
 * Converts between levels and rows, in decibels or as magnitudes. Decibels and Plain interpolate
 * linearly between the ends of the range; the floor modes use a logarithm whose coefficients
 * OnRangeChanged prepares from range, size and mode. The decibel functions hand the floor modes to
 * the magnitude functions, which hand back only Decibels, so the calls can't go round in circles.
 */
#include "Canvas/UI/Meters/MagScale.h"

#include "VyxBase/Util/Decibels.h"

#include <algorithm>
#include <cmath>

namespace UI {

namespace {

// By mode; those of the linear ones are never used.
constexpr double Floors[] = {0, 1.58113883008419e-5, 5.0e-7, 0, 0.005};

} // namespace

MagScale::MagScale(String scaleName) : RangeScale(std::move(scaleName), "dB", {-400, 100}, -120) {
    // The mode is still -1 here, so this isn't taken for an unchanged mode.
    SetMode(Decibels);
}

void MagScale::SetSize(int pixels) {
    size = pixels;
    OnRangeChanged();
}

// An empty range or a size of 0 keeps the former coefficients.
void MagScale::OnRangeChanged() {
    const auto range = GetRange();
    if (range.maximum < range.minimum || size <= 0)
        return;
    // In the floor modes a range this low reaches down to a magnitude of 0, where the floor keeps
    // the logarithm finite.
    const bool reachesSilence = mode != Decibels && range.minimum <= -150;
    linearMax = static_cast<float>(Util::FromDecibels(range.maximum));
    linearMin = reachesSilence ? 0 : static_cast<float>(Util::FromDecibels(range.minimum));
    const double bottom = size - 1 + HalfCell;
    // These coefficients put linearMin on the bottom edge and linearMax on the top one. The slope
    // is negative because louder levels have smaller positions.
    pixelsPerNeper = -(bottom + HalfCell) / SafeLog((linearMax + floor) / (linearMin + floor));
    positionOffset = bottom - pixelsPerNeper * SafeLog(linearMin + floor);
    nepersPerPixel = 1 / pixelsPerNeper;
}

void MagScale::SetMode(int newMode) {
    if (newMode > Floor46 || newMode == mode)
        return;
    mode = newMode;
    const auto range = GetRange();
    if (mode >= 0 && mode != Plain)
        floor = Floors[mode];
    // After a floor mode the minimum of -400 dB becomes -120. The maximum is lifted to at least
    // -50, since one of -130, say, would lie below the new minimum.
    if (mode == Decibels) {
        if (range.minimum < -200)
            SetRange({-120, std::max(range.maximum, -50.0F)});
    } else if (mode == Plain) {
        SetRange({-1, range.maximum});
    } else if (mode > 0) {
        SetRange({-400, range.maximum});
    }
    // Needed even if the range stays as it was, because the coefficients also depend on the mode.
    // It comes before the signals so that listeners convert with the new ones.
    OnRangeChanged();
    changed();
    modeChanged();
}

double MagScale::PositionToValue(double position, bool clamp) const {
    return PositionToDecibels(position, clamp);
}

double MagScale::ValueToPosition(double value, bool clamp) const { return DecibelsToPosition(value, clamp); }

double MagScale::PositionToDecibels(double position, bool clamp) const {
    if (mode < 0)
        return 0;
    if (!IsLinear())
        return Util::ToDecibels(PositionToMagnitude(position, clamp));
    const auto range = GetRange();
    const double bottom = size - 1 + HalfCell, length = bottom + HalfCell;
    // With 100 rows and -120 to 0 dB, position 49.5 is halfway and gives -60 dB.
    const double share = length == 0 ? 0 : (bottom - position) / length;
    const double decibels = range.minimum + (double(range.maximum) - range.minimum) * share;
    return clamp && mode == Decibels ? value_range<double>{range.minimum, range.maximum}.Clamp(decibels)
                                     : decibels;
}

double MagScale::DecibelsToPosition(double decibels, bool clamp) const {
    if (mode < 0)
        return 0;
    if (!IsLinear())
        return MagnitudeToPosition(Util::FromDecibels(decibels), clamp);
    const auto range = GetRange();
    const double bottom = size - 1 + HalfCell;
    double position = bottom;
    if (range.minimum != range.maximum)
        position -=
            (bottom + HalfCell) * (decibels - range.minimum) / (double(range.maximum) - range.minimum);
    // The ends of the range lie on the outer edges, so clamping moves them in to the centres of
    // the first and last rows.
    return clamp && mode == Decibels ? value_range<double>{0, double(size - 1)}.Clamp(position) : position;
}

double MagScale::PositionToMagnitude(double position, bool clamp) const {
    if (mode < 0 || mode == Plain)
        return 0;
    if (mode == Decibels)
        return Util::FromDecibels(PositionToDecibels(position, clamp));
    // Below the bottom edge of an axis that ends at 0, the exponential is smaller than the floor,
    // so the result is negative unless clamped.
    const double magnitude = std::exp((position - positionOffset) * nepersPerPixel) - floor;
    return clamp ? value_range<double>{linearMin, linearMax}.Clamp(magnitude) : magnitude;
}

double MagScale::MagnitudeToPosition(double magnitude, bool clamp) const {
    if (mode < 0 || mode == Plain)
        return 0;
    if (mode == Decibels)
        return DecibelsToPosition(Util::ToDecibels(magnitude), clamp);
    const double position = pixelsPerNeper * SafeLog(magnitude + floor) + positionOffset;
    return clamp ? value_range<double>{0, double(size - 1)}.Clamp(position) : position;
}

} // namespace UI
