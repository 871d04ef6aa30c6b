// What both axes of spectrum views have in common: a range that parameters hold.
#pragma once

#include "Controller/FloatParamMemory.h"
#include "VyxBase/Util/Object.h"

namespace UI {

// [main thread]
class RangeScale : public Object {
public:
    // Range, mode or mapping have changed; ModeChanged follows a change of the mode.
    Connectable<>& GetChangedSignal() { return changed; }

    Connectable<>& GetModeChangedSignal() { return modeChanged; }

    value_range<float> GetRange() const { return {minController.GetValue(), maxController.GetValue()}; }

    // Ranges narrower than 1 are ignored unless they are empty, and equal ones unless forced.
    void SetRange(value_range<float> range, bool force = false, bool notify = true);

    // The parameters that hold the range. They have limits of their own.
    Controller::FloatParam& GetMinController() { return minController; }

    Controller::FloatParam& GetMaxController() { return maxController; }

protected:
    RangeScale(String scaleName, const char* unit, value_range<float> limits, float minimum);

    // Called before Changed is emitted.
    virtual void OnRangeChanged() {}

    // From the middle of the first or last pixel to the edge of the axis, where its range ends.
    static constexpr double HalfCell = 0.4999;

    // The natural logarithm, but finite at 0.
    static double SafeLog(double value);

    Signal<> changed, modeChanged;

private:
    Controller::FloatParamMemory maxController, minController;
    Connection maxConnection, minConnection;
};

} // namespace UI
