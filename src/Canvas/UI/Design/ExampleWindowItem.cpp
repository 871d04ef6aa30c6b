/*
 * Builds a row with a label naming a window class on the left and a working window of that class
 * on the right. The constructor makes and sizes the example, and OnRectChanged keeps it at the
 * right edge. A mouse press only emits Clicked; the background changes when SetSelected is called.
 */
#include "Canvas/UI/Design/ExampleWindowItem.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Design/ToolWindow.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Graphics/DrawContext.h"
#include "Canvas/UI/Widgets/Texts/Text.h"
#include "Canvas/UI/WindowDesignInterface.h"
#include "Canvas/UI/WindowFactory.h"

#include <algorithm>

namespace UI {

ExampleWindowItem::ExampleWindowItem(Frame* windowFrame, Window* windowParent, const String& windowClass)
    : Window(windowFrame, windowParent, "Example Item " + windowClass), className(windowClass) {
    constexpr int largestWidth = 100, largestHeight = 25, smallestRow = 20;
    const auto& factory = windowFrame->GetCanvas()->GetWindowFactory();
    auto* made = factory.Create(className, windowFrame, GetDesignInterface(), "Example Window");
    // A null result and one that isn't a WindowDesignInterface both leave example null; the row
    // then has just its label.
    if (auto* known = dynamic_cast<WindowDesignInterface*>(made))
        example = known->GetWindow();
    int height = smallestRow;
    if (example) {
        example->SetWindowRect(0, 5, std::min(example->GetWidth(), largestWidth),
                               std::min(example->GetHeight(), largestHeight));
        // Leaves 5 pixels above and below: an example 25 high makes the row 35, one of 8 still
        // gets 20.
        height = std::max(height, example->GetHeight() + 10);
    }
    SetWindowRect(0, 0, GetWidth(), height);
    fixedHeight = true;
    Text* const label = ToolControls::MakeLabel(*this, "Window Type Text", className);
    ToolControls::PlaceAt(*label, {5, (height - label->GetHeight()) / 2});
}

void ExampleWindowItem::SetSelected(bool isSelected) {
    selected = isSelected;
    Invalidate();
}

void ExampleWindowItem::Draw(DrawContext& context) {
    context.DrawRect({0, GetWidth() - 1, 0, GetHeight() - 1}, ShapeStyle::Filled,
                     selected ? 0xFFBBBBBB : 0xFFFFFFFF, 255);
    Window::Draw(context);
}

void ExampleWindowItem::OnRectChanged() {
    if (example)
        ToolControls::PlaceAt(*example, {GetWidth() - example->GetWidth() - 5, 5});
}

bool ExampleWindowItem::OnMouseDown(Point, unsigned) {
    Clicked.Emit();
    return true;
}

} // namespace UI
