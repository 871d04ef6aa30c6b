// The frequency axis that spectrum and meter views share.
#pragma once

#include "Controller/FloatParamMemory.h"
#include "VyxBase/Util/Object.h"

#include <cstdint>
#include <memory>

namespace UI {

// Positions are fractions of a pixel within one segment: column i covers i - 0.5 to i + 0.5. [main thread]
class FreqScale final : public Object {
public:
    // How frequencies spread; any other number maps everything to 0.
    enum Mode : int { Linear, Mel, Bark, LogPlus100, LogPlus20, Log };

    // On a flipped scale pixels run from the end of a segment to its start. The range is empty until it is
    // set.
    explicit FreqScale(String name, bool isFlipped = false);

    // The mapping has changed. Updated follows at once; ModeChanged follows a change of the mode.
    Connectable<>& GetChangedSignal() { return changed; }

    Connectable<>& GetUpdatedSignal() { return updated; }

    Connectable<>& GetModeChangedSignal() { return modeChanged; }

    // In Hz. Ranges narrower than 1 Hz are ignored, and equal ones unless forced.
    value_range<float> GetRange() const { return {minController->GetValue(), maxController->GetValue()}; }

    void SetRange(value_range<float> range, bool force = false);

    // They hold the range, and have limits of their own.
    Controller::FloatParam& GetMinController() const { return *minController; }

    Controller::FloatParam& GetMaxController() const { return *maxController; }

    int GetMode() const { return mode; }

    void SetMode(int newMode);

    // Equal segments side by side, one pixel apart, and all pixels they have. These emit nothing.
    void SetSegmentCount(int count) { segmentCount = count; }

    int GetSegmentCount() const { return segmentCount; }

    void SetSize(int pixels) { size = pixels; }

    int GetSize() const { return size; }

    bool IsFlipped() const { return flipped; }

    // The columns of a segment, from 0.
    value_range<int> GetIndexRange() const;

    double PositionToFrequency(double position, bool clamp = false) const;
    double FrequencyToPosition(double frequency) const;
    // Invalid for a frequency beside the scale, unless clamped.
    checked_value<int> FrequencyToPixel(double frequency, unsigned segment = 0, bool clamp = false) const;

private:
    using Parameter = std::unique_ptr<Controller::FloatParamMemory>;

    // A place on the axis before it is stretched to pixels, and back.
    double Warp(double frequency) const;
    double Unwarp(double warped) const;
    int GetSegmentLength() const;

    Signal<> changed;
    Signal<> updated;
    Signal<> modeChanged;
    const bool flipped;
    int mode = Mel;
    int segmentCount = 0;
    int size = 1;
    const Parameter maxController;
    const Parameter minController;
    Connection maxConnection;
    Connection minConnection;
};

} // namespace UI
