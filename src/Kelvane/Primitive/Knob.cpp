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
    const Size size = shownFrame.GetSize();
    context.DrawImage(shownFrame,
                      {(viewBounds.width - size.width) * 0.5f, (viewBounds.height - size.height) * 0.5f});
}

void Knob::BeginDrag(const Event& event) {
    const auto* mouse = event.Get<MouseEvent>();
    dragOrigin = mouse ? std::optional(mouse->position) : std::nullopt;
    dragStartValue = GetValue();
    StartInteraction();
}

void Knob::MouseMoved(const Event& event) {
    const auto* mouse = event.Get<MouseEvent>();
    if (!dragOrigin || !mouse || mouse->button != 0)
        return;
    float delta = (dragOrigin->y - mouse->position.y) * 0.01f * GetSensitivity();
    const auto* keys = event.Get<ModifierEvent>();
    if (keys && keys->modifiers & (Modifiers::Command | Modifiers::Control))
        delta *= 0.1f;
    ChangeValue(dragStartValue + delta);
}

} // namespace Kelvane::Primitive
