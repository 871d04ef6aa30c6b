/*
 * Turns the chorus rate and depth into fractions of the pad and back. Positions are read from the
 * parameters each time, and MoveTo writes them, so the two directions have to mirror each other.
 */
#include "Product/Views/Pads/ChorusNodeViewDelegate.h"

#include "Kelvane/ControlPosition.h"
#include "Product/Views/Pads/ChorusNode.h"

namespace OrvelReverb {

using Kelvane::Point;

namespace {

// In a range from 2 to 10, a value of 4 gives 2 / 8 = 0.25. An empty range gives 0 instead of
// dividing by zero.
float GetFraction(const Controller::FloatParam& param, float value) {
    const auto [minimum, maximum] = param.GetRange();
    return minimum == maximum ? 0 : (value - minimum) / (maximum - minimum);
}

} // namespace

ChorusNodeViewDelegate::ChorusNodeViewDelegate(const ChorusNodeViewControllers& viewControllers)
    : PadNodeViewDelegate(Kelvane::MakeView<ChorusNode>(), {viewControllers.rate, viewControllers.depth}),
      controllers(viewControllers) {}

Point ChorusNodeViewDelegate::GetNodePosition(Kelvane::NodeView&, int) {
    // The names bind by the order of the struct's fields, so swapping those would silently swap
    // the axes.
    const auto& [depth, rate] = controllers;
    // Depth is inverted because y grows downwards: full depth is at y = 0.
    return {GetFraction(*rate, rate->GetValue()), 1 - GetFraction(*depth, depth->GetValue())};
}

Point ChorusNodeViewDelegate::GetDefaultNodePosition(Kelvane::NodeView&) {
    const auto& [depth, rate] = controllers;
    return {GetFraction(*rate, rate->GetDefault()), 1 - GetFraction(*depth, depth->GetDefault())};
}

Point ChorusNodeViewDelegate::MoveTo(Point point) {
    const auto& [depth, rate] = controllers;
    Kelvane::SetPosition(rate, point.x, {});
    Kelvane::SetPosition(depth, 1 - point.y, {});
    return point;
}

void ChorusNodeViewDelegate::ResetParams() {
    controllers.depth->ResetToDefault();
    controllers.rate->ResetToDefault();
}

} // namespace OrvelReverb
