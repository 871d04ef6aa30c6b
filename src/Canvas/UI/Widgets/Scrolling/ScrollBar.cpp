/*
 * Turns presses, drags, wheel steps and held buttons into a position within a range, and keeps the
 * thumb's length and offset in line with it. All of this input ends in MoveTo, which limits the
 * position, updates the thumb and then emits the signal. The pressed part, the grab offset and the
 * timer describe one press, from OnMouseDown to OnMouseUp. Both the mouse and the timer find the
 * touched part through FindPart.
 */
#include "Canvas/UI/Widgets/Scrolling/ScrollBar.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Native/PlatformSupport.h"

#include <algorithm>
#include <cmath>

namespace UI {

ScrollBar::ScrollBar(Frame* windowFrame, Window* windowParent, String windowName, Orientation barOrientation)
    : Window(windowFrame, windowParent, std::move(windowName)), orientation(barOrientation) {}

// The thumb.
void ScrollBar::SetRange(const Range& newRange) {
    if (newRange == range)
        return;
    // No PositionChanged from here, so a listener of that signal can set the range without
    // starting a loop.
    range = newRange;
    UpdateThumb();
}

int ScrollBar::GetTrackLength() const {
    const Rect track = GetTrackRect();
    return orientation == Orientation::Horizontal ? track.GetWidth() : track.GetHeight();
}

int ScrollBar::ComputeThumbLength() const {
    const int track = GetTrackLength();
    // With nothing to scroll by, the thumb fills the track.
    if (!range.IsValid() || range.page <= 0)
        return track;
    const float page = static_cast<float>(range.page);
    // Converted before subtracting, since the difference of two ints can overflow. For 0 to 99
    // with a page of 25 the whole is 125, and a track of 200 gets a thumb of 40.
    const float whole = static_cast<float>(range.maximum) - static_cast<float>(range.minimum) + 1 + page;
    const int length = RoundToInt(page * static_cast<float>(track) / whole);
    const int shortest = GetMinimumThumbLength();
    // The shortest length wins even over the track, so the thumb can be longer than its track.
    // That is why OnMouseMove checks for room.
    return shortest > length ? shortest : std::min(length, track);
}

void ScrollBar::UpdateThumb() {
    thumbLength = thumbOffset = 0;
    if (range.IsValid()) {
        thumbLength = ComputeThumbLength();
        const float extent = static_cast<float>(range.maximum) - static_cast<float>(range.minimum);
        // Guards the division when minimum and maximum are equal. Otherwise position 33 of 0 to
        // 99, with a track of 200 and a thumb of 40, gives 33 / 99 * 160, rounded to 53.
        if (extent > 0)
            thumbOffset =
                RoundToInt((static_cast<float>(range.position) - static_cast<float>(range.minimum)) / extent *
                           static_cast<float>(GetTrackLength() - thumbLength));
    }
    Invalidate(GetTrackRect());
}

// Callers add a step to the position in 64 bits, so the sum can't overflow before it is limited.
// The inner max keeps the upper bound from falling below the lower one, which std::clamp doesn't
// allow.
void ScrollBar::MoveTo(std::int64_t newPosition) {
    const int limited = static_cast<int>(
        std::clamp<std::int64_t>(newPosition, range.minimum, std::max(range.minimum, range.maximum)));
    if (limited == range.position)
        return;
    range.position = limited;
    UpdateThumb();
    // Emitted last, when position and thumb already agree, as a listener may read or change them.
    PositionChanged(limited);
}

// The mouse.
int ScrollBar::GetOffset(Point point) const {
    const Rect track = GetTrackRect();
    return orientation == Orientation::Horizontal ? point.m_x - track.left : point.m_y - track.top;
}

ScrollBar::Part ScrollBar::FindPart(Point point) const {
    if (GetDecrementArrowRect().Contains(point))
        return Part::DecrementArrow;
    if (GetIncrementArrowRect().Contains(point))
        return Part::IncrementArrow;
    if (!GetTrackRect().Contains(point))
        return Part::None;
    // Both ends belong to the thumb: offset 53 and length 40 cover 53 to 92.
    const int offset = GetOffset(point), last = thumbOffset + thumbLength - 1;
    return offset >= std::min(thumbOffset, last) && offset <= std::max(thumbOffset, last) ? Part::Thumb
                                                                                          : Part::Track;
}

// A tenth of a page for an arrow, a page towards the mouse for the track.
int ScrollBar::GetStep(Part part, int offset) const {
    switch (part) {
    case Part::DecrementArrow: return -(range.page / 10);
    case Part::IncrementArrow: return range.page / 10;
    case Part::Track: return offset < thumbOffset ? -range.page : range.page;
    default: return 0;
    }
}

bool ScrollBar::OnMouseDown(Point point, unsigned) {
    const Part part = FindPart(point);
    const bool isArrow = part == Part::DecrementArrow || part == Part::IncrementArrow;
    const bool isHigh = part == Part::IncrementArrow;
    if (part == Part::None)
        return true;
    // Without a valid range the arrows still report presses, but nothing is captured and no timer
    // starts.
    if (!range.IsValid()) {
        if (isArrow)
            EndArrowPressed(isHigh);
        return true;
    }
    // Changing the capture can run other code that destroys the bar.
    const auto alive = GetToken();
    if (GetFrame())
        GetFrame()->SetCapture(this);
    if (alive.expired())
        return true;
    pressed = part;
    // Remembers where in the thumb the mouse took hold, so that the thumb doesn't jump to the
    // pointer on the first move.
    grabOffset = part == Part::Thumb ? GetOffset(point) - thumbOffset : 0;
    Invalidate();
    if (part == Part::Thumb)
        return true;
    StopTimer();
    // A single longer wait comes first; OnTimer then starts the steady repeat.
    StartTimer(GetRepeatDelay(), true);
    // An arrow pressed at the end of the range reports that instead of moving.
    if (isArrow && (isHigh ? range.position >= range.maximum : range.position <= range.minimum))
        EndArrowPressed(isHigh);
    else
        MoveTo(std::int64_t(range.position) + GetStep(part, GetOffset(point)));
    return true;
}

bool ScrollBar::OnMouseMove(Point point, unsigned) {
    const int room = GetTrackLength() - thumbLength;
    if (pressed == Part::Thumb && range.minimum < range.maximum && room > 0) {
        const float extent = static_cast<float>(range.maximum) - static_cast<float>(range.minimum);
        // The share of the free room that the thumb has covered. With a room of 160, the mouse at
        // 90 and a grab offset of 10 it is 0.5, which in a range of 0 to 100 gives 50. Beyond the
        // track it leaves 0 to 1, and MoveTo limits the result.
        const float part = static_cast<float>(GetOffset(point) - grabOffset) / static_cast<float>(room);
        MoveTo(RoundToInt(extent * part + static_cast<float>(range.minimum)));
    }
    return true;
}

bool ScrollBar::OnMouseUp(Point, unsigned) {
    // Even if the range has become invalid meanwhile, or the bar would keep the mouse.
    if (GetFrame() && GetFrame()->GetCaptureWindow() == this)
        GetFrame()->ReleaseCapture();
    pressed = Part::None;
    StopTimer();
    Invalidate();
    return true;
}

bool ScrollBar::OnScrollSteps(Point, int steps, unsigned flags) {
    constexpr float notch = -120, coarse = 10, fine = 3;
    if (!range.IsValid())
        return true;
    // 120 steps move back by one wheelStep, and -120 move forward by one. Shift makes that ten
    // times as far, Command a third.
    float distance = static_cast<float>(steps) / notch * wheelStep;
    if (flags & InputFlag::Shift)
        distance *= coarse;
    if (flags & InputFlag::Command)
        distance /= fine;
    MoveTo(RoundToInt(static_cast<float>(range.position) + distance));
    return true;
}

// Held presses.
void ScrollBar::StartTimer(unsigned milliseconds, bool oneShot) {
    if (GetFrame() && GetFrame()->GetCanvas())
        timer = GetFrame()->GetCanvas()->SetTimer(this, milliseconds, oneShot);
    timerRepeats = !oneShot;
}

void ScrollBar::StopTimer() {
    if (timer && GetFrame() && GetFrame()->GetCanvas())
        GetFrame()->GetCanvas()->KillTimer(*timer);
    timer.reset();
}

void ScrollBar::OnTimer(unsigned timerId) {
    // Ignores a tick of a timer that was stopped or replaced.
    if (timer != timerId)
        return;
    if (!timerRepeats) {
        // The one-shot timer has already fired, so it is forgotten rather than killed before the
        // repeating one starts.
        timer.reset();
        StartTimer(GetRepeatInterval(), false);
        return;
    }
    const Point mouse = Native::GetPlatformSupportFactory().GetMousePosition(*GetFrame()) - GetPosition();
    // Repeats only while the pointer is over the pressed part. On the track this stops the paging
    // once the thumb has arrived under the mouse; the timer runs on until the release.
    if (range.IsValid() && FindPart(mouse) == pressed)
        MoveTo(std::int64_t(range.position) + GetStep(pressed, GetOffset(mouse)));
}

} // namespace UI
