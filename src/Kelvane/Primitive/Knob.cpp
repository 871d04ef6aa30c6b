#include "Kelvane/Primitive/Knob.h"

#include <cmath>

namespace Kelvane::Primitive {

Knob::Knob(const Rect& viewFrame) : ValueControl(viewFrame), HasIntrinsicSize(viewFrame.GetSize()) {}

void Knob::SetSpriteSheet(const std::optional<SpriteSheet>& sheet) {
    spriteSheet = sheet;
    shownIndex = -1;
    SetIntrinsicSize(sheet
                         ? Size{static_cast<float>(sheet->frameWidth), static_cast<float>(sheet->frameHeight)}
                         : Size{10, 10});
    SetNeedsDisplay();
}

void Knob::Draw(DrawContext& context, const Rect& viewBounds) {
    if (!spriteSheet)
        return;
    const int index =
        static_cast<int>(std::lround(static_cast<float>(spriteSheet->frameCount - 1) * GetValue()));
    if (std::exchange(shownIndex, index) != index)
        shownFrame = spriteSheet->GetFrame(index);
    context.DrawImageInside(shownFrame, viewBounds);
}

void Knob::BeginDrag(const Event& event) {
    const auto* mouse = event.Get<MouseEvent>();
    drag.reset();
    if (mouse)
        drag = {mouse->position, GetValue(), HasModifier(event, Modifiers::CommandOrControl),
                mouse->position};
    StartInteraction();
}

void Knob::MouseMoved(const Event& event) {
    const auto* mouse = event.Get<MouseEvent>();
    if (!drag || !mouse || mouse->button != 0) {
        event.ignored = !drag; // the owner follows the mouse, too
        return;
    }
    if (const bool isFine = HasModifier(event, Modifiers::CommandOrControl); isFine != drag->isFine)
        drag = {drag->last, GetValue(), isFine, drag->last};
    drag->last = mouse->position;
    const float way = drag->origin.y - mouse->position.y;
    ChangeValue(drag->startValue + way * 0.01f * GetSensitivity() * (drag->isFine ? 0.1f : 1));
}

} // namespace Kelvane::Primitive
