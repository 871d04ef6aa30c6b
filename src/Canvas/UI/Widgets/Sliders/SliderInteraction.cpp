// What a slider does with mouse and keys, and how its readout is edited.
#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/KeyCode.h"
#include "Canvas/UI/Native/PlatformSupport.h"
#include "Canvas/UI/Text/Font.h"
#include "Canvas/UI/Widgets/Common/InlineEdit.h"
#include "Canvas/UI/Widgets/Sliders/Slider.h"
#include "Canvas/UI/Widgets/Texts/Text.h"

#include <algorithm>
#include <cstdlib>

namespace UI {

namespace {

constexpr unsigned editFontId = 4;

// Emits one signal after the other, as long as the slider is there.
bool EmitAll(const Slider& slider, std::initializer_list<Signal<>*> signals) {
    // The signals are members of the slider and vanish with it, so the token is checked after each
    // one, the last included. On false a caller must not touch the slider any more.
    const auto lifetime = slider.GetToken();
    for (auto* signal : signals) {
        signal->Emit();
        if (lifetime.expired())
            return false;
    }
    return true;
}

// Lets a press beside the track count as one at its nearest edge: with a rect from 10 to 110, an x
// of 150 becomes 110.
Point ClampInto(const Rect& rect, Point point) {
    return {std::max(rect.left, std::min(point.m_x, rect.right)),
            std::max(rect.top, std::min(point.m_y, rect.bottom))};
}

} // namespace

// ---- Thumb

// Snaps to the nearest position; of two equally near ones, to the later in the list.
unsigned Slider::Snap(int wanted) const {
    if (snapPositions.empty())
        return static_cast<unsigned>(std::max(0, wanted));
    // Compared as signed numbers; an unsigned difference would wrap for candidates below the
    // wanted position.
    const auto getDistance = [wanted](unsigned candidate) {
        return std::abs(static_cast<int>(candidate) - wanted);
    };
    // min_element returns the first of equal elements, so walking backwards finds the later one:
    // with 10 and 20 in the list, 15 snaps to 20.
    return *std::ranges::min_element(snapPositions.rbegin(), snapPositions.rend(), {}, getDistance);
}

// False once the slider is gone.
bool Slider::MoveThumb(unsigned wanted) {
    const auto lifetime = GetToken();
    const unsigned former = position;
    SetPosition(wanted);
    // The signal carries the position as SetPosition left it, and is skipped if the wanted one was
    // already there.
    if (!lifetime.expired() && wanted != former)
        userPositionChanged.Emit(position);
    return !lifetime.expired();
}

void Slider::TakeFocus() {
    if (GetFrame())
        GetFrame()->SetFocus(this);
}

// ---- Mouse

bool Slider::OnMouseDown(Point point, unsigned flags) {
    return !(ignoreShiftClicks && (flags & InputFlag::Shift)) && HandleMousePress(point);
}

bool Slider::HandleMousePress(Point point) {
    const auto& platform = Native::GetPlatformSupportFactory();
    // Option with Shift counts as an ordinary press unless Control is held too.
    if (platform.IsOptionKeyDown() && (!platform.IsShiftKeyDown() || platform.IsControlKeyDown())) {
        EmitAll(*this, {&optionClicked, &pressHandled, &mouseHandled});
        return true;
    }
    const auto lifetime = GetToken();
    // A press here only takes the focus and starts no drag; a double click on it opens the editor.
    if (GetHorizontalReadoutRect().Contains(point)) {
        TakeFocus();
        if (!lifetime.expired())
            EmitAll(*this, {&pressHandled, &mouseHandled});
        return true;
    }
    // The vertical readout acts as part of the thumb, so it can be dragged.
    const bool grabsThumb = GetVerticalReadoutRect().Contains(point) || IsOnThumb(point);
    if (!grabsThumb && !GetHitRect().Contains(point)) {
        EmitAll(*this, {&pressHandled, &mouseHandled});
        return true;
    }
    const int pressPosition = PositionAtPoint(point, false);
    if (GetFrame())
        GetFrame()->SetCapture(this);
    if (!lifetime.expired())
        TakeFocus();
    if (lifetime.expired())
        return true;
    dragging = true;
    // Emitted before the thumb can jump, so that the first change already lies within the gesture.
    if (!EmitAll(*this, {&gestureStarted, &pressHandled}))
        return true;
    if (grabsThumb) {
        // Keeps the thumb from jumping to the mouse: pressed at 42 with the thumb at 40, the
        // offset is 2, and OnMouseMove takes it off again.
        grabOffset = pressPosition - static_cast<int>(position);
    } else {
        grabOffset = 0;
        if (!MoveThumb(Snap(PositionAtPoint(ClampInto(GetTrackRect(), point), true))))
            return true;
    }
    // Set last, after a possible jump. Until then OnMouseMove moves nothing, even if a slot lets a
    // move through while dragging is already true.
    startPosition = position;
    Invalidate();
    mouseHandled.Emit();
    return true;
}

bool Slider::OnMouseMove(Point point, unsigned flags) {
    if (!dragging)
        return false;
    // A slot may delete the slider or end the drag, so the state is checked again before use.
    if (!EmitAll(*this, {&mouseHandled}) || !dragging || !startPosition)
        return true;
    // On a vertical slider the offset is added, because y runs against the positions there.
    const Point grabbed =
        orientation == Orientation::Horizontal ? point - Point{grabOffset, 0} : point + Point{0, grabOffset};
    const int way = PositionAtPoint(grabbed, false) - static_cast<int>(*startPosition);
    const auto sensitivity = GetProperty<checked_value<float>>("Sensitivity");
    // These two branches leave the thumb alone and report the start with the whole distance from
    // it; SliderGroup::OnSliderFineStep works with such a pair.
    if ((flags & InputFlag::Command) && snapPositions.empty()) {
        relativeDrag.Emit(*startPosition, way);
    } else if (sensitivity && *sensitivity != 0) {
        // Cut towards zero: a way of 10 at a sensitivity of 0.25 gives 2.
        relativeDrag.Emit(*startPosition, static_cast<int>(static_cast<float>(way) * *sensitivity));
    } else if (MoveThumb(Snap(PositionAtPoint(grabbed, true)))) {
        // The start moves along, so that pressing Command in the middle of a drag goes on from the
        // thumb and not from where the press began.
        startPosition = position;
    }
    return true;
}

// Also called when another window has taken the mouse.
bool Slider::OnMouseUp(Point, unsigned) {
    // Cleared before the capture is released, because losing it can lead back here; the second
    // call then does nothing.
    if (!std::exchange(dragging, false))
        return true;
    if (GetFrame() && GetFrame()->GetCaptureWindow() == this)
        GetFrame()->ReleaseCapture();
    grabOffset = 0;
    startPosition.reset();
    // The drag's state is already reset, so slots see a slider at rest.
    if (EmitAll(*this, {&mouseReleased, &gestureEnded}))
        Invalidate();
    return true;
}

bool Slider::OnDoubleClick(Point point, unsigned flags) {
    if (ignoreShiftClicks && (flags & InputFlag::Shift))
        return false;
    if (GetReadoutRect().Contains(point))
        EditReadout();
    else
        doubleClicked.Emit();
    return true;
}

bool Slider::OnRightMouseDown(Point, unsigned) {
    rightPressed.Emit();
    // False leaves the press open to further handling after the signal.
    return false;
}

// ---- Keys

bool Slider::OnKeyDown(unsigned keyCode, unsigned flags, bool repeat) {
    if (std::ranges::count(ignoredKeys, keyCode) != 0)
        return false;
    const bool hasOption = Native::GetPlatformSupportFactory().IsOptionKeyDown();
    constexpr unsigned others = InputFlag::Control | InputFlag::Shift | InputFlag::Command;
    // With a modifier these keys fall through to the switch, which doesn't know them and returns
    // false.
    if ((keyCode == KeyCode::Enter || keyCode == KeyCode::F2) && !hasOption && !(flags & others)) {
        if (GetReadoutRect().IsEmpty())
            editKeyWithoutReadout.Emit();
        else
            EditReadout();
        return true;
    }
    // Plain arrows give 1, with Shift 2, with Command 0, with both 1. Page keys add one more. The
    // group turns the size into a power of ten.
    unsigned size = (flags & InputFlag::Shift) && !hasOption ? 2 : 1;
    if (flags & InputFlag::Command)
        --size;
    switch (keyCode) {
    case KeyCode::Left:
    case KeyCode::Down: stepRequested.Emit(false, size, repeat); return true;
    case KeyCode::Up:
    case KeyCode::Right: stepRequested.Emit(true, size, repeat); return true;
    case KeyCode::PageUp: stepRequested.Emit(true, size + 1, repeat); return true;
    case KeyCode::PageDown: stepRequested.Emit(false, size + 1, repeat); return true;
    // An empty size asks for the end of the range. On a slider built vertical, End leads down and
    // Home up.
    case KeyCode::End: stepRequested.Emit(!verticalAtConstruction, {}, repeat); return true;
    case KeyCode::Home: stepRequested.Emit(verticalAtConstruction, {}, repeat); return true;
    default: return false;
    }
}

// Sent for every key, whether or not it made a step; SliderGroup::OnSliderKeyUp sorts that out.
bool Slider::OnKeyUp(unsigned, unsigned) {
    keyReleased.Emit();
    return true;
}

// ---- Readout

void Slider::EditReadout() {
    if (!IsEnabled()) // the readout may still take clicks
        return;
    const EditPlacement placement = GetReadoutEditPlacement();
    // The override can hold more decimals than the readout has room for.
    String text = editTextOverride ? *editTextOverride : readout->GetText();
    const auto result = EditInline(*this, text,
                                   {.centre = placement.centre,
                                    .width = placement.width,
                                    .refusedCharacters = GetReadoutEditRejectedCharacters(),
                                    .alignment = static_cast<int>(editAlignment)});
    // From here on no member may be used, not even to get a token.
    if (result == InlineEditResult::ControlIsGone)
        return;
    const auto lifetime = GetToken();
    if (result == InlineEditResult::Accepted)
        readoutEdited.Emit(text);
    // The focus comes back whether the text was accepted or not.
    if (!lifetime.expired())
        TakeFocus();
}

Slider::EditPlacement Slider::GetReadoutEditPlacement() const {
    const Font* font =
        GetFrame() && GetFrame()->GetCanvas() ? GetFrame()->GetCanvas()->GetFont(editFontId) : nullptr;
    const auto getWidth = [&](int usual) {
        // Only an override is measured, as it may be longer than the readout's area; without one,
        // or without a font, the usual width holds.
        return editTextOverride && font
                   ? font->GetStringWidth(*editTextOverride, GetFrame()->GetScaleFactor())
                   : usual;
    };
    const auto [areaWidth, areaHeight] = readoutSize;
    if (orientation == Orientation::Vertical) {
        const Rect area = GetVerticalReadoutRect();
        const int width = getWidth(area.GetWidth());
        // Half the width is added to a fixed left edge, so a longer text grows to the right only.
        return {width, {area.left - 1 + width / 2, area.top - 1 + area.GetHeight() / 2}};
    }
    // For a readout of 60 by 16 in a slider 200 wide without offsets, the usual width is 46, left
    // is 154 and the centre's x is 174.
    const int width = getWidth(areaWidth + 2 - areaHeight);
    const int left = GetWidth() - 2 - areaWidth + areaHeight + readoutOffsetX;
    const int top = GetHeight() - areaHeight + readoutOffsetY;
    return {width, {left + width / 2 - 3, top + areaHeight / 2}};
}

// All characters that aren't part of a number; none where any text may be typed.
std::vector<char> Slider::GetReadoutEditRejectedCharacters() const {
    // Takes an int, because a plain char may be signed and would make codes above 127 negative.
    const auto isAllowed = [](int code) {
        constexpr std::pair<int, int> allowed[] = {{0, 8},     {14, 31},   {44, 46},   {48, 57},
                                                   {127, 159}, {178, 179}, {185, 185}, {188, 190}};
        return std::ranges::any_of(
            allowed, [code](const auto& codes) { return code >= codes.first && code <= codes.second; });
    };
    std::vector<char> rejected;
    for (int code = 0; code < 255 && !acceptsAnyText; ++code)
        if (!isAllowed(code))
            rejected.push_back(static_cast<char>(code));
    return rejected;
}

} // namespace UI
