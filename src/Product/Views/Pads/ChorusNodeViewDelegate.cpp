#include "Product/Views/Pads/ChorusNodeViewDelegate.h"

#include "Product/Views/Pads/ChorusNode.h"

#include <cmath>

namespace OrvelReverb {

using Kelvane::Point;

namespace {

float GetFraction(const Controller::FloatParam& param, float value) {
    const auto [minimum, maximum] = param.GetRange();
    return minimum == maximum ? 0 : (value - minimum) / (maximum - minimum);
}

// A key moves the node along one axis: the other parameter is left alone.
void SetFraction(Controller::FloatParam& param, float fraction) {
    const auto [minimum, maximum] = param.GetRange();
    if (std::abs(GetFraction(param, param.GetValue()) - fraction) > 1e-5f)
        param.Set(minimum + (maximum - minimum) * fraction);
}

} // namespace

ChorusNodeViewDelegate::ChorusNodeViewDelegate(const ChorusNodeViewControllers& viewControllers)
    : PadNodeViewDelegate(Kelvane::MakeView<ChorusNode>(), {viewControllers.rate, viewControllers.depth}),
      controllers(viewControllers) {}

Point ChorusNodeViewDelegate::GetNodePosition(Kelvane::NodeView&, int) {
    const auto& [depth, rate] = controllers;
    return {GetFraction(*rate, rate->GetValue()), 1 - GetFraction(*depth, depth->GetValue())};
}

Point ChorusNodeViewDelegate::GetDefaultNodePosition(Kelvane::NodeView&) {
    const auto& [depth, rate] = controllers;
    return {GetFraction(*rate, rate->GetDefault()), 1 - GetFraction(*depth, depth->GetDefault())};
}

Point ChorusNodeViewDelegate::MoveTo(Point point) {
    const auto& [depth, rate] = controllers;
    SetFraction(*rate, point.x);
    SetFraction(*depth, 1 - point.y);
    return point;
}

void ChorusNodeViewDelegate::ResetParams() {
    controllers.depth->ResetToDefault();
    controllers.rate->ResetToDefault();
}

} // namespace OrvelReverb
