// The classic window behind a toolkit view: paints it, and hands it its input.
#pragma once

#include "Canvas/UI/Native/AccessibleWindow.h"
#include "Canvas/UI/Window.h"
#include "Fennick/CanFocus.h"

#include <cstdint>
#include <memory>
#include <optional>

namespace Kelvane {
class Event;
class View;
} // namespace Kelvane

namespace Fennick {

// Owned by its view, never by its parent window. A handler may take the view out of its window, close the
// editor or run a loop in which either happens.
class BackingView : public UI::Window, public CanFocus, public UI::Native::AccessibleWindow {
public:
    BackingView(const String& name, Kelvane::View& backedView);
    ~BackingView() override;

    void Draw(UI::DrawContext& context) override;
    void OnLayoutLoaded() override;

    bool HasReversedChildOrder() const override;
    UI::Rect GetFocusRect() const override;
    UI::Rect GetClientRect() const override;
    bool HasToolTipAt(UI::Point point) const override;
    String GetBoundParameterName() const override;
    bool IsContainer() const override;
    std::optional<Platform::AccessibleControl> DescribeControl() override;
    void OnSetFocus() override;
    void OnKillFocus() override;

    bool OnMouseDown(UI::Point point, unsigned flags) override;
    bool OnMouseUp(UI::Point point, unsigned flags) override;
    bool OnDoubleClick(UI::Point point, unsigned flags) override;
    bool OnRightMouseDown(UI::Point point, unsigned flags) override;
    bool OnRightMouseUp(UI::Point point, unsigned flags) override;
    bool OnRightDoubleClick(UI::Point point, unsigned flags) override;
    bool OnMouseMove(UI::Point point, unsigned flags) override;
    void OnMouseEnter(UI::Point point, unsigned flags) override;
    void OnMouseLeave(UI::Point point, unsigned flags) override;
    bool OnMouseWheel(UI::Point point, unsigned flags, float deltaX, float deltaY) override;
    bool OnKeyDown(unsigned keyCode, unsigned flags, bool repeat) override;
    bool OnKeyUp(unsigned keyCode, unsigned flags) override;

    CanFocus* GetPreviousFocus() override;
    CanFocus* GetNextFocus() override;
    CanFocus* GetFocusEntry(UI::FocusDirection direction) override;
    bool HandlesInnerFocus() override;
    bool AcceptsFocus() override;

private:
    enum Button : std::uint32_t { Left, Right };

    // Null when the view takes no input of that kind.
    template <typename Listener>
    Listener* GetListener() const;

    bool Press(Button button, std::uint32_t clickCount, UI::Point point, unsigned flags);
    bool Release(Button button, UI::Point point, unsigned flags);
    bool HasCapture() const;
    std::uint32_t ForgetPresses(std::uint32_t buttons);
    void EndPresses(std::uint32_t buttons);

    Kelvane::View& view;
    std::uint32_t pressedButtons = 0; // a bit for each that went down here
};

// Puts the child in front of the others, or at the index among them, counted from the back.
void AttachBackingWindow(UI::Window& parent, UI::Window& child, std::optional<std::size_t> index);

} // namespace Fennick
