/*
 * Lets a user move a larger content view behind a smaller window by wheel, handle drag or keyboard
 * focus. Each of these changes the shared offset, then calls MoveContent, which limits it and sets
 * the content's frame. TakeOffsetBack afterwards copies the real position into the offset, so that
 * travel beyond an end is forgotten. The handles keep no scroll position of their own: they work
 * out their thumb from the frames of the content and the scroll view. Init must have made the
 * handles before a layout or a change of direction, as both use them unchecked.
 */
#include "Kelvane/ScrollView.h"

#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Window.h"
#include "Kelvane/DrawContext.h"

#include <algorithm>
#include <cmath>
#include <optional>

namespace Kelvane {

namespace {

// Returns a reference, so callers can assign to the coordinate that the direction picks and leave
// the other one alone.
float& Along(Orientation direction, Point& point) {
    return direction == Orientation::vertical ? point.y : point.x;
}

float Along(Orientation direction, Size size) {
    return direction == Orientation::vertical ? size.height : size.width;
}

} // namespace

// Runs the full length of its side, whatever the direction; the part drawn stands for what is seen.
class ScrollView::Handle : public View, public MouseListener {
public:
    Handle(ScrollView& scrollView, Orientation handleOrientation)
        : owner(scrollView), orientation(handleOrientation) {
        // The owner's layoutChildren places the handles itself, so flex layout must leave them
        // out.
        SetFlexEnabled(false);
    }

    void Draw(DrawContext& context, const Rect&) override {
        const auto [start, length] = GetThumb();
        const Size size = GetBounds().GetSize();
        context.antiAlias = true;
        context.fillColor = GetProperty<ScrollViewProperties::HandleColor>(owner);
        // The long side follows the owner's scroll direction, while the rounding takes half the
        // thickness of this handle: 4 wide gives a radius of 2.
        context.FillRoundedRect(GetDirection() == Orientation::vertical ? Rect{0, start, size.width, length}
                                                                        : Rect{start, 0, length, size.height},
                                (orientation == Orientation::vertical ? size.width : size.height) / 2);
    }

    void MouseDown(const Event& event) override {
        const auto* mouse = event.Get<MouseEvent>();
        // Only button 0 sets a position, and without one MouseMoved does nothing.
        if (mouse && mouse->button == 0)
            lastPosition = mouse->position;
    }

    void MouseMoved(const Event& event) override {
        const auto* mouse = event.Get<MouseEvent>();
        if (!lastPosition || !mouse)
            return;
        // The stored position moves on before the checks below, so movement that can't scroll
        // doesn't pile up and cause a jump later.
        Point moved = mouse->position - std::exchange(*lastPosition, mouse->position);
        const auto direction = GetDirection();
        const auto [start, length] = GetThumb();
        const float room = Along(direction, GetBounds().GetSize()) - length;
        // Without spare track there is nothing to drag, and the division below would be by zero.
        if (!(room > 0))
            return;
        const float newStart = std::clamp(start + Along(direction, moved), 0.f, room);
        // Inverts GetThumb. With 300 hidden and 75 of room, a thumb dragged from 37.5 to 45 gives
        // an offset of -300 * 45 / 75 = -180. The sign is negative because content moves against
        // the thumb.
        Along(direction, owner.offset) = -GetHiddenLength() * newStart / room;
        owner.MoveContent();
        owner.SetNeedsDisplay();
    }

    void MouseUp(const Event&) override {
        // Clears the position to end the drag, and syncs the offset only if there was one.
        if (std::exchange(lastPosition, std::nullopt))
            owner.TakeOffsetBack();
    }

private:
    struct Thumb {
        float start;
        float length;
    };

    Orientation GetDirection() const { return GetProperty<ScrollViewProperties::ScrollDirection>(owner); }

    // How much longer the content is than the view in the scroll direction; zero or negative if it
    // all fits.
    float GetHiddenLength() const {
        return Along(GetDirection(), owner.content->GetFrame().GetSize()) -
               Along(GetDirection(), owner.GetFrame().GetSize());
    }

