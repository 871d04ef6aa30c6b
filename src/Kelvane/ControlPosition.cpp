#include "Kelvane/ControlPosition.h"

#include <algorithm>
#include <cmath>

namespace Kelvane {

namespace {

void Move(::Controller::FloatParam& param, float position, const FloatScale& scale) {
    const auto range = param.GetRange();
    const float former = param.GetValue();
    float value = former;
    if (position <= 0)
        value = range.minimum;
    else if (position >= 1)
        value = range.maximum;
    else if (HasMoved(scale.ToLogical(former, range), position))
        value = scale.ToNominal(position, range);
    if (!std::isnan(value) && value != former)
        param.Set(value);
}

void Move(::Controller::EnumParam& param, float position, const FloatScale&) {
    const double low = param.GetRange().minimum, high = param.GetRange().maximum;
    const auto index = static_cast<unsigned>(std::round(std::clamp(position, 0.f, 1.f) * (high - low) + low));
    if (low <= high && index != param.GetValue())
        param.Set(index);
}

} // namespace

bool HasMoved(float from, float to) { return !(std::abs(to - from) <= 1e-5f); }

void SetPosition(const EnumOrFloatController& controller, float position, const FloatScale& scale) {
    std::visit(
        [&](auto* param) {
            if (param && !std::isnan(position))
                Move(*param, position, scale);
        },
        controller);
}

} // namespace Kelvane
