// Shows the selected one of several items, and opens the list of them when it is clicked.
#pragma once

#include "Kelvane/FlexView.h"
#include "Kelvane/Listeners.h"
#include "Kelvane/PopUpButtonController.h"
#include "Kelvane/Property/ColorType.h"
#include "Kelvane/Property/NumberTypes.h"
#include "Kelvane/Property/TextTypes.h"
#include "Kelvane/UIControl.h"

#include <memory>
#include <string>
#include <vector>

namespace Fennick {
template <typename W>
class ViewCanFocus;
}

namespace Kelvane {

class PopUpButton;

namespace PopUpButtonProperties {

struct Controller
    : PropertyDefinition<Controller, OptionalProperty<PopUpButtonControllerPropertyType>, "Controller"> {
    static void Changed(PopUpButton& button);
};

// Sets a property of the combo box inside. If empty, the combo box keeps the value that it has.
template <typename P, typename Type, PropertyText name, PropertyText comboBoxName>
struct Look : PropertyDefinition<P, OptionalProperty<Type>, name> {
    static void Changed(PopUpButton& button, const std::optional<typename Type::Value>& value);
};

struct DrawButtonBorder
    : PropertyDefinition<DrawButtonBorder, OptionalProperty<BoolPropertyType>, "DrawButtonBorder"> {
    static Parsed<std::optional<bool>> Default() { return {true, {}}; }

    static void Changed(PopUpButton& button, const std::optional<bool>& draws);
};

struct LeftMargin : Look<LeftMargin, IntPropertyType, "LeftMargin", "Left Margin"> {
    static Parsed<std::optional<int>> Default() { return {8, {}}; }
};

struct ArrowXPadding : Look<ArrowXPadding, IntPropertyType, "ArrowXPadding", "Arrow X Padding"> {
    static Parsed<std::optional<int>> Default() { return {8, {}}; }
};

struct ImageTextMargin : Look<ImageTextMargin, IntPropertyType, "ImageTextMargin", "Image Text Margin"> {
    static Parsed<std::optional<int>> Default() { return {5, {}}; }
};

struct BorderColor : Look<BorderColor, ColorPropertyType, "BorderColor", "Border Color"> {};

struct PopUpFillColor : Look<PopUpFillColor, ColorPropertyType, "PopUpFillColor", "Popup Fill Color"> {};

struct PopUpTextColor : Look<PopUpTextColor, ColorPropertyType, "PopUpTextColor", "Popup Text Color"> {};

struct PopUpHighlightColor
    : Look<PopUpHighlightColor, ColorPropertyType, "PopUpHighlightColor", "Popup Highlight Color"> {};

struct SelectOnHover : Look<SelectOnHover, BoolPropertyType, "SelectOnHover", "Select On Hover"> {
    static Parsed<std::optional<bool>> Default() { return {false, {}}; }
};

using All = PropertyList<Controller, DrawButtonBorder, LeftMargin, ArrowXPadding, ImageTextMargin,
                         BorderColor, PopUpFillColor, PopUpTextColor, PopUpHighlightColor, SelectOnHover>;

} // namespace PopUpButtonProperties

// A classic combo box does the work. It is made when the button first comes into a window; what is set before
// waits for it.
class PopUpButton : public FlexItemView,
                    public ViewHierarchyListener,
                    public UIControl,
                    public HasProperties<PopUpButton, PopUpButtonProperties::All> {
public:
    using ComboView = Fennick::ViewCanFocus<Fennick::ComboBox>;

    explicit PopUpButton(const Rect& viewFrame = {});
    ~PopUpButton() override;

    // The image is a resource; an empty name clears it.
    void SetItemImage(unsigned item, const std::string& imageName);

    // Null until it is made.
    Fennick::ComboBox* GetComboBox() const;

    void ViewDidMoveToWindow() override;

    CanFocus* GetFocusViewInDirection(bool backwards) override;

    // The combo box describes itself to screen readers.
    bool HasAccessibleChildren() const override { return true; }

private:
    friend struct PopUpButtonProperties::Controller;

    void MakeComboView();
    void Bind();

    std::shared_ptr<ComboView> comboView;
    std::vector<std::string> itemImages;
    std::unique_ptr<Tracker> connections; // to the present controller
};

} // namespace Kelvane
