// The handle in a window's corner, which reports how far it is dragged.
#pragma once

#include "Canvas/UI/Widgets/Buttons/Button.h"
#include "Controller/BoolParamMemory.h"

#include <memory>

namespace UI {

class Image;

class ResizeButton final : public Button {
public:
    // As large as the first picture; the second one shows under the pointer. If either is missing, nothing is
    // drawn.
    ResizeButton(Frame* windowFrame, Window* windowParent, String windowName, const String& normalImageName,
                 const String& hoverImageName);

    // Emits, with each move of the mouse, its distance from the spot where it grabbed the button. The spot
    // moves with the button.
    Signal<const Point&>& GetDragSignal() { return dragged; }

    // True while the mouse holds the button.
    Controller::BoolParam& GetPressedParam() { return pressedParam; }

    void Draw(DrawContext& context) override;
    bool OnMouseDown(Point point, unsigned flags) override;
    bool OnMouseUp(Point point, unsigned flags) override;
    bool OnMouseMove(Point point, unsigned flags) override;
    void OnMouseEnter(Point point, unsigned flags) override;
    void OnMouseLeave(Point point, unsigned flags) override;

    // The keyboard focus skips this button.
    CanFocus* GetFocusEntry(FocusDirection direction) override;

private:
    Signal<const Point&> dragged;
    Controller::BoolParamMemory pressedParam;
    const std::shared_ptr<Image> normalImage, hoverImage;
    Point pressPoint;
    bool hovered = false;
};

} // namespace UI
