/*
 * Installs the factory for the focus outline and draws that outline as a rounded stroke. The
 * factory picks an overlay window or a plain one per frame, and both share the same set-up,
 * placement and drawing functions.
 */
#include "Canvas/UI/Widgets/Focus/FocusIndicator.h"

#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Graphics/AGGInlineRenderer.h"
#include "Canvas/UI/Graphics/AGGRenderHelper.h"
#include "Canvas/UI/Graphics/DrawContext.h"
#include "Canvas/UI/WidgetFactory.h"

namespace UI {
namespace {

constexpr const char* windowName = "FocusIndicator";

// The variable exists for its initialiser, which registers the factory during static
// initialisation, without a call from elsewhere.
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
    // An empty rectangle must stay empty; enlarging it would give an outline of 6 by 6 around
    // nothing. Others grow by 3 on each side, up to the frame's edge.
    if (!focusRect.IsEmpty())
        focusRect = focusRect.Inset(-Distance).Intersected(Rect::At({}, frame.GetSize()));
}

void DrawOutline(DrawContext& context, const Window& window) {
    constexpr float Radius = 4;
    const float scale = context.GetScaleFactor();
    // Whole pixels keep the stroke even: a scale of 1 gives 2 pixels, a scale of 2 gives 3, which
    // are 1.5 points.
    const int pixels = RoundToInt(1.5f * scale);
    // The renderer starts strokes of an odd number of pixels at the edge; others lie across it.
    const int before = pixels % 2 == 0 ? 1 : 0;
    const Rect area = window.GetClientRect();
    // The colour's own alpha is replaced by the window's, so the outline fades with its window.
    AGGInlineRenderer(&context)->StrokeRoundRect(
        Radius, Radius, static_cast<float>(pixels) / scale, 1,
        {area.left + before, area.right - 1 + before, area.top + before, area.bottom - 1 + before},
        (window.GetColor() & 0xFFFFFF) | static_cast<std::uint32_t>(window.GetEffectiveAlpha()) << 24);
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
