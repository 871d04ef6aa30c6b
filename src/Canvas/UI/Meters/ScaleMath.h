// What the axes of spectrum views have in common.
#pragma once

#include "Controller/FloatParam.h"

#include <cmath>

namespace UI::ScaleMath {

// From the middle of the first or last pixel to the edge of the axis, where its range ends.
constexpr double HalfCell = 0.4999;

// Finite at 0.
inline double SafeLog(double value) { return value > -1e-36 && value < 1e-36 ? -1e35 : std::log(value); }

// Whether a scale keeps the range it has: the new one is too narrow, or no other.
inline bool IsRefused(value_range<float> current, value_range<float> range, bool force) {
    const auto isEmpty = [](value_range<float> tested) { return tested.maximum < tested.minimum; };
    if (!force && ((isEmpty(current) && isEmpty(range)) || current == range))
        return true;
    return !isEmpty(range) && range.maximum - range.minimum < 1;
}

inline void StoreRange(value_range<float> range, Controller::FloatParam& minimum,
                       Controller::FloatParam& maximum) {
    if (range.minimum <= range.maximum) {
        maximum.Set(range.maximum);
        minimum.Set(range.minimum);
    } else {
        minimum.Set(1);
        maximum.Set(0);
    }
}

} // namespace UI::ScaleMath
