// A row of the window maker: the name of a class, and one of its windows.
#pragma once

#include "Canvas/UI/Window.h"

namespace UI {

class ExampleWindowItem final : public Window {
public:
    ExampleWindowItem(Frame* windowFrame, Window* windowParent, const String& windowClass);

    const String& GetClassName() const { return className; }

    void SetSelected(bool isSelected);

    void Draw(DrawContext& context) override;
    void OnRectChanged() override;
    bool OnMouseDown(Point point, unsigned flags) override;

    Signal<> Clicked;

private:
    const String className;
    Window* example = nullptr; // a child; null for classes that make none on their own
    bool selected = false;
};

} // namespace UI
