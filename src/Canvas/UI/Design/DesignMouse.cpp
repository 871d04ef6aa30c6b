// Selecting, moving and resizing with the mouse.
#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/CursorShape.h"
#include "Canvas/UI/Design/Design.h"
#include "Canvas/UI/Design/DesignAid.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Native/PlatformSupport.h"
#include "Canvas/UI/Window.h"
#include "Canvas/UI/WindowFactory.h"

#include <algorithm>
#include <cstdlib>

namespace UI {

namespace {

// Both distances are inclusive: a guide at 100 is hit from 96 to 104. The first serves pressing
// and dragging guides, the second snapping windows.
constexpr int guideReach = 4, snapReach = 5;

Native::PlatformSupportFactoryImpl& Platform() { return Native::GetPlatformSupportFactory(); }

// A handle that can't move must be tested first, because its zeros would make it look like the
// body. Equal signs mean the top left or bottom right corner, which share a diagonal and so a
// cursor.
CursorShape GetShape(DesignHandle handle) {
    if (!handle.movable)
        return CursorShape::Arrow;
    if (handle.IsBody())
        return CursorShape::ArrowAll;
    if (handle.x == 0)
        return CursorShape::ArrowNS;
    if (handle.y == 0)
        return CursorShape::ArrowWE;
    return handle.x == handle.y ? CursorShape::ArrowNWSE : CursorShape::ArrowNESW;
}

// Returns the change that makes the length a multiple of 10 if the right or bottom edge moves by it.
int RoundLength(int length, int delta) { return 10 * ((length + delta + 5) / 10) - length; }

// Moves the ends that the handle holds: from 10 to 29 with a delta of 5, side 1 gives 10 to 34,
// and movesAll gives 15 to 34. With side 0 and no movesAll the span stays as it is, whatever the
// delta.
Span Drag(Span span, int side, bool movesAll, int delta) {
    if (movesAll || side < 0)
        span.first += delta;
    if (movesAll || side > 0)
        span.last += delta;
    return span;
}

} // namespace

// Presses run through Run and return at once. Everything else falls out of the switch to the
// signal at the end.
void Design::HandleMouse(MouseMessage message, Point point) {
    switch (message) {
    case MouseMessage::LeftDown: return Run([&] { OnPress(point); });
    case MouseMessage::LeftDoubleClick: return Run([&] { AddGuide(); });
    case MouseMessage::RightDown: return Run([&] { CancelByMouse(); });
    // Moves and the left button's release keep the message of the press, unless they show one of their own.
    case MouseMessage::LeftUp: OnRelease(); break;
    case MouseMessage::Move: OnMove(point); break;
    case MouseMessage::RightUp:
    case MouseMessage::RightDoubleClick:
    case MouseMessage::Wheel: ShowPrompt(); break;
    case MouseMessage::CursorUpdate: break;
    }
    // Sent for moves and releases alike while something is selected, even if nothing has changed,
    // so listeners must be cheap.
    if (!selection.empty())
        selectionChanged.Emit();
}

// What is under the mouse.

DesignItem* Design::HitTest(DesignItem* item, Point point) const {
    // An item on the no-select list also hides its children, because the search stops before
    // reaching them. The same goes for children that lie outside their parent's rectangle.
    if (!GetFrameRect(*item).Contains(point) || std::ranges::find(noSelectList, item) != noSelectList.end())
        return nullptr;
    // A control is taken as a whole, and its children are never searched.
    if (item->IsControl())
        return item;
    const DesignItems children = item->GetChildren();
    // Later children lie in front, so the search goes backwards and the first hit is the
    // frontmost.
    for (auto child = children.rbegin(); child != children.rend(); ++child)
        if ((*child)->IsVisible())
            if (DesignItem* found = HitTest(*child, point))
                return found;
    // The point is inside the item but no visible child claims it, so the item itself is the hit.
    return item;
}

DesignItem* Design::FindItemAt(Point point) const {
    DesignItems items = GetTopLevelItems();
    // The focus indicator is the last top-level item while it is shown. Left in the list, it could
    // be found in place of the window behind it.
    if (frame.GetFocusIndicator() && !items.empty())
        items.pop_back(); // it lies in front of all others
    for (auto item = items.rbegin(); item != items.rend(); ++item)
        if ((*item)->IsVisible())
            if (DesignItem* found = HitTest(*item, point))
                return found;
    return nullptr;
}

// Goes by the order of selection and not by what lies in front, so a selected item is found even
// when another window covers it.
DesignItem* Design::FindSelectedAt(Point point) const {
    const auto found = std::ranges::find_if(
        selection, [&](DesignItem* item) { return GetFrameRect(*item).Contains(point); });
    return found == selection.end() ? nullptr : *found;
}

// Presses.

void Design::OnPress(Point point) {
    // Placing uses up the press. Reparenting stays pending, while any other command waiting for a
    // key is dropped, since the press may change the selection it was meant for.
    if (pending == Command::Place)
        return PlaceWindow(point);
    if (pending != Command::Reparent)
        pending.reset();
    // Option starts a rubber band even over a guide or window. Otherwise guides come first, and a
    // window is pressed only if no guide was hit.
    if (Platform().IsOptionKeyDown())
        StartRubberBand(point);
    else if (!PressGuides(point))
        PressWindow(point);
}

void Design::PlaceWindow(Point point) {
    const auto& factory = frame.GetCanvas()->GetWindowFactory();
    DesignItem* made = factory.Create(placeClassName, &frame, placeParent, placeWindowName);
    // If nothing could be made with the stored parent, the root window serves as the parent.
    if (!made && frame.GetRootWindow())
        made = factory.Create(placeClassName, &frame, frame.GetRootWindow()->GetDesignInterface(),
                              placeWindowName);
    // The command is still pending after this return, so another press can try again.
    if (!made)
        return;
    // SetRect expects coordinates within the parent: a press at 130, 70 with the parent at 100, 50
    // becomes 30, 20.
    if (DesignItem* const parent = made->GetParent())
        point = point - parent->GetAbsolutePosition();
    SetRect(*made, Rect::At(point, made->GetRect().GetSize()));
    ClearSelection();
    SelectWindow(made);
    made->OnCreatedInDesign();
    EndPendingCommand();
}

void Design::StartRubberBand(Point point) {
    rubberBandStart = rubberBandEnd = point;
    rubberBandContainer = FindItemAt(point);
    // Climbs from the hit item to the nearest one that has children, as those are what the band
    // selects. If there is none, the container is null and DragRubberBand takes the top-level
    // items.
    while (rubberBandContainer && rubberBandContainer->GetChildren().empty())
        rubberBandContainer = rubberBandContainer->GetParent();
    InvalidateRubberBand();
    TakeCapture();
}

// Returns whether a guide was hit, which keeps the press from the window below. Command and Shift
// both extend the selection; Command also deselects a guide that is already selected.
bool Design::PressGuides(Point point) {
    const bool isCommandDown = Platform().IsCommandKeyDown();
    const bool extends = isCommandDown || Platform().IsShiftKeyDown();
    const auto deselectGuides = [this] {
        for (Guides& list : guides)
            list.selected.clear();
    };
    bool isHit = false;
    for (const Axis axis : bothAxes) {
        Guides& list = GetGuides(axis);
        const auto found = std::ranges::find_if(list.positions, [&](int position) {
            return std::abs(position - Get(point, axis)) <= guideReach;
        });
        if (found == list.positions.end())
            continue;
        isHit = true;
        if (!extends) {
            Deselect();
            deselectGuides();
        }
        // Selected and dragged guides are kept as indices into the positions, so removing or
        // reordering positions would make them point at other guides.
        const auto index = static_cast<std::size_t>(found - list.positions.begin());
        // A guide deselected in this way isn't dragged, but it still counts as hit.
        if (isCommandDown && list.selected.erase(index) > 0)
            continue;
        list.selected.insert(index);
        list.dragged = index;
    }
    if (!isHit && !extends)
        deselectGuides();
    RefreshGuides();
    return isHit;
}

// Chooses the target, updates the selection, and records what DragWindows needs: the start point,
// the handle and the starting rectangles.
void Design::PressWindow(Point point) {
    const bool isCommandDown = Platform().IsCommandKeyDown();
    DesignItem* const selected = FindSelectedAt(point);
    DesignHandle handle = selected ? DesignHandle::Find(*selected, point) : DesignHandle();
    DesignItem* target = nullptr;
    // An edge or corner of a selected item wins over a window lying in front of it. A press on the
    // body goes by what is in front instead.
    if (selected && handle.movable && !handle.IsBody()) {
        const auto last = std::find_if(selection.rbegin(), selection.rend(),
                                       [&](DesignItem* item) { return GetFrameRect(*item).Contains(point); });
        // The iterator is valid because the selected item found above contains the point, so the
        // reversed search finds at least one.
        target = *last;
    } else {
        target = FindItemAt(point);
    }
    if (!target) {
        if (!isCommandDown)
            Deselect();
        return;
    }
    // Remembered before the selection changes, since OnRelease must know whether a click with
    // Command hit an already selected window.
    pressedOnSelected = IsSelected(target);
    if (!pressedOnSelected) {
        if (!isCommandDown && !Platform().IsShiftKeyDown())
            Deselect();
        SelectWindow(target);
        // A newly selected window is moved as a whole, even if the press was near its edge.
        handle = {};
    }
    // Taken before a drag can change any rectangle, so that undo leads back to this state.
    PushUndoSnapshot();
    if (isCommandDown) {
        // With Command only this item is dragged, and the other selected ones stay put as
        // positions to snap to.
        measureAnchor = target;
        anchorDragged = false;
        InvalidateMeasureLabels();
    }
    dragStartRects.clear();
    for (DesignItem* item : selection)
        dragStartRects[item] = GetFrameRect(*item);
    dragStart = point;
    dragHandle = handle;
    TakeCapture();
}

void Design::TakeCapture() {
    if (frame.GetCaptureWindow() != mouseProxy)
        frame.SetCapture(mouseProxy);
}

// Ends whichever kind of drag was going on. Areas are invalidated before the state that describes
// them is cleared.
void Design::OnRelease() {
    for (Guides& list : guides)
        list.dragged.reset();
    InvalidateRubberBand();
    rubberBandStart.reset();
    dragStart.reset();
    dragHandle = {};
    InvalidateMeasureLabels();
    // A click with Command deselects a selected window.
    if (measureAnchor && !anchorDragged && pressedOnSelected) {
        // The item is erased from the selection directly, so the notice and the new prompt have to
        // follow by hand.
        InvalidateOutline(*measureAnchor);
        std::erase(selection, measureAnchor);
        OnSelectionChanged();
        ShowPrompt();
    }
    measureAnchor = nullptr;
    // The capture may have passed to another window meanwhile, and that one must keep it.
    if (frame.GetCaptureWindow() == mouseProxy)
        frame.ReleaseCapture();
}

void Design::AddGuide() {
    if (!Platform().IsShiftKeyDown()) {
        for (Guides& list : guides)
            list.selected.clear();
        Deselect();
    }
    // A guide on the X axis stands at an x position, so it is a vertical line; Option makes a
    // horizontal one.
    const Axis axis = Platform().IsOptionKeyDown() ? Axis::Y : Axis::X;
    Guides& list = GetGuides(axis);
    list.positions.push_back(Get(Platform().GetMousePosition(frame), axis));
    list.selected.insert(list.positions.size() - 1);
    RefreshGuides();
}

// The right button is also a way out of Place and Reparent, which don't react to letter keys.
void Design::CancelByMouse() {
    Deselect();
    EndPendingCommand();
}

// Moves.

void Design::OnMove(Point point) {
    MoveCrosshair();
    // At most one guide follows the mouse, with the X axis tried first.
    for (const Axis axis : bothAxes)
        if (GetGuides(axis).dragged) {
            DragGuide(axis, Get(point, axis));
            break;
        }
    if (rubberBandStart)
        DragRubberBand(point);
    else if (dragStart)
        DragWindows(point);
    else
        Hover(point);
}

void Design::MoveCrosshair() {
    if (!showCrosshair)
        return;
    const auto invalidate = [this] {
        for (const Axis axis : bothAxes)
            Invalidate(GetStrip(axis, {Get(crosshair, axis), Get(crosshair, axis)}));
    };
    // Invalidated once at the old place and once at the new, as the lambda reads the crosshair's
    // position whenever it is called.
    invalidate();
    crosshair = Platform().GetMousePosition(frame);
    invalidate();
}

void Design::DragGuide(Axis axis, int position) {
    InvalidateGuides();
    if (aid && aid->snapToGuides.GetValue())
        for (DesignItem* item : selection) {
            const Span span = GetSpan(GetFrameRect(*item), axis);
            // A dragged guide snaps to the windows: at 103, an item starting at 100 pulls it to
            // 100. The break leaves only this item, so a later one can still pull the guide on
            // from there.
            for (const int edge : {span.first, span.GetCentre(), span.last})
                if (std::abs(position - edge) <= guideReach) {
                    position = edge;
                    break;
                }
        }
    Guides& list = GetGuides(axis);
    list.positions[*list.dragged] = std::clamp(position, 0, std::max(0, GetFrameSpan(axis).last));
    RefreshGuides();
}

void Design::DragRubberBand(Point point) {
    InvalidateRubberBand();
    rubberBandEnd = point;
    InvalidateRubberBand();
    // With Shift the band still follows the mouse, but the selection is left alone.
    if (Platform().IsShiftKeyDown())
        return;
    // The selection is rebuilt at every move, so windows that the band no longer touches drop out
    // again.
    Deselect();
    const Rect band = *GetRubberBand();
    // Only one level is searched: the container's direct children, never their children.
    for (DesignItem* item : rubberBandContainer ? rubberBandContainer->GetChildren() : GetTopLevelItems())
        if (GetFrameRect(*item).Intersects(band) && item->GetDynamicLayout() != LayoutSaveMode::NoSave)
            SelectWindow(item);
}

// The windows follow the mouse from where they were when it was pressed.
void Design::DragWindows(Point point) {
    // A different count means that the selection has changed since the press. Looking up an item
    // without a starting rectangle would silently add a default one to the map.
    if (dragStartRects.size() != selection.size() || !dragHandle.movable)
        return;
    InvalidateSelection();
    const bool isShiftDown = Platform().IsShiftKeyDown();
    Point delta = point - *dragStart;
    // Shift keeps a move on one axis by clearing the smaller part: 12, 3 becomes 12, 0. On a tie
    // the vertical part is cleared.
    if (isShiftDown && dragHandle.IsBody())
        (std::abs(delta.m_x) < std::abs(delta.m_y) ? delta.m_x : delta.m_y) = 0;
    if (measureAnchor) {
        anchorDragged = true;
        InvalidateMeasureLabels();
    }
    for (DesignItem* item : measureAnchor ? DesignItems{measureAnchor} : selection) {
        const Rect start = dragStartRects[item];
        // The adjusted delta carries over to the next item in the loop.
        if (aid && aid->snapToGuides.GetValue())
            delta = {SnapDelta(start, Axis::X, delta.m_x), SnapDelta(start, Axis::Y, delta.m_y)};
        // A resize with Shift goes to multiples of 10: a width of 47 with a delta of 8 gives 10 *
        // (60 / 10) - 47 = 13, so the new width is 60.
        if (isShiftDown && !dragHandle.IsBody())
            delta = {RoundLength(start.GetWidth(), delta.m_x), RoundLength(start.GetHeight(), delta.m_y)};
        const auto drag = [&](Axis axis) {
            return Drag(GetSpan(start, axis), dragHandle.Get(axis), dragHandle.IsBody(), Get(delta, axis));
        };
        // Read afresh for each item, because the parent may itself be selected and already moved
        // in this loop.
        const Point origin = item->GetParent() ? item->GetParent()->GetAbsolutePosition() : Point();
        SetRect(*item, MakeRect(Axis::X, drag(Axis::X), drag(Axis::Y)).Moved(Point() - origin), dragHandle);
    }
    InvalidateSelection();
}

// A window that is dragged alone also snaps to the edges and centres of the other selected ones.
std::vector<int> Design::GetSnapPositions(Axis axis) const {
    std::vector<int> positions = GetGuides(axis).positions;
    if (measureAnchor)
        for (DesignItem* item : selection)
            if (item != measureAnchor) {
                const Span span = GetSpan(GetFrameRect(*item), axis);
                positions.insert(positions.end(), {span.first, span.GetCentre(), span.last});
            }
    return positions;
}

// The first edge wins over the last, and both over the centre.
int Design::SnapDelta(const Rect& rect, Axis axis, int delta) const {
    const Span span = GetSpan(rect, axis);
    // Resizing moves the centre by only half the delta, so distances from the centre count double.
    // With the centre at 50 and a guide at 53, the edge has to move by 6.
    const int factor = dragHandle.IsBody() ? 1 : 2;
    const auto positions = GetSnapPositions(axis);
    // Replaces the delta if it would bring the edge within reach of a position: from 100 towards
    // 110, a delta of 7 is 3 short and becomes 10. Each later match starts from the changed delta,
    // so the last one wins.
    const auto snap = [&](int from, int scale) {
        for (const int position : positions)
            if (std::abs((from - position) * scale + delta) <= snapReach)
                delta = (position - from) * scale;
    };
    snap(span.GetCentre(), factor);
    // A 0 lets both edges snap. That is meant for moving the body; on an axis that a resize
    // doesn't touch, Drag ignores the delta.
    if (dragHandle.Get(axis) >= 0)
        snap(span.last, 1);
    if (dragHandle.Get(axis) <= 0)
        snap(span.first, 1);
    return delta;
}

void Design::Hover(Point point) {
    // While placing, the cursor is a hand everywhere, and no hover target is looked up.
    if (pending == Command::Place)
        return Cursor(CursorShape::Hand).Apply();
    UpdateHoverTarget();
    DesignItem* const selected = FindSelectedAt(point);
    if (!selected)
        return Cursor::ApplyArrow();
    dragHandle = DesignHandle::Find(*selected, point);
    Cursor(GetShape(dragHandle)).Apply();
}

void Design::UpdateHoverTarget() {
    const bool isMeasuring = Platform().IsCommandKeyDown() && frame.IsMouseInside();
    DesignItem* const found = isMeasuring ? FindItemAt(Platform().GetMousePosition(frame)) : nullptr;
    // Returns early so that moving within one window causes no repainting and no new prompt.
    if (found == hoverTarget)
        return;
    // The old and the new target are each put in place in turn, so that the labels are invalidated
    // for both.
    for (DesignItem* item : {hoverTarget, found}) {
        if (!item)
            continue;
        hoverTarget = item;
        InvalidateOutline(*item);
        InvalidateMeasureLabels();
    }
    // Needed when nothing was found, because the loop skips null and leaves the old target set.
    hoverTarget = found;
    ShowPrompt();
}

} // namespace UI
