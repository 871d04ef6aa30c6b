/*
 * Holds an axis range in two parameters and reports a change, made through SetRange or on a
 * parameter itself, first to the derived class through OnRangeChanged and then, unless SetRange is
 * told not to, to the listeners.
 */
#include "Canvas/UI/Meters/RangeScale.h"

#include <cmath>

namespace UI {

RangeScale::RangeScale(String scaleName, const char* unit, value_range<float> limits, float minimum)
    : Object(std::move(scaleName)), maxController(unit, 0, limits), minController(unit, minimum, limits) {
    const auto announce = [this](const float&) {
        OnRangeChanged();
        changed();
    };
    maxConnection = maxController.GetValueSignal().Connect(*this, announce);
    minConnection = minController.GetValueSignal().Connect(*this, announce);
}

void RangeScale::SetRange(value_range<float> range, bool force, bool notify) {
    const value_range<float> current = GetRange();
    const bool isEmpty = range.maximum < range.minimum;
    const bool isSame = current == range || (isEmpty && current.maximum < current.minimum);
    if ((isSame && !force) || (!isEmpty && range.maximum - range.minimum < 1))
        return;
    {
        // Without the blocks each Set would announce by itself, the first time with one new limit
        // beside an old one.
        const ScopedConnectionBlock maxBlock(maxConnection), minBlock(minConnection);
        if (isEmpty) {
            // Any empty range is stored as 1 to 0, whatever its limits were.
            minController.Set(1);
            maxController.Set(0);
        } else {
            maxController.Set(range.maximum);
            minController.Set(range.minimum);
        }
    }
    OnRangeChanged();
    if (notify)
        changed();
}

double RangeScale::SafeLog(double value) { return std::abs(value) < 1e-36 ? -1e35 : std::log(value); }

} // namespace UI
