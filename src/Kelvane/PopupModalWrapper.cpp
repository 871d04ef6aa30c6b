#include "Kelvane/PopupModalWrapper.h"

namespace Kelvane {

namespace {

std::shared_ptr<View> MakeFiller() {
    auto filler = MakeView<View>(DefaultFrame);
    filler->GetFlex().SetFlexShrink(1);
    return filler;
}

} // namespace

PopupModalWrapper::PopupModalWrapper(const Rect& viewFrame) : View(viewFrame) {}

void PopupModalWrapper::Init() {
    topFiller = MakeFiller();
    leftFiller = MakeFiller();
    rightFiller = MakeFiller();
    bottomFiller = MakeFiller();
    row = MakeView<View>(DefaultFrame);
    pane = MakeView<PopupModalPane>(DefaultFrame);
    GetFlex().SetFlexDirection(FlexDirection::Column);
    row->GetFlex().SetFlexDirection(FlexDirection::Row);
    for (const auto& child : {topFiller, row, bottomFiller})
        AddChild(child);
    for (const std::shared_ptr<View>& child : {leftFiller, std::shared_ptr<View>(pane), rightFiller})
        row->AddChild(child);
}

void PopupModalWrapper::SetContent(const std::shared_ptr<View>& view) {
    if (content)
        content->RemoveFromParent();
    content = view;
    if (content)
        pane->AddChild(content);
    PlacePane();
}

void PopupModalWrapper::SetPlacement(const Placement& newPlacement) {
    placement = newPlacement;
    PlacePane();
}

void PopupModalWrapper::PlacePane() {
    SizeFillers();
    SetNeedsLayout();
}

void PopupModalWrapper::SizeFillers() {
    if (!content || !anchor)
        return;
    const Rect area = Rect::At(anchor->GetOriginInWindow(), anchor->GetBounds().GetSize());
    const Size space = GetBounds().GetSize();
    // Each filler gets its size once, so that nothing is laid out again without need.
    float top = 0, bottom = 0, left = 0, right = 0;
    auto columnStart = JustifyContent::FlexStart, rowStart = JustifyContent::FlexStart;

    const bool isAboveOrBelow =
        placement.edge == ModalViewAlignedEdge::Top || placement.edge == ModalViewAlignedEdge::Bottom;
    switch (placement.edge) {
    case ModalViewAlignedEdge::Top:
        columnStart = JustifyContent::FlexEnd;
        bottom = space.height - area.y + placement.edgeOffset;
        break;
    case ModalViewAlignedEdge::Bottom: top = area.GetBottom() + placement.edgeOffset; break;
    case ModalViewAlignedEdge::Left:
        rowStart = JustifyContent::FlexEnd;
        right = space.width - area.x + placement.edgeOffset;
        break;
    case ModalViewAlignedEdge::Right: left = area.GetRight() + placement.edgeOffset; break;
    }

    // Along the anchor's edge: the filler before the pane, or after it when the ends line up.
    const float start = isAboveOrBelow ? area.x : area.y, length = isAboveOrBelow ? area.width : area.height,
                room = isAboveOrBelow ? space.width : space.height,
                paneLength = isAboveOrBelow ? pane->GetBounds().width : pane->GetBounds().height;
    float& before = isAboveOrBelow ? left : top;
    float& behind = isAboveOrBelow ? right : bottom;
    switch (placement.alignment) {
    case ModalViewAlignment::Forwards: before = start + placement.alignmentOffset; break;
    case ModalViewAlignment::Center:
        before = (length - paneLength) / 2 + start + placement.alignmentOffset;
        break;
    case ModalViewAlignment::Reverse:
        (isAboveOrBelow ? rowStart : columnStart) = JustifyContent::FlexEnd;
        behind = room - (start + length) - placement.alignmentOffset;
        break;
    }

    topFiller->GetFlex().SetHeight(top);
    bottomFiller->GetFlex().SetHeight(bottom);
    leftFiller->GetFlex().SetWidth(left);
    rightFiller->GetFlex().SetWidth(right);
    GetFlex().SetJustifyContent(columnStart);
    row->GetFlex().SetJustifyContent(rowStart);
}

void PopupModalWrapper::layoutChildren() {
    if (willPlace)
        willPlace();
    SizeFillers();
    View::layoutChildren();
    // A centred pane is placed by its size, which is known only now.
    const Size before = pane->GetBounds().GetSize();
    row->LayoutIfNeeded();
    if (pane->GetBounds().GetSize() != before)
        PlacePane();
}

} // namespace Kelvane
