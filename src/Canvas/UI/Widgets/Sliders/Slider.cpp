/*
 * Keeps a thumb's position as a whole number of points from 0 to a range, draws track and thumb,
 * and places a text that shows the value. A new size runs OnRectChanged, which derives the range
 * from the track's length and then places the readout; SetPosition clamps against that range and
 * reports real changes. The readout is owned here but hangs on a window further up, so moving,
 * hiding, fading and dimming have to be passed on to it by hand.
 */
#include "Canvas/UI/Widgets/Sliders/Slider.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Graphics/DrawContext.h"
#include "Canvas/UI/Widgets/Sliders/SliderGroupBase.h"
#include "Canvas/UI/Widgets/Texts/Text.h"
#include "VyxBase/Property/PropertySerializer.h"

#include <algorithm>

namespace UI {

namespace {

constexpr int thumbSize = 15, horizontalReadoutWidth = 50, verticalReadoutWidth = 30;
constexpr unsigned trackColor = 0xFF888888, thumbColor = 0xFFAAAAAA, outlineColor = 0xFF000000;

} // namespace

Slider::Slider(Frame* windowFrame, Window* windowParent, String windowName, Orientation initialOrientation)
    : Window(windowFrame, windowParent, std::move(windowName)),
      orientation(initialOrientation),
      verticalAtConstruction(initialOrientation != Orientation::Horizontal) {
    layoutRect = Rect::At(0, 0, thumbSize, thumbSize);
    readout = std::make_unique<Text>(windowFrame, this, GetName() + " Readout Text", "",
                                     TextOptions{.autoSize = true, .layoutSaveMode = LayoutSaveMode::NoSave});
    // The unique_ptr is the owner, so no parent window may claim the text.
    readout->ownedByParent = false;
    readout->SetColor(outlineColor);
    AddReadoutProperties();

    // Inside a group the readout becomes the group's sibling; a slider that stands alone has it as
    // its own sibling.
    if (Window* holder = GetParent())
        MoveReadoutToParent(dynamic_cast<SliderGroupBase*>(holder) ? holder->GetParent() : holder);
    const auto follow = [this] { MoveReadoutToParent(GetParent() ? GetParent()->GetParent() : nullptr); };
    GetParentChangedSignal().Connect(*this, follow);
    GetFrameChangedSignal().Connect(*this, follow);
}

Slider::~Slider() = default;

void Slider::AddReadoutProperties() {
    if (GetFrame() && GetFrame()->GetCanvas())
        GetFrame()->GetCanvas()->GetPropertySerializer().RegisterNamedEnumType<HAlignment>("HAlignment",
                                                                                           HAlignmentNames);
    const auto follow = [this](const char* propertyName, auto reaction) {
        GetPropertyChangedSignal(propertyName).Connect(*this, reaction);
    };
    AddProperty<HAlignment>("Readout Horizontal Alignment", "HAlignment", HAlignment::Left);
    follow("Readout Horizontal Alignment", [this] { LayoutHorizontalReadout(); });
    AddProperty<unsigned>("Readout Text Color", "Color", readout->GetColor());
    follow("Readout Text Color", [this] { readout->SetColor(GetProperty<unsigned>("Readout Text Color")); });
    AddProperty<bool>("Readout Visible", "Bool", true);
    follow("Readout Visible", [this] { readout->SetVisible(GetProperty<bool>("Readout Visible")); });
    AddProperty<checked_value<float>>("Sensitivity", "Checked Float", {});
}

// A parent in another frame is refused. The readout then has no parent, and ToReadoutParent gives
// it frame coordinates.
void Slider::MoveReadoutToParent(Window* newParent) {
    if (newParent && newParent->GetFrame() == GetFrame())
        readout->SetParent(newParent, GetFrame());
    else
        readout->SetParent(nullptr, GetFrame());
}

// ---- Positions

void Slider::SetPosition(unsigned newPosition) {
    const unsigned former = std::exchange(position, std::min(newPosition, range));
    // Placed even if the thumb stays, because the readout's text and width may have changed since.
    LayoutReadout();
    if (position == former)
        return;
    // Taken before the signal, since a slot may delete the slider and Invalidate would then touch
    // freed memory.
    const auto lifetime = GetToken();
    positionChanged.Emit(position);
    if (!lifetime.expired())
        Invalidate();
}

int Slider::PositionAtPoint(Point point, bool clamp) const {
    const Rect track = GetTrackRect();
    const int along =
        orientation == Orientation::Horizontal ? point.m_x - track.left : track.bottom - point.m_y;
    // Puts the thumb's far end under the point: with a thumb of 15, a point 20 along the track
    // gives 6, and that thumb covers 6 to 20. Unclamped, a point 4 along gives -10.
    const int found = along - GetThumbLength() + 1;
    return clamp ? std::clamp(found, 0, static_cast<int>(range)) : found;
}

bool Slider::IsOnThumb(Point point) const {
    const ThumbExtents extents = GetThumbExtents();
    // Unclamped, or a point far beyond the end of the track would count as lying on a thumb that
    // stands there.
    const int distance = PositionAtPoint(point, false) - static_cast<int>(position);
    return distance >= -extents.before && distance <= extents.after && IsOnThumbShape(point);
}

// The thumb keeps its relative place.
void Slider::UpdateRange() {
    constexpr int smallest = 3;
    // A collapsed slider keeps its range and position; a range of 0 would lose the thumb's place
    // for good.
    if (GetWidth() < smallest || GetHeight() < smallest)
        return;
    const Rect track = GetTrackRect();
    const int length = orientation == Orientation::Horizontal ? track.GetWidth() : track.GetHeight();
    const auto newRange = static_cast<unsigned>(std::max(0, length - GetThumbLength()));
    if (newRange == range)
        return;
    // From 50 of 100 a new range of 200 gives 100. Whole positions lose detail: 51 of 100 becomes
    // 5 of 10, and back at 100 it is 50. The position is written directly, so positionChanged
    // stays silent and the group isn't told of a change nobody made.
    const float fraction = range == 0 ? 0 : static_cast<float>(position) / static_cast<float>(range);
    position = static_cast<unsigned>(RoundToInt(fraction * static_cast<float>(newRange)));
    range = newRange;
}

// ---- Readout

void Slider::OnRectChanged() {
    UpdateRange();
    if (orientation == Orientation::Vertical)
        readoutSize = {verticalReadoutWidth, readout->GetHeight()};
    else
        readoutSize = {horizontalReadoutWidth, readout->GetHeight() - 2};
    // Comes after readoutSize, in which a vertical slider's text is centred. A horizontal one's
    // text is placed without it; there it serves ContainsPoint.
    LayoutReadout();
}

Rect Slider::GetHorizontalReadoutRect() const {
    if (orientation != Orientation::Horizontal)
        return {};
    return Rect::At(
        {GetWidth() + readoutOffsetX, GetHeight() / 2 - readoutSize.m_yHeight / 2 + readoutOffsetY},
        readoutSize);
}

Rect Slider::GetVerticalReadoutRect() const {
    if (orientation != Orientation::Vertical)
        return {};
    return Rect::At(
        {GetWidth() / 2 - readoutSize.m_xWidth / 2 + readoutOffsetX, GetHeight() + readoutOffsetY},
        readoutSize);
}

Rect Slider::GetReadoutRect() const {
    return orientation == Orientation::Horizontal ? GetHorizontalReadoutRect() : GetVerticalReadoutRect();
}

bool Slider::ContainsPoint(Point point) const {
    return GetHitRect().Contains(point) || GetReadoutRect().Contains(point);
}

Point Slider::ToReadoutParent(Point point) const {
    // The readout isn't a child, so the point goes by way of the frame: (105, 7) in a slider at
    // (40, 30) is (145, 37), and for a parent at (10, 10) it is (135, 27).
    const Point inFrame = GetPosition() + point;
    return readout->GetParent() ? inFrame - readout->GetParent()->GetPosition() : inFrame;
}

void Slider::LayoutReadout() {
    if (orientation == Orientation::Vertical)
        LayoutVerticalReadout();
    else
        LayoutHorizontalReadout();
}

void Slider::LayoutVerticalReadout() {
    const Rect area = GetVerticalReadoutRect();
    const int width = readout->GetWidth(), height = readout->GetHeight();
    // At least 0, so a text wider than the slider grows to the right and not over what is left of
    // it.
    const Point place = ToReadoutParent({std::max(0, area.left + (area.GetWidth() - width) / 2 - 2),
                                         area.top + (area.GetHeight() - height) / 2});
    readout->SetWindowRect(place.m_x, place.m_y, width, height);
}

void Slider::LayoutHorizontalReadout() {
    if (orientation != Orientation::Horizontal)
        return;
    const int width = readout->GetWidth(), height = readout->GetHeight();
    const Point anchor = ToReadoutParent({GetWidth() + readoutOffsetX, GetHeight() / 2 + readoutOffsetY});
    int left = anchor.m_x;
    switch (GetProperty<HAlignment>("Readout Horizontal Alignment", HAlignment::Right)) {
    case HAlignment::Left: break;
    case HAlignment::Center: left -= width / 2; break;
    // The text's last point falls on the anchor: at 105, a width of 30 begins at 76.
    case HAlignment::Right: left += 1 - width; break;
    }
    readout->SetWindowRect(left, anchor.m_y - height / 2, width, height);
}

// ---- Look

void Slider::Draw(DrawContext& context) {
    // Positions grow upwards in a vertical slider but y grows downwards: at height 100 and
    // position 0 the thumb's top is at 85.
    const int start = static_cast<int>(position);
    const Rect thumb = orientation == Orientation::Horizontal
                           ? Rect::At(start, 0, thumbLength, GetHeight())
                           : Rect::At(0, GetHeight() - start - thumbLength, GetWidth(), thumbLength);
    for (const auto& [area, fill] : {std::pair(GetClientRect(), trackColor), {thumb, thumbColor}}) {
        context.DrawRect(area, ShapeStyle::Filled, fill, GetEffectiveAlpha());
        context.DrawRect(area, ShapeStyle::Outline, outlineColor, GetEffectiveAlpha());
    }
}

Rect Slider::GetFocusRect() const {
    if (GetProperty<checked_value<Rect>>("Focus Rect Override"))
        return Window::GetFocusRect();
    return GetTrackRect().Moved(GetPosition());
}

// The readout is hidden and shown with the slider, although it isn't its child.
void Slider::OnHide() {
    // Remembered, so that OnShow doesn't bring back a readout that was already hidden by its
    // property.
    showsReadoutAgain = readout->IsVisible();
    readout->Hide();
}

void Slider::OnShow() {
    if (std::exchange(showsReadoutAgain, false))
        readout->Show();
}

void Slider::OnAlphaChanged() { readout->SetAlpha(GetAlpha()); }

// A disabled group already dims its slider.
void Slider::OnEnableChanged() {
    const bool isDimmedByGroup = dynamic_cast<SliderGroupBase*>(GetParent()) && !GetParent()->IsEnabled();
    SetGroupAlpha(IsEnabled() || isDimmedByGroup ? 255 : GetDisabledAlpha());
    // The readout stands outside the group and gets none of its dimming, so it is dimmed here in
    // either case.
    readout->SetGroupAlpha(IsEnabled() ? 255 : GetDisabledAlpha());
}

} // namespace UI
