// The frequency axis that spectrum and meter views share.
#pragma once

#include "Canvas/UI/Meters/RangeScale.h"

namespace UI {

// Frequencies are in Hz, positions in pixels within one segment: column i covers i - 0.5 to i + 0.5. [main
// thread]
class FreqScale final : public RangeScale {
public:
    // How the axis spreads frequencies; any other number maps everything to 0.
    enum Mode : int { Linear, Mel, Bark, LogPlus100, LogPlus20, Log };

    // On a flipped scale pixels run from the end of a segment to its start. The range is empty until it is
    // set.
    explicit FreqScale(String name, bool isFlipped = false);

    // Emitted before any other listener of Changed is called.
    Connectable<>& GetUpdatedSignal() { return updated; }

    int GetMode() const { return mode; }

    void SetMode(int newMode);

    // The axis has equal segments side by side, one pixel apart; its size in pixels is that of all together.
    // These setters emit nothing.
    void SetSegmentCount(int count) { segmentCount = count; }

    int GetSegmentCount() const { return segmentCount; }

    void SetSize(int pixels) { size = pixels; }

    int GetSize() const { return size; }

    bool IsFlipped() const { return flipped; }

    // The columns of a segment, from 0.
    value_range<int> GetIndexRange() const;

    double PositionToFrequency(double position, bool clamp = false) const;
    double FrequencyToPosition(double frequency) const;
    // Invalid for a frequency outside the scale, unless clamped.
    checked_value<int> FrequencyToPixel(double frequency, unsigned segment = 0, bool clamp = false) const;

private:
    // Converts a frequency to a place on the axis before that is stretched to pixels, and back.
    double Warp(double frequency) const;
    double Unwarp(double warped) const;
    int GetSegmentLength() const;

    Signal<> updated;
    const bool flipped;
    int mode = Mel;
    int segmentCount = 0;
    int size = 1;
};

} // namespace UI
