// A thumb on a track, with a readout beside it. It knows positions, not values.
#pragma once

#include "Canvas/UI/Orientation.h"
#include "Canvas/UI/Widgets/Common/HAlignment.h"
#include "Canvas/UI/Window.h"

#include <memory>
#include <optional>
#include <vector>

namespace UI {

class Text;

// Positions are points along the track, from 0 to the range; they grow to the right or upwards. Keys, resets
// and typed texts are only reported. Any slot may delete the slider. [main thread]
class Slider : public Window {
public:
    Slider(Frame* windowFrame, Window* windowParent, String windowName, Orientation initialOrientation);
    ~Slider() override;

    virtual void SetPosition(unsigned newPosition);

    unsigned GetThumbPosition() const { return position; }

    unsigned GetRange() const { return range; }

    // Opens a text field over the readout.
    virtual void EditReadout();

    Text& GetReadout() const { return *readout; }

    void LayoutReadout();
    // Whether the point is in the slider's own or its readout's area.
    bool ContainsPoint(Point point) const;

    virtual void OnOrientationChanged() {}

    virtual std::uint8_t GetDisabledAlpha() const { return 120; }

    void Draw(DrawContext& context) override;
    Rect GetFocusRect() const override;

    bool IsSlider() const override { return true; }

    bool IsControl() const override { return true; }

    bool IsContainer() const override { return false; }

    String GetTypeName() const override { return "Slider"; }

    void OnShow() override;
    void OnHide() override;
    void OnEnableChanged() override;
    void OnRectChanged() override;
    void OnAlphaChanged() override;

    void OnSetFocus() override { focusGained.Emit(); }

    void OnKillFocus() override { focusLost.Emit(); }

    bool OnMouseDown(Point point, unsigned flags) override;
    bool OnMouseUp(Point point, unsigned flags) override;
    bool OnDoubleClick(Point point, unsigned flags) override;
    bool OnRightMouseDown(Point point, unsigned flags) override;
    bool OnMouseMove(Point point, unsigned flags) override;
    bool OnKeyDown(unsigned keyCode, unsigned flags, bool repeat) override;
    bool OnKeyUp(unsigned keyCode, unsigned flags) override;

    Signal<unsigned> positionChanged;     // after any change except by a new size
    Signal<unsigned> userPositionChanged; // by the mouse
    Signal<unsigned, int> relativeDrag;   // a fine drag: where it began, and how far it went
    Signal<> mouseReleased;
    Signal<> editKeyWithoutReadout;
    Signal<const String&> readoutEdited;
    Signal<> gestureStarted, gestureEnded;
    Signal<> rightPressed;
    // Whether upwards, the step as a power of ten (if empty, to the end), and whether the key repeats.
    Signal<bool, const std::optional<unsigned>&, bool> stepRequested;
    Signal<> keyReleased;
    Signal<> doubleClicked, optionClicked;
    Signal<> focusGained, focusLost;
    Signal<> pressHandled, mouseHandled;

    // Set by the owner.
    Orientation orientation;
    int readoutOffsetX = 5, readoutOffsetY = 0;
    HAlignment editAlignment = HAlignment::Left;
    std::optional<String> editTextOverride; // what typing starts from, in place of the readout's text
    bool acceptsAnyText = false;            // not only digits
    std::vector<unsigned> snapPositions;    // for the mouse, and for a group's keys
    std::vector<unsigned> ignoredKeys;
    bool ignoreShiftClicks = false;
    std::optional<unsigned> defaultPosition;

protected:
    virtual void UpdateRange();
    virtual bool HandleMousePress(Point point);

    virtual Rect GetTrackRect() const { return GetClientRect(); }

    virtual Rect GetHitRect() const { return GetTrackRect(); }

    // How far from the position the thumb can be grabbed.
    struct ThumbExtents {
        int before, after;
    };

    virtual ThumbExtents GetThumbExtents() const { return {thumbLength, thumbLength}; }

    virtual bool IsOnThumb(Point point) const;

    virtual bool IsOnThumbShape(Point) const { return true; }

    virtual Rect GetHorizontalReadoutRect() const;
    virtual Rect GetVerticalReadoutRect() const;

    struct EditPlacement {
        int width;
        Point centre;
    };

    virtual EditPlacement GetReadoutEditPlacement() const;

    virtual int GetThumbLength() const { return thumbLength; }

    virtual int PositionAtPoint(Point point, bool clamp) const;
    virtual void LayoutVerticalReadout();
    virtual void LayoutHorizontalReadout();
    virtual std::vector<char> GetReadoutEditRejectedCharacters() const;

private:
    void AddReadoutProperties();
    void MoveReadoutToParent(Window* newParent);
    Rect GetReadoutRect() const;
    Point ToReadoutParent(Point point) const;
    unsigned Snap(int wanted) const;
    bool MoveThumb(unsigned wanted);
    void TakeFocus();

    const bool verticalAtConstruction; // decides what Home and End mean
    std::unique_ptr<Text> readout;     // usually stands beside the slider's parent
    bool showsReadoutAgain = false;    // once the slider itself is shown
    Size readoutSize{1, 1};
    int thumbLength = 15;
    unsigned position = 0, range = 1;

    // From a press to its release.
    bool dragging = false;
    int grabOffset = 0;
    std::optional<unsigned> startPosition;
};

} // namespace UI
