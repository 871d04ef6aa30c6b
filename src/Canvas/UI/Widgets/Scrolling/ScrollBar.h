// Base of the scroll bars: turns mouse and wheel into positions. A skin draws it and says where its parts
// are.
#pragma once

#include "Canvas/UI/Orientation.h"
#include "Canvas/UI/Window.h"

#include <optional>

namespace UI {

// Its owner sets the range. Signals report only what the user does.
class ScrollBar : public Window {
public:
    struct Range {
        int minimum = 0;
        int maximum = 100; // below the minimum: nothing to scroll
        int page = 100;    // what is visible
        int position = 0;

        bool IsValid() const { return minimum <= maximum; }

        friend bool operator==(const Range&, const Range&) = default;
    };

    const Range& GetRange() const { return range; }

    // Does nothing if the range is the same.
    void SetRange(const Range& newRange);

    Orientation GetOrientation() const { return orientation; }

    String GetTypeName() const override { return "ScrollBar"; }

    bool IsControl() const override { return true; }

    void OnRectChanged() override { UpdateThumb(); }

    void OnTimer(unsigned timerId) override;
    bool OnMouseDown(Point point, unsigned flags) override;
    bool OnMouseUp(Point point, unsigned flags) override;
    bool OnMouseMove(Point point, unsigned flags) override;
    bool OnScrollSteps(Point point, int steps, unsigned flags) override;

    Signal<int> PositionChanged;
    Signal<bool> EndArrowPressed; // an arrow with nothing left to scroll: true at the high end

    float wheelStep = 40; // for a notch

protected:
    ScrollBar(Frame* windowFrame, Window* windowParent, String windowName, Orientation barOrientation);

    // Along the track, in points.
    int GetThumbOffset() const { return thumbOffset; }

    int GetThumbLength() const { return thumbLength; }

    void UpdateThumb();

private:
    enum class Part { None, Thumb, Track, DecrementArrow, IncrementArrow };

    virtual Rect GetDecrementArrowRect() const = 0;
    virtual Rect GetIncrementArrowRect() const = 0;
    virtual Rect GetTrackRect() const = 0;
    virtual int GetMinimumThumbLength() const = 0;

    // A held press repeats after the delay and one interval, then after each interval. In milliseconds.
    virtual unsigned GetRepeatDelay() const { return 200; }

    virtual unsigned GetRepeatInterval() const { return 100; }

    virtual int ComputeThumbLength() const;

    int GetTrackLength() const;
    int GetOffset(Point point) const; // from the start of the track
    Part FindPart(Point point) const;
    int GetStep(Part part, int offset) const;
    void MoveTo(std::int64_t newPosition);
    void StartTimer(unsigned milliseconds, bool oneShot);
    void StopTimer();

    const Orientation orientation;
    Range range;
    int thumbOffset = 0;
    int thumbLength = 0;
    Part pressed = Part::None;
    int grabOffset = 0; // where the mouse holds the thumb
    std::optional<unsigned> timer;
    bool timerRepeats = false;
};

} // namespace UI
