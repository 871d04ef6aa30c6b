#include "Canvas/UI/Widgets/Focus/FocusIndicator.h"

#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Graphics/DrawContext.h"
#include "Canvas/UI/WidgetFactory.h"

namespace UI {
namespace {

const bool isDefault = [] {
    WidgetFactory::GetDefault().createFocusIndicator = [](Frame* frame, Window* parent) {
        return new FocusIndicator(frame, parent);
    };
    return true;
}();

} // namespace

FocusIndicator::FocusIndicator(Frame* windowFrame, Window* windowParent)
    : Window(windowFrame, windowParent, "FocusIndicator") {
    constexpr unsigned LightBlue = 0xFF80CDE7;
    layoutSaveMode = LayoutSaveMode::NoSave;
    GetProperties().find("Color")->SetStyleValue(LightBlue);
}

void FocusIndicator::AdjustFocusRect(Rect& focusRect) {
    constexpr int Distance = 3;
    if (!focusRect.IsEmpty())
        focusRect = focusRect.Inset(-Distance).Intersected(Rect::At({}, GetFrame()->GetSize()));
}

void FocusIndicator::Draw(DrawContext& context) {
    const float scale = context.GetScaleFactor();
    const auto toPixels = [scale](float points) { return static_cast<unsigned>(RoundToInt(points * scale)); };
    context.DrawRoundRectFrame(GetClientRect(), toPixels(3), toPixels(1.5f), GetColor(), GetEffectiveAlpha());
    Window::Draw(context);
}

} // namespace UI
