// Which windows are selected, and where they are.
#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Design/Design.h"
#include "Canvas/UI/Design/DesignAid.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Image.h"
#include "Canvas/UI/Native/PlatformSupport.h"
#include "Canvas/UI/Text/Font.h"
#include "Canvas/UI/Window.h"

#include <algorithm>
#include <cmath>

namespace UI {

String Design::JoinNames(const DesignItems& items) {
    String names = "";
    for (std::size_t i = 0; i < items.size(); ++i) {
        if (i > 0)
            names += items.size() == 2 ? " and " : i + 1 == items.size() ? ", and " : ", ";
        names += items[i]->GetDisplayName();
    }
    return names;
}

DesignItems Design::GetTopLevelItems() const {
    DesignItems items;
    for (const Window* window : frame.GetTopLevelWindows())
        if (window && window->GetDesignInterface())
            items.push_back(window->GetDesignInterface());
    return items;
}

bool Design::IsSelected(DesignItem* item) const {
    return std::ranges::find(selection, item) != selection.end();
}

// Adds to the selection without clearing it; callers that want a single window call ClearSelection
// before. Null and already selected items are ignored.
void Design::SelectWindow(DesignItem* item) {
    if (!item || IsSelected(item))
        return;
    selection.push_back(item);
    // Keeps the rect from the first time the item was selected. TakeSnapshot goes through this
    // map, so an item missing from it would be missing from undo.
    originalRects.try_emplace(item, item->GetRect());
    OnSelectionChanged();
}

void Design::SetSelection(const DesignItems& items) {
    Run([&] {
        // Items are added directly instead of through SelectWindow, so that the change is
        // announced once. Announced one by one, the selection would have size 1 after the first
        // item, and a pending Reparent would take that item as the new parent.
        ClearSelection();
        for (DesignItem* item : items)
            if (!IsSelected(item)) {
                selection.push_back(item);
                originalRects.try_emplace(item, item->GetRect());
            }
        OnSelectionChanged();
    });
}

// Repaints before clearing, as InvalidateSelection finds the outlines through the selection. The
// change isn't announced here: callers do that through OnSelectionChanged, directly or by way of
// SelectWindow.
void Design::ClearSelection() {
    InvalidateSelection();
    selection.clear();
}

void Design::Deselect() {
    ClearSelection();
    OnSelectionChanged();
}

void Design::DeselectAll() {
    for (Guides& list : guides)
        list.selected.clear();
    Deselect();
    RefreshGuides();
}

void Design::OnSelectionChanged() {
    if (selection.size() == 1 && pending == Command::Reparent)
        ReparentTo(*selection[0]);
    if (aid) {
        if (!selection.empty())
            aid->SetDesignFrame(selection[0]->GetFrame());
        aid->selectedWindows = selection;
        aid->UpdateStatus();
        aid->selectionChanged.Emit();
    }
    InvalidateSelection();
}

// Windows made by code stay where they are, and so do those that contain the new parent.
void Design::ReparentTo(DesignItem& parent) {
    // Reset first, so that a selection change during the moves can't start the command again.
    pending.reset();
    InvalidateOutline(parent);
    bool hasMoved = false;
    for (DesignItem* candidate : DesignItems(reparentCandidates)) {
        bool containsParent = false;
        // Starts at the new parent itself and climbs to the top, so the parent isn't moved into
        // itself or into a window below it.
        for (DesignItem* item = &parent; item; item = item->GetParent())
            containsParent |= item == candidate;
        if (!candidate->IsCreatedByFactory() || containsParent)
            continue;
        MoveInto(parent, *candidate);
        SetRect(*candidate, candidate->GetRect());
        hasMoved = true;
    }
    if (!hasMoved)
        return;
    ShowMessage("Reparented " + JoinNames(reparentCandidates));
    if (aid)
        aid->reparented.Emit();
}

// Toolkit views leave the frame while they move.
void Design::MoveInto(DesignItem& parent, DesignItem& item) {
    // Entries gathered in movingWindows are judged only once AddChild has returned: a window that
    // is then gone or in another frame is forgotten, one that merely left for a moment is kept.
    movingWindows.emplace();
    parent.AddChild(&item);
    const auto moved = std::exchange(movingWindows, std::nullopt);
    for (const auto& [known, window] : *moved)
        if (!window.Get() || window.Get()->GetFrame() != &frame)
            Forget(known);
}

void Design::SelectSibling(bool forward) {
    DesignItem* const parent = selection.empty() ? nullptr : selection[0]->GetParent();
    const DesignItems candidates = parent ? parent->GetChildren() : GetTopLevelItems();
    const std::size_t count = candidates.size();
    if (count == 0)
        return;
    std::size_t index = count;
    if (!selection.empty())
        index = static_cast<std::size_t>(std::ranges::find(candidates, selection[0]) - candidates.begin());
    // Wraps at both ends: with three siblings, forward from index 2 gives (2 + 1) % 3 = 0, and
    // back from 0 gives 2.
    const std::size_t next = forward ? (index + 1) % count : index > 0 ? index - 1 : count - 1;
    ClearSelection();
    SelectWindow(candidates[next]);
}

void Design::SelectFirstChild() {
    const DesignItems candidates = selection.empty() ? GetTopLevelItems() : selection[0]->GetChildren();
    if (candidates.empty())
        return;
    ClearSelection();
    SelectWindow(candidates[0]);
}

void Design::SelectParent() {
    DesignItem* const parent = selection.empty() ? nullptr : selection[0]->GetParent();
    if (!parent)
        return;
    ClearSelection();
    SelectWindow(parent);
}

void Design::SetRect(DesignItem& item, const Rect& wanted, DesignHandle handle) {
    // Has to come before the item moves, as it repaints the old place.
    InvalidateOutline(item);
    const bool isFree = Native::GetPlatformSupportFactory().IsOptionKeyDown();
    DesignItem* const parent = item.GetParent();
    const Rect room = parent && !isFree ? parent->GetRect() : Rect::At({}, frame.GetSize());
    // The frame's top left corner in the parent's coordinates: {-40, -10} for a parent at {40,
    // 10}.
    const Point origin = parent ? Point() - parent->GetAbsolutePosition() : Point();
    const auto fit = [&](Axis axis) {
        auto [first, last] = GetSpan(wanted, axis);
        // An edge dragged past the opposite one stops there, leaving one pixel: 50 to 30 becomes
        // 30 to 30 if the first edge was dragged, else 50 to 50.
        if (first > last)
            (handle.Get(axis) < 0 ? first : last) = handle.Get(axis) < 0 ? last : first;
        const int length = Span{first, last}.GetLength();
        const int space = GetSpan(room, axis).GetLength();
        // Without the option key the start is 0, or more when the parent begins outside the frame:
        // a parent at -15 gives 15, the first position that lies in the frame.
        const int start = isFree ? Get(origin, axis) : std::max(Get(origin, axis), 0);
        // Resizing keeps the start and cuts the length: with a start of 0 and a space of 100, 80
        // to 129 becomes 80 to 99.
        if (!handle.IsBody()) {
            first = std::max(start, std::min(first, space - 1));
            return Span{first, WrapAdd(first, std::max(1, std::min(length, space - first)) - 1)};
        }
        // Moving keeps the length where it fits and shifts the start instead: 80 to 129 becomes 50
        // to 99 in the same space.
        const int fitting = std::max(1, std::min(length, space));
        first = first < start ? start : std::min(first, space - fitting);
        return Span{first, WrapAdd(first, fitting - 1)};
    };
    // Parents with a flex layout place their children themselves.
    if (!parent || parent->GetChildLayoutMode() != DesignItem::FlexLayout)
        item.SetRect(MakeRect(Axis::X, fit(Axis::X), fit(Axis::Y)));
    OnGeometryChanged();
}

void Design::SetSelectedGeometry(const std::array<std::optional<int>, 4>& typed) {
    constexpr std::int64_t limit = 1'000'000; // far beyond any screen
    const auto& [left, top, width, height] = typed;
    if (selection.empty()) {
        for (const Axis axis : bothAxes)
            if (const auto position = axis == Axis::X ? left : top)
                MoveSelectedGuidesTo(*position, axis);
        return;
    }
    Point corner = selection[0]->GetRect().GetPosition();
    for (DesignItem* item : selection)
        corner = {std::min(corner.m_x, item->GetRect().left), std::min(corner.m_y, item->GetRect().top)};
    PushUndoSnapshot();
    // The typed position is where the selection's top left corner goes, and the windows keep their
    // distance from it: with windows at 10 and 30, typing 50 asks for 50 and 70. A typed length
    // applies to each window. The 64-bit sums and the limit keep large numbers from overflowing an
    // int.
    const auto place = [=](Span span, std::optional<int> position, int first, std::optional<int> length) {
        const std::int64_t start = std::int64_t{span.first} + position.value_or(first) - first;
        const std::int64_t end = start + length.value_or(span.GetLength()) - 1;
        return Span{static_cast<int>(std::clamp(start, -limit, limit)),
                    static_cast<int>(std::clamp(end, -limit, limit))};
    };
    for (DesignItem* item : DesignItems(selection)) {
        const Rect rect = item->GetRect();
        SetRect(*item, MakeRect(Axis::X, place(GetSpan(rect, Axis::X), left, corner.m_x, width),
                                place(GetSpan(rect, Axis::Y), top, corner.m_y, height)));
    }
}

void Design::OnGeometryChanged() {
    currentRects.clear();
    allCurrentRects.clear();
    if (aid)
        aid->UpdateStatus();
    InvalidateMeasureLabels();
    InvalidateSelection();
    ShowPrompt();
}

// Undo.

Design::GeometrySnapshot Design::TakeSnapshot() const {
    GeometrySnapshot snapshot;
    // Covers windows that were selected before and no longer are, so undo restores their places
    // too.
    for (const auto& [item, rect] : originalRects)
        snapshot[item] = {item->GetRect(), IsSelected(item)};
    return snapshot;
}

// To be called before a change, as it records the present state. A new change makes the redo steps
// obsolete.
void Design::PushUndoSnapshot() {
    undoStack.push_back(TakeSnapshot());
    redoStack.clear();
}

// Serves undo and redo alike: the present state goes onto one stack before the last state of the
// other is applied, so the step can be reversed.
void Design::SwapGeometry(GeometrySnapshots& from, GeometrySnapshots& to) {
    if (from.empty())
        return;
    to.push_back(TakeSnapshot());
    const GeometrySnapshot snapshot = std::move(from.back());
    from.pop_back();
    ClearSelection();
    for (const auto& [item, geometry] : snapshot) {
        InvalidateOutline(*item);
        item->SetRect(geometry.rect);
        if (geometry.isSelected)
            SelectWindow(item);
    }
    // SelectWindow announces too, but it isn't called if the snapshot has no selected window.
    OnSelectionChanged();
}

// Guides and the picture below.

Span Design::GetFrameSpan(Axis axis) const { return GetSpan(Rect::At({}, frame.GetSize()), axis); }

Rect Design::GetStrip(Axis axis, Span along) const {
    return MakeRect(axis, along, GetFrameSpan(GetOther(axis)));
}

std::vector<int> Design::GetSelectedGuidePositions(Axis axis) const {
    std::vector<int> positions;
    for (const std::size_t index : GetGuides(axis).selected)
        positions.push_back(GetGuides(axis).positions[index]);
    std::ranges::sort(positions);
    return positions;
}

void Design::MoveSelectedGuidesTo(int position, Axis axis) {
    const auto selected = GetSelectedGuidePositions(axis);
    if (selected.empty())
        return;
    InvalidateGuides();
    // The lowest selected guide goes to position and the others keep their distance: 100 and 150
    // moved to 20 become 20 and 70. Each is clamped on its own, so guides can meet at the frame's
    // edge.
    const std::int64_t offset = std::int64_t{position} - selected[0];
    for (const std::size_t index : GetGuides(axis).selected) {
        int& guide = GetGuides(axis).positions[index];
        guide = static_cast<int>(std::clamp<std::int64_t>(guide + offset, 0, GetFrameSpan(axis).GetLength()));
    }
    RefreshGuides();
}

void Design::DeleteSelectedGuides() {
    InvalidateGuides();
    for (Guides& list : guides) {
        // Goes from the highest index down, as an erase shifts the guides behind it: of 1 and 3,
        // erasing 1 first would turn 3 into 2.
        for (auto index = list.selected.rbegin(); index != list.selected.rend(); ++index)
            list.positions.erase(list.positions.begin() + static_cast<std::ptrdiff_t>(*index));
        list.selected.clear();
        list.dragged.reset();
    }
    RefreshGuides();
}

void Design::RefreshGuides() {
    if (aid)
        aid->UpdateStatus();
    InvalidateGuides();
}

void Design::SetGuideImage(std::shared_ptr<Image> image) {
    for (const auto& shown : {guideImage, image})
        if (shown)
            Invalidate(Rect::At({}, shown->GetSize()));
    guideImage = std::move(image);
}

void Design::SetGuideImageOpacity(float percent) {
    // NaN and negative values fail the comparison and give 0, and anything above 100 gives 1, so
    // the result fits a byte: 50 becomes 128.
    const float share = percent > 0 ? std::min(percent / 100, 1.f) : 0; // settings may hold anything
    guideImageAlpha = static_cast<std::uint8_t>(std::lround(share * 255));
    if (guideImage)
        Invalidate(Rect::At({}, guideImage->GetSize()));
}

// Repainting.

void Design::Invalidate(const Rect& area) const { frame.InvalidateRect(nullptr, area, true); }

void Design::InvalidateOutline(DesignItem& item) const {
    const Rect rect = GetFrameRect(item);
    // Five pixels out cover the outline and its squares; the extension lines cross the frame and
    // need strips of their own.
    Invalidate(rect.Inset(-5));
    for (const Axis axis : bothAxes) {
        const Span span = GetSpan(rect, axis);
        const auto strip = [&](int position) { Invalidate(GetStrip(axis, {position, position})); };
        if (showCenterLines)
            strip(span.GetCentre());
        if (showEdgeLines) {
            strip(span.first);
            strip(span.last);
        }
    }
}

void Design::InvalidateSelection() const {
    for (DesignItem* item : selection)
        InvalidateOutline(*item);
}

std::optional<Rect> Design::GetRubberBand() const {
    if (!rubberBandStart)
        return std::nullopt;
    // Joins two one-pixel rects, so both end points belong to the band whichever way the pointer
    // went: x from 10 to 4 gives 4 to 10, a width of 7.
    return Rect::At(*rubberBandStart, {1, 1}).United(Rect::At(rubberBandEnd, {1, 1}));
}

void Design::InvalidateRubberBand() const {
    const auto band = GetRubberBand();
    if (!band)
        return;
    const int centre = GetSpan(*band, Axis::X).GetCentre();
    Invalidate(*band);
    // Room for a label of up to 104 pixels, which is 100 of text plus the 4 that DrawRubberBand
    // adds.
    Invalidate({centre - 52, centre + 51, band->bottom + 2, band->bottom + 14});
}

void Design::InvalidateMeasureLabels() const {
    if (!measureAnchor && !hoverTarget)
        return;
    std::optional<Rect> around;
    const auto include = [&around](DesignItem* item) {
        if (item)
            around = around ? around->United(GetFrameRect(*item)) : GetFrameRect(*item);
    };
    for (DesignItem* item : selection)
        include(item);
    include(hoverTarget);
    include(measureAnchor);
    const int margin = 5 + frame.GetCanvas()->GetFont(1)->GetHeight();
    Invalidate({around->left - 30, around->right + 30, around->top - margin, around->bottom + margin});
}

void Design::InvalidateGuides() const {
    // Two pixels to each side cover the squares on selected guides.
    for (const Axis axis : bothAxes)
        for (const int position : GetGuides(axis).positions)
            Invalidate(GetStrip(axis, {position - 2, position + 2}));
}

} // namespace UI
