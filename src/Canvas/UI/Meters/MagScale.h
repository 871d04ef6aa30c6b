// The level axis of spectrum and curve views: the loudest on top.
#pragma once

#include "Canvas/UI/Meters/RangeScale.h"

namespace UI {

// Positions are in pixels from the top, with fractions: row i covers i - 0.5 to i + 0.5. [main thread]
class MagScale : public RangeScale {
public:
    // The floor modes show the logarithm of the magnitude plus a floor of -96, -126 or -46 dB, below which
    // the axis becomes linear. Plain is for values that aren't levels. Negative modes map everything to 0.
    enum Mode : int { Decibels, Floor96, Floor126, Plain, Floor46 };

    // The range is -120 to 0 dB at first.
    explicit MagScale(String name);

    int GetMode() const { return mode; }

    // Some modes also change the range.
    void SetMode(int newMode);

    int GetSize() const { return size; }

    void SetSize(int pixels);

    // In mode Plain the decibels are the values themselves, and nothing is clamped.
    virtual double PositionToValue(double position, bool clamp = false) const;
    virtual double ValueToPosition(double value, bool clamp = false) const;
    virtual double PositionToDecibels(double position, bool clamp = false) const;
    virtual double DecibelsToPosition(double decibels, bool clamp = false) const;
    virtual double PositionToMagnitude(double position, bool clamp = false) const;
    virtual double MagnitudeToPosition(double magnitude, bool clamp = false) const;

private:
    bool IsLinear() const { return mode == Decibels || mode == Plain; }

    void OnRangeChanged() override;

    int size = 1;
    int mode = -1;
    // Magnitudes at the edges, and the coefficients of the logarithmic modes.
    float linearMin = 1;
    float linearMax = 0;
    double floor = 0;
    double pixelsPerNeper = 0;
    double nepersPerPixel = 0;
    double positionOffset = 0;
};

} // namespace UI