    // The thumb's share of the track equals the visible share of the content. A view of 100 over
    // content of 400 on a track of 100 gives a length of 25. With the content at -150 of 300
    // hidden, the thumb starts at 75 * 150 / 300 = 37.5.
    Thumb GetThumb() const {
        const auto direction = GetDirection();
        const float track = Along(direction, GetBounds().GetSize()), hidden = GetHiddenLength();
        // If all fits, the thumb fills the track. Returning here also keeps the divisions below
        // away from zero.
        if (!(hidden > 0))
            return {0, track};
        const float length = Along(direction, owner.GetFrame().GetSize()) /
                             Along(direction, owner.content->GetFrame().GetSize()) * track;
        Point origin = owner.content->GetFrame().GetOrigin();
        return {(track - length) * std::abs(Along(direction, origin)) / hidden, length};
    }

    // A plain reference that doesn't keep the scroll view alive, which is why its destructor
    // detaches the handles.
    ScrollView& owner;
    const Orientation orientation;
    std::optional<Point> lastPosition; // while it is dragged
};

void ScrollViewProperties::HandleColor::Changed(ScrollView& view) {
    view.verticalHandle->SetNeedsDisplay();
    view.horizontalHandle->SetNeedsDisplay();
}

void ScrollViewProperties::ScrollDirection::Changed(ScrollView& view) { view.ApplyDirection(); }

// The content starts as an empty view, never null, because the other methods use the pointer
// without a check.
ScrollView::ScrollView(const Rect& viewFrame)
    : FlexItemView(viewFrame),
      HasProperties<ScrollView, ScrollViewProperties::All>(*this),
      content(MakeView<View>(DefaultFrame)),
      background(MakeView<View>(DefaultFrame)) {
    GetFlex().SetOverflow(Overflow::Scroll);
}

ScrollView::~ScrollView() {
    // Others may hold a handle for a little longer.
    for (const auto& handle : {verticalHandle, horizontalHandle})
        if (handle)
            handle->RemoveFromParent();
}

void ScrollView::Init() {
    // The order of the children sets what covers what: the background goes first, the handles
    // last. SetContentView counts on this order when it inserts at index 1.
    horizontalHandle = MakeView<Handle>(*this, Orientation::horizontal);
    verticalHandle = MakeView<Handle>(*this, Orientation::vertical);
    for (const std::shared_ptr<View>& child :
         std::initializer_list<std::shared_ptr<View>>{background, content, horizontalHandle, verticalHandle})
        AddChild(child);
    ApplyDirection();
}

// Switches the handles at once. The layout asked for here then decides their visibility again from
// the content's size.
void ScrollView::ApplyDirection() {
    const bool isVertical =
        GetProperty<ScrollViewProperties::ScrollDirection>(*this) == Orientation::vertical;
    verticalHandle->GetBackingWindow().SetVisible(isVertical);
    horizontalHandle->GetBackingWindow().SetVisible(!isVertical);
    SetNeedsLayout();
}

void ScrollView::Draw(DrawContext& context, const Rect& viewBounds) {
    context.fillColor = GetProperty<ScrollViewProperties::BackgroundColor>(*this);
    context.FillRect(viewBounds);
}

void ScrollView::MoveContent() {
    content->SetFrame([this](Rect& contentFrame) {
        const auto place = [](float wanted, float room, float length) {
            // Keeps the position between room - length and 0. With 100 of room and a length of
            // 400, -350 becomes -300 and 20 becomes 0. Content shorter than the room has both
            // limits at 0 and stays at the start.
            return std::min(0.f, std::max(wanted, std::min(0.f, room - length)));
        };
        contentFrame.x = place(offset.x, GetBounds().width, contentFrame.width);
        contentFrame.y = place(offset.y, GetBounds().height, contentFrame.height);
    });
}

void ScrollView::ScrollWheel(const Event& event) {
    if (const auto* scroll = event.Get<ScrollEvent>()) {
        const auto direction = GetProperty<ScrollViewProperties::ScrollDirection>(*this);
        const float delta = direction == Orientation::vertical ? scroll->deltaY : scroll->deltaX;
        float& moved = Along(direction, offset);
        // A wheel step lands on whole units: -10.4 moved by 3 becomes -7. Without movement in this
        // direction the offset isn't rounded, so the content doesn't shift.
        if (delta != 0)
            moved = std::round(moved + delta);
    }
    MoveContent();
    SetNeedsDisplay();
    // Drops what went past an end. Otherwise the user would first have to wheel back through that
    // surplus before anything moved.
    TakeOffsetBack();
}

// Tab also reaches what is out of sight. A click must not move what it is on, even if it brings the user back
// from the host's window.
void ScrollView::DescendantFocusGained(View& descendant) {
    if (!GetBackingWindow().GetFrame()->IsTabMoving())
        return;
    const auto direction = GetProperty<ScrollViewProperties::ScrollDirection>(*this);
    // Measured from the content's origin, so the result doesn't depend on how far it is scrolled
    // now.
    Point start = descendant.GetOriginInWindow() - content->GetOriginInWindow();
    const float first = Along(direction, start), length = Along(direction, descendant.GetFrame().GetSize());
    const float room = Along(direction, GetBounds().GetSize());
    float& moved = Along(direction, offset);
    // Moves no further than needed. With 100 of room, an item of 30 at 250 and an offset of 0, the
    // offset becomes -180 and the item ends at the view's edge. If the item is longer than the
    // room, the outer limit wins and its start is shown.
    moved = std::max(-first, std::min(moved, room - first - length));
    MoveContent();
    SetNeedsDisplay();
    TakeOffsetBack();
}

void ScrollView::ScrollToStart() {
    // Zero lies within the limits of MoveContent for any content size, so the offset needn't be
    // read back.
    Along(GetProperty<ScrollViewProperties::ScrollDirection>(*this), offset) = 0;
    MoveContent();
    SetNeedsDisplay();
}

void ScrollView::SetContentView(std::shared_ptr<View> newContent) {
    content->RemoveFromParent();
    if (!newContent) {
        // Keeps the pointer valid while nothing is shown. layoutChildren recognises this view by
        // its missing parent and hides both handles.
        content = MakeView<View>(DefaultFrame); // not a child
        SetNeedsLayout();
        return;
    }
    offset = {};
    // Otherwise flex layout could squeeze the content into the view, and nothing would be left to
    // scroll.
    newContent->GetFlex().SetFlexShrink(0);
    GetFlex().SetFlexDirection(newContent->GetFlex().GetFlexDirection());
    AddChild(newContent, 1); // between the background and the handles
    newContent->SetNeedsLayout();
    content = std::move(newContent);
}

void ScrollView::layoutChildren() {
    // This must run first: the handles and the limits below depend on the content's new size, and
    // the frames set below must override those of the flex layout.
    FlexItemView::layoutChildren(); // gives the content its natural size
    const float width = GetProperty<ScrollViewProperties::HandleWidth>(*this);
    // Distance from the view's edge to the far side of the handle. With the defaults it is 4 + 1 =
    // 5, so in a view 100 wide the vertical handle covers 95 to 99.
    const float edge = width + GetProperty<ScrollViewProperties::HandleMargin>(*this);
    const Size size = GetBounds().GetSize();
    background->SetFrame(GetBounds());
    const auto place = [](View& handle, bool isNeeded, const Rect& handleFrame) {
        handle.GetBackingWindow().SetVisible(isNeeded);
        if (isNeeded) {
            handle.SetFrame(handleFrame);
            handle.SetNeedsDisplay();
        }
    };
    const bool isShown = content->GetParent() == this;
    place(*horizontalHandle, isShown && content->GetFrame().width > size.width,
          {0, size.height - edge, size.width, width});
    place(*verticalHandle, isShown && content->GetFrame().height > size.height,
          {size.width - edge, 0, width, size.height});
    // A new size can shrink the scroll range, so the old offset is applied and limited again.
    MoveContent();
    SetNeedsDisplay();
    TakeOffsetBack();
}

} // namespace Kelvane
