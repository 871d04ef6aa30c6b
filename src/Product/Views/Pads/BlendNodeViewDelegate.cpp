/*
 * Maps the blend pad's single point to three levels and back. A drag ends in MoveTo, which writes
 * the levels of the clamped point, while GetNodePosition computes the point from the levels that
 * the parameters hold now. No position is stored here, so the node also follows levels that are
 * changed elsewhere.
 */
#include "Product/Views/Pads/BlendNodeViewDelegate.h"

#include "Kelvane/Audio/Nodes/NodeView.h"
#include "Product/Views/Pads/BlendGeometry.h"
#include "Product/Views/Pads/BlendNode.h"

#include <algorithm>

namespace OrvelReverb {

using Kelvane::Point;

BlendNodeViewDelegate::BlendNodeViewDelegate(const ReverbSections& reverbSections,
                                             std::function<void()> touchedCallback)
    : PadNodeViewDelegate(Kelvane::MakeView<BlendNode>(),
                          {reverbSections[0].level, reverbSections[1].level, reverbSections[2].level}),
      sections(reverbSections),
      touched(std::move(touchedCallback)) {}

Point BlendNodeViewDelegate::GetNodePosition(Kelvane::NodeView&, int) {
    BlendGeometry::Levels levels;
    std::ranges::transform(sections, levels.begin(),
                           [](const ReverbSection& section) { return section.level->GetValue(); });
    return BlendGeometry::GetPoint(levels);
}

bool BlendNodeViewDelegate::CanMoveNode(Kelvane::NodeView& view, Kelvane::Node& moved) {
    PadNodeViewDelegate::CanMoveNode(view, moved);
    if (touched)
        touched();
    return true;
}

Point BlendNodeViewDelegate::MoveTo(Point point) {
    // The levels come from the clamped point, not the raw one, so that they agree with the place
    // returned for the node.
    const Point allowed = BlendGeometry::Clamp(point, true);
    const auto levels = BlendGeometry::GetLevels(allowed);
    for (std::size_t i = 0; i < levels.size(); ++i)
        sections[i].level->Set(levels[i]);
    return allowed;
}

void BlendNodeViewDelegate::DidLayoutNodes(Kelvane::NodeView& view) {
    // The cast holds because the constructor hands the base class a BlendNode, and MakeNode
    // returns no other node.
    for (const auto& each : view.GetNodes())
        static_cast<BlendNode&>(*each).UpdateLens();
}

} // namespace OrvelReverb
