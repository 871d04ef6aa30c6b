/*
 * Draws the chorus pad's node as a ringed disc whose fill shows whether it is selected, and drops
 * the selection on release.
 */
#include "Product/Views/Pads/ChorusNode.h"

#include "Kelvane/DrawContext.h"
#include "Product/Views/UIStyle.h"

namespace OrvelReverb {

ChorusNode::ChorusNode() : PadNode(Kelvane::Rect{0, 0, 20, 20}) {
    SetToolTip("Sets the rate and depth of the chorus.");
}

void ChorusNode::Draw(Kelvane::DrawContext& context, const Kelvane::Rect& area) {
    // The inset of 1 is half the stroke's width, so the ring stays within the area.
    const Kelvane::Rect disc{1, 1, area.width - 2, area.height - 2};
    context.antiAlias = true;
    context.strokeColor = UIStyle::Light;
    context.strokeWidth = 2;
    context.StrokeOval(disc);
    context.fillColor = IsSelected() ? UIStyle::Light : UIStyle::NearBlack;
    // Filling after the stroke covers the ring's inner half.
    context.FillOval(disc);
}

void ChorusNode::MouseUp(const Kelvane::Event& event) {
    PadNode::MouseUp(event);
    SetSelected(false);
}

} // namespace OrvelReverb
