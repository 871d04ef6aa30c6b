// The list of the toolkit's combo box.
#pragma once

#include "Canvas/UI/Widgets/ComboBox/ComboBoxPopup.h"

namespace Fennick {

class ComboBox;

class ComboBoxPopup final : public UI::ComboBoxPopup {
public:
    ComboBoxPopup(UI::Native::HostWindow& host, ComboBox& openedBy);

    UI::Point GetPopupOffset() const override;

    void Draw(UI::DrawContext& context) override;

private:
    int GetWidestImage() const override;
    void DrawHighlight(UI::DrawContext& context) const;
    void DrawItem(UI::DrawContext& context, std::size_t item) const;

    const ComboBox& box;
};

} // namespace Fennick
