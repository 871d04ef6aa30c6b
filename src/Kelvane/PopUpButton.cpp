/*
 * Wraps a classic combo box in a view and passes the button's properties, item images and
 * controller on to it. Until the button is in a window there is no combo box, so changes only stay
 * in the properties and in itemImages. MakeComboView then applies them all at once, and from there
 * on each change goes straight through. Bind swaps the controller, with one tracker holding the
 * connections to the present one.
 */
#include "Kelvane/PopUpButton.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Widgets/ComboBox/ComboBoxPopup.h"
#include "Fennick/ComboBox.h"
#include "Fennick/ViewCanFocus.h"

#include <cmath>

namespace Kelvane {

namespace {

// Returns 0xAARRGGBB, as classic windows hold colours.
unsigned ToClassic(const Color& color) {
    // Scales a part from 0..1 to 0..255 and rounds it; the mask keeps it from spilling into its
    // neighbours. Red 1 with alpha 0.5 gives 255 and 128, thus 0x80FF0000.
    const auto pack = [](float part) { return static_cast<unsigned>(std::lround(part * 255)) & 255; };
    return pack(color.alpha) << 24 | pack(color.red) << 16 | pack(color.green) << 8 | pack(color.blue);
}

// Passes values other than colours through unchanged. For a Color the plain overload above wins,
// so Look can call ToClassic on any type and take the type of the combo box property from the
// result.
template <typename T>
T ToClassic(const T& value) {
    return value;
}

template <typename... P>
void ApplyAll(PopUpButton& button) {
    (P::Changed(button, GetProperty<P>(button)), ...);
}

} // namespace

namespace PopUpButtonProperties {

void Controller::Changed(PopUpButton& button) { button.Bind(); }

template <typename P, typename Type, PropertyText name, PropertyText comboBoxName>
void Look<P, Type, name, comboBoxName>::Changed(PopUpButton& button,
                                                const std::optional<typename Type::Value>& value) {
    // An empty value is skipped, as is a button without a combo box; MakeComboView applies the
    // value later. The size less one leaves out the terminating zero of the name, so "Left Margin"
    // is passed with 11 characters.
    if (auto* comboBox = value ? button.GetComboBox() : nullptr)
        comboBox->template SetProperty<decltype(ToClassic(*value))>(
            std::string_view(comboBoxName.characters, sizeof comboBoxName.characters - 1), ToClassic(*value));
}

void DrawButtonBorder::Changed(PopUpButton& button, const std::optional<bool>& draws) {
    auto* comboBox = draws ? button.GetComboBox() : nullptr;
    if (!comboBox)
        return;
    comboBox->drawsBorder = *draws;
    comboBox->Invalidate();
}

} // namespace PopUpButtonProperties

PopUpButton::PopUpButton(const Rect& viewFrame)
    : FlexItemView(viewFrame), HasProperties<PopUpButton, PopUpButtonProperties::All>(*this) {}

// Ends the connections while the combo box that their callbacks use still exists.
PopUpButton::~PopUpButton() { connections.reset(); }

Fennick::ComboBox* PopUpButton::GetComboBox() const {
    return comboView ? &comboView->GetHostedWindow() : nullptr;
}

CanFocus* PopUpButton::GetFocusViewInDirection(bool) { return comboView.get(); }

void PopUpButton::ViewDidMoveToWindow() {
    // Comes on leaving a window too, when the lock fails, and may come twice on entering; the
    // combo box is made only once.
    if (!comboView && GetWindow().lock())
        MakeComboView();
}

void PopUpButton::MakeComboView() {
    auto& canvas = *GetBackingWindow().GetFrame()->GetCanvas();
    auto comboBox = std::make_unique<Fennick::ComboBox>(canvas.GetOffscreenFrame(), nullptr,
                                                        String(GetBoundParameterName()));
    const Rect size{0, 0, static_cast<float>(comboBox->GetWidth()),
                    static_cast<float>(comboBox->GetHeight())};
    // The combo box starts at its own size; the flex settings below then stretch it over the
    // button.
    comboView = MakeView<ComboView>(std::move(comboBox), size);
    Bind();
    using namespace PopUpButtonProperties;
    // Controller is missing from this list because Bind has just applied it.
    ApplyAll<BorderColor, LeftMargin, ArrowXPadding, ImageTextMargin, PopUpFillColor, PopUpTextColor,
             PopUpHighlightColor, DrawButtonBorder, SelectOnHover>(*this);
    for (unsigned item = 0; item < itemImages.size(); ++item)
        GetComboBox()->SetItemImage(item, String(itemImages[item]));

    comboView->GetFlex().SetFlexPosition(FlexPosition::Absolute);
    comboView->GetFlex().SetPosition(FlexEdge::All, 0);
    AddChild(comboView);
}

void PopUpButton::Bind() {
    if (!comboView)
        return;
    if (auto* const list = GetComboBox()->GetPopup())
        list->Close(); // while the former controller still hears of the selection that this may restore
    // Replacing the tracker ends the connections to the former controller before those to the new
    // one are made.
    connections = std::make_unique<Tracker>();
    ConnectComboBox(*GetComboBox(), GetProperty<PopUpButtonProperties::Controller>(*this), *connections);
}

void PopUpButton::SetItemImage(unsigned item, const std::string& imageName) {
    // Widened to size_t before adding, since the largest unsigned would wrap to 0. Setting item 3
    // first gives four entries, the first three with empty names.
    if (item >= itemImages.size())
        itemImages.resize(item + std::size_t(1));
    itemImages[item] = imageName;
    if (comboView)
        GetComboBox()->SetItemImage(item, String(imageName));
}

} // namespace Kelvane
