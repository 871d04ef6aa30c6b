#include "Canvas/UI/Widgets/Focus/FocusIndicator.h"

#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Graphics/DrawContext.h"
#include "Canvas/UI/WidgetFactory.h"

namespace UI {
namespace {

constexpr const char* windowName = "FocusIndicator";

const bool isDefault = [] {
    WidgetFactory::GetDefault().createFocusIndicator = [](Frame* frame,
                                                          Window* parent) -> FocusIndicatorBase* {
        if (frame->GetSwirlent())
            return new FocusOverlay(frame, parent);
        return new FocusIndicator(frame, parent);
    };
    return true;
}();

void SetUp(Window& window) {
    constexpr unsigned LightBlue = 0xFF80CDE7;
    window.layoutSaveMode = LayoutSaveMode::NoSave;
    window.GetProperties().find("Color")->SetStyleValue(LightBlue);
}

void MoveAround(Rect& focusRect, const Frame& frame) {
    constexpr int Distance = 3;
    if (!focusRect.IsEmpty())
        focusRect = focusRect.Inset(-Distance).Intersected(Rect::At({}, frame.GetSize()));
}

void DrawOutline(DrawContext& context, const Window& window) {
    const float scale = context.GetScaleFactor();
    const auto toPixels = [scale](float points) { return static_cast<unsigned>(RoundToInt(points * scale)); };
    context.DrawRoundRectFrame(window.GetClientRect(), toPixels(3), toPixels(1.5f), window.GetColor(),
                               window.GetEffectiveAlpha());
}

} // namespace

FocusIndicator::FocusIndicator(Frame* windowFrame, Window* windowParent)
    : Window(windowFrame, windowParent, windowName) {
    SetUp(*this);
}

void FocusIndicator::AdjustFocusRect(Rect& focusRect) { MoveAround(focusRect, *GetFrame()); }

void FocusIndicator::Draw(DrawContext& context) {
    DrawOutline(context, *this);
    Window::Draw(context);
}

FocusOverlay::FocusOverlay(Frame* windowFrame, Window* windowParent)
    : OverlayWindow(windowFrame, windowParent, windowName) {
    SetUp(*this);
}

void FocusOverlay::AdjustFocusRect(Rect& focusRect) { MoveAround(focusRect, *GetFrame()); }

void FocusOverlay::DrawOverlay(DrawContext& context) {
    DrawOutline(context, *this);
    OverlayWindow::DrawOverlay(context);
}

} // namespace UI
