// A plain rectangle, filled or as an outline, that can keep the mouse from what lies behind it.
#pragma once

#include "Canvas/UI/Window.h"

#include <optional>

namespace UI {

struct BoxOptions {
    bool filled = true;
    LayoutSaveMode layoutSaveMode = LayoutSaveMode::SaveChildrenOnly;
    std::optional<unsigned> color{};   // 0xAARRGGBB
    std::optional<Rect> rect{};        // 100 x 100 points when unset
    std::optional<String> colorName{}; // in the palette, which wins over the colour
};

class Box : public Window {
public:
    Box(Frame* windowFrame, Window* windowParent, String windowName, const BoxOptions& options = {});

    void Draw(DrawContext& context) override;

    String GetTypeName() const override { return "Box"; }

    void ApplyAppearance() override;

    bool OnMouseDown(Point, unsigned) override { return BlocksClicks(); }

    bool OnMouseUp(Point, unsigned) override { return BlocksClicks(); }

    bool OnRightMouseDown(Point, unsigned) override { return BlocksClicks(); }

    bool OnRightMouseUp(Point, unsigned) override { return BlocksClicks(); }

    bool OnMouseMove(Point, unsigned) override { return BlocksClicks(); }

    bool OnScrollSteps(Point point, int steps, unsigned flags) override;

private:
    bool BlocksClicks() const;

    const bool filled;
    const std::optional<String> colorName;
};

} // namespace UI
