#include "Product/Views/Pads/BlendNodeViewDelegate.h"

#include "Kelvane/Audio/Nodes/NodeView.h"
#include "Product/Views/Pads/BlendGeometry.h"
#include "Product/Views/Pads/BlendNode.h"

namespace OrvelReverb {

using Kelvane::Point;

BlendNodeViewDelegate::BlendNodeViewDelegate(const BlendNodeViewControllers& viewControllers,
                                             std::function<void()> touchedCallback)
    : PadNodeViewDelegate(Kelvane::MakeView<BlendNode>(),
                          {viewControllers.levels.begin(), viewControllers.levels.end()}),
      controllers(viewControllers),
      touched(std::move(touchedCallback)) {}

Point BlendNodeViewDelegate::GetNodePosition(Kelvane::NodeView&, int) {
    const auto& levels = controllers.levels;
    return BlendGeometry::GetPoint({levels[0]->GetValue(), levels[1]->GetValue(), levels[2]->GetValue()});
}

bool BlendNodeViewDelegate::CanMoveNode(Kelvane::NodeView& view, Kelvane::Node& moved) {
    PadNodeViewDelegate::CanMoveNode(view, moved);
    if (touched)
        touched();
    return true;
}

Point BlendNodeViewDelegate::MoveTo(Point point) {
    const Point allowed = BlendGeometry::Clamp(point, true);
    const auto levels = BlendGeometry::GetLevels(allowed);
    for (std::size_t i = 0; i < levels.size(); ++i)
        controllers.levels[i]->Set(levels[i]);
    return allowed;
}

void BlendNodeViewDelegate::DidLayoutNodes(Kelvane::NodeView& view) {
    for (const auto& each : view.GetNodes())
        static_cast<BlendNode&>(*each).UpdateLens();
}

} // namespace OrvelReverb
