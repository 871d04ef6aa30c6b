// A rotary control's picture, turned by dragging up and down.
#pragma once

#include "Kelvane/DrawContext.h"
#include "Kelvane/IntrinsicSize.h"
#include "Kelvane/Primitive/ValueControl.h"

#include <optional>

namespace Kelvane::Primitive {

class Knob : public ValueControl, public HasIntrinsicSize<Knob> {
public:
    explicit Knob(const Rect& viewFrame = {});

    void Draw(DrawContext& context, const Rect& viewBounds) override;

    // The first frame is that of value 0, the last that of 1.
    void SetSpriteSheet(const std::optional<SpriteSheet>& sheet);

    void MouseMoved(const Event& event) override;

protected:
    void BeginDrag(const Event& event) override;

    void EndDrag() override { drag.reset(); }

private:
    std::optional<SpriteSheet> spriteSheet;

    // The way is measured from where the drag began, or where the key for fine steps last changed.
    struct Drag {
        Point origin;
        float startValue;
        bool isFine;
        Point last;
    };

    std::optional<Drag> drag;

    // The frame drawn last, with what was scaled for it.
    int shownIndex = -1;
    Image shownFrame;
};

} // namespace Kelvane::Primitive
