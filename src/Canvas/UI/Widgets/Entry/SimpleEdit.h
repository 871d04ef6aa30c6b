// The edit field as it looks by default: black on white, with a border.
#pragma once

#include "Canvas/UI/Widgets/Entry/Edit.h"
#include "Canvas/UI/Widgets/Scrolling/Borders.h"

namespace UI {

class SimpleEdit final : public Edit {
public:
    SimpleEdit(Frame* windowFrame, Window* windowParent, String windowName, const String& initialText);

    void Draw(DrawContext& context) override;

private:
    void OnBorderColorChanged() override;
    void OnBackgroundColorChanged() override;
    void OnBorderTypeChanged() override;

    bool HasBorder() const { return borderColor && borders.style != BorderStyle::None; }

    Borders borders;
};

} // namespace UI
