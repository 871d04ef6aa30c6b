// The classic combo box in the look of the toolkit, with pictures, dividers and items that are dimmed.
#pragma once

#include "Canvas/UI/Widgets/ComboBox/ComboBox.h"

#include <memory>
#include <vector>

namespace UI {
class Image;
}

namespace Fennick {

class ComboBox final : public UI::ComboBox {
public:
    // Set by the box's properties.
    struct Style {
        std::shared_ptr<UI::Image> arrow;
        int arrowPadding = 0;
        int rightMargin = 15;
        int imageTextMargin = 6;
        bool centersCaption = false;

        // For the list.
        unsigned fillColor = 0xFF222222, textColor = 0xFFA3A2A2, disabledTextColor = 0xFF444444;
        unsigned highlightColor = 0xFF888888;
        int dividerOffset = -6;
        bool centersItems = false;
    };

    ComboBox(UI::Frame* windowFrame, UI::Window* windowParent, String windowName,
             const String& labelText = {}, Controller::EnumParam* parameter = nullptr);

    // The image is a resource; an empty name clears it.
    void SetItemImage(unsigned item, const String& imageName);
    UI::Image* GetItemImage(std::size_t item) const;

    // Enables all items and removes the dividers.
    void ResetItemFlags();

    const Style& GetStyle() const { return style; }

    using UI::ComboBox::GetBorderColor;

    void SetSelectedIndex(std::optional<unsigned> index) override;
    void SetController(Controller::EnumParam* parameter) override;

    void Draw(UI::DrawContext& context) override;

    void OnEnableChanged() override;
    void OnRectChanged() override;
    bool OnMouseDown(UI::Point point, unsigned flags) override;
    bool OnKeyDown(unsigned keyCode, unsigned flags, bool repeat) override;

    std::vector<bool> itemEnabled, itemDividers; // a line below the item
    bool drawsBorder = true;

private:
    void AddStyleProperties();
    void DrawCaption(UI::DrawContext& context) const;

    UI::ComboBoxPopup* MakePopup(UI::Native::HostWindow& host) override;

    unsigned GetMaxPopupHeight() const override { return 350; }

    Style style;
    std::vector<std::shared_ptr<UI::Image>> itemImages;
};

} // namespace Fennick
