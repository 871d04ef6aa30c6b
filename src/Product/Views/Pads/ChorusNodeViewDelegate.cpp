#include "Product/Views/Pads/ChorusNodeViewDelegate.h"

#include "Kelvane/FloatScale.h"
#include "Product/Views/Pads/ChorusNode.h"

namespace OrvelReverb {

using Kelvane::Point;

namespace {

const Kelvane::FloatScale linear;

} // namespace

ChorusNodeViewDelegate::ChorusNodeViewDelegate(const ChorusNodeViewControllers& viewControllers)
    : PadNodeViewDelegate(Kelvane::MakeView<ChorusNode>(), {viewControllers.rate, viewControllers.depth}),
      controllers(viewControllers) {}

Point ChorusNodeViewDelegate::GetNodePosition(Kelvane::NodeView&, int) {
    const auto& [depth, rate] = controllers;
    return {linear.ToLogical(rate->GetValue(), rate->GetRange()),
            1 - linear.ToLogical(depth->GetValue(), depth->GetRange())};
}

Point ChorusNodeViewDelegate::GetDefaultNodePosition(Kelvane::NodeView&) {
    const auto& [depth, rate] = controllers;
    return {linear.ToLogical(rate->GetDefault(), rate->GetRange()),
            1 - linear.ToLogical(depth->GetDefault(), depth->GetRange())};
}

Point ChorusNodeViewDelegate::MoveTo(Point point) {
    const auto& [depth, rate] = controllers;
    rate->Set(linear.ToNominal(point.x, rate->GetRange()));
    depth->Set(linear.ToNominal(1 - point.y, depth->GetRange()));
    return point;
}

} // namespace OrvelReverb
