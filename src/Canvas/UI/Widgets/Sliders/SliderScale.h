// Turns the positions of a slider into values and back.
#pragma once

#include "Canvas/UI/Widgets/Sliders/SliderScaleType.h"
#include "VyxBase/Util/Types.h"

// Both clamp what they are given. On the ratio scales value 1 lies at ratioPercent of the way.
namespace UI::SliderScale {

float PositionToValue(SliderScaleType type, unsigned position, value_range<unsigned> positions,
                      value_range<float> values, float ratioPercent = 50);
unsigned ValueToPosition(SliderScaleType type, value_range<unsigned> positions, value_range<float> values,
                         float value, float ratioPercent = 50);

} // namespace UI::SliderScale
