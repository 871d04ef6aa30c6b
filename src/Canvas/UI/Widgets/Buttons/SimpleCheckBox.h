// The check box as it looks by default. It ignores keys.
#pragma once

#include "Canvas/UI/Widgets/Buttons/CheckBox.h"

namespace UI {

class SimpleCheckBox final : public CheckBox {
public:
    using CheckBox::CheckBox;

    void Draw(DrawContext& context) override;

    // None, so that no outline shows the focus.
    Rect GetFocusRect() const override { return {}; }

    std::uint8_t GetDisabledAlpha() const override { return 110; }

    bool OnKeyDown(unsigned, unsigned, bool) override { return false; }

    bool OnKeyUp(unsigned, unsigned) override { return false; }
};

} // namespace UI
