/*
 * Shows one choice as a pair of images or a drawn box, with its text in a separate label window.
 * When bound, the button is selected while the parameter's value equals its ButtonNumber: a click
 * writes that number, and the parameter's signal brings the new value back through
 * OnParameterChanged. When not bound, the selected flag is simply set. Writing the parameter can
 * run foreign code that destroys the button, so a token is checked before members are touched
 * again. Property handlers repaint and, where needed, reload images or fit the button to its
 * label.
 */
#include "Canvas/UI/Widgets/Buttons/RadioButton.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Graphics/DrawContext.h"
#include "Canvas/UI/Image.h"
#include "Canvas/UI/Native/PlatformSupport.h"
#include "Canvas/UI/Palette.h"
#include "Canvas/UI/Widgets/Buttons/SideLabel.h"
#include "Canvas/UI/Widgets/Common/UndoDescription.h"
#include "Canvas/UI/Widgets/Texts/Text.h"

#include <algorithm>
#include <utility>

namespace UI {

namespace {

using CheckedColor = checked_value<unsigned>;

constexpr unsigned Black = 0xFF000000, LightGrey = 0xFFEEEEEE;

} // namespace

RadioButton::RadioButton(Frame* windowFrame, Window* windowParent, String windowName,
                         const String& buttonText)
    : Button(windowFrame, windowParent, std::move(windowName)),
      ParamView(*this, static_cast<Param*>(nullptr)) {
    layoutSaveMode = LayoutSaveMode::Save;
    wantsMouseMoves = true; // for the hover
    // The parent owns the label and may delete it first, so the button keeps only a
    // WindowReference and asks GetLabel each time.
    auto* const text = new Text(windowFrame, windowParent, String("RadioButton %1 Label Text").Arg(GetName()),
                                "", {.autoSize = true, .layoutSaveMode = LayoutSaveMode::Save});
    label = text;
    KeepBeside(*text, *this);
    GetClickedSignal().Connect(*this, [this] { OnClicked(); });
    GetOptionClickedSignal().Connect(*this, [this] { Reset(); });
    // The label must exist by now, as the property handlers write to it and measure it.
    AddRadioProperties();
    // Set as a change, not as an initial value, so that the handler fills the label and sizes the
    // button.
    if (!buttonText.IsEmpty())
        SetProperty<String>("ButtonText", buttonText);
}

RadioButton::~RadioButton() = default;

void RadioButton::AddRadioProperties() {
    const auto add = [this]<typename T>(const char* property, const char* type, T initial, auto onChange) {
        AddProperty<T>(property, type, std::move(initial));
        GetPropertyChangedSignal(property).Connect(*this, [this, onChange] {
            Invalidate();
            onChange();
        });
    };
    const auto repaint = [] {};
    // A new number can match or miss the current value, so the selection is worked out again.
    add("ButtonNumber", "UInt", 0u, [this] {
        if (bound)
            selected = GetController()->GetValue() == GetButtonNumber();
    });
    add("ButtonText", "String", String(""), [this] {
        if (Text* text = GetLabel())
            text->SetTextProperty(GetProperty<String>("ButtonText"));
        AutoSize();
    });
    add("Ignore Shift Click", "Bool", false, repaint);
    add("On Bits", "Image", String(""), [this] { LoadImage(onImage, "On Bits"); });
    add("Off Bits", "Image", String(""), [this] { LoadImage(offImage, "Off Bits"); });
    for (const char* property : {"Color Overlay Checked", "Color Overlay Unchecked", "Off State Hover Color",
                                 "On State Hover Color"})
        add(property, "Checked Color", CheckedColor(), repaint);
    add("Apply Color Overlays To Label", "Bool", false, repaint);
    add("Auto Set Label Geometry", "Bool", true, [this] { OnRectChanged(); });
    add("Auto-size Ourselves Based On Text", "Bool", true, [this] { AutoSize(); });
    add("Bits Offset", "Point", Point(), repaint);
}

// The choice.

void RadioButton::SetSelected(bool select) {
    if (!bound)
        selected = select;
    else if (select) {
        // Set tells all listeners of the parameter, and one of them may destroy this button; the
        // token then expires.
        const auto alive = GetToken();
        GetController()->Set(GetButtonNumber());
        if (alive.expired())
            return;
        selected = true;
    }
    Invalidate();
}

// A click on the selected button does nothing, so a choice can't be cleared by clicking it again.
void RadioButton::OnClicked() {
    if (selected)
        return;
    const auto alive = GetToken();
    GetController()->Set(GetButtonNumber());
    // The undo entry reads the value's name back from the controller, so it must follow Set.
    if (!alive.expired())
        SendUndo();
    // Checked a second time, because sending the undo description may also run foreign code.
    if (alive.expired())
        return;
    // Without a binding no signal reports the value back, so the flag is set here.
    selected = true;
    Invalidate();
    // Emitted last, so that listeners see the new state and no member is used afterwards.
    userSelected.Emit();
}

// No flag is set here: if the default is another button's number, OnParameterChanged deselects
// this one.
void RadioButton::Reset() {
    if (bound)
        GetController()->Set(GetController()->GetDefault());
}

void RadioButton::SendUndo() {
    SendUndoDescription(*this, GetController()->GetValueName(GetController()->GetValue()), true);
}

void RadioButton::OnControllerChanged() {
    // The old parameter must be let go first, or it would still change the selection.
    parameterConnection.Disconnect();
    const auto range = GetController()->GetRange();
    // A range whose minimum exceeds its maximum holds no value, so 1 to 0 counts as no parameter,
    // while 0 to 0 is one with a single choice.
    bound = !HasDefaultController() && range.minimum <= range.maximum;
    if (!bound)
        return;
    parameterConnection =
        GetController()->GetValueSignal().Connect(*this, [this](unsigned) { OnParameterChanged(); });
    // Takes over the current value without emitting selectionChanged, which is kept for later
    // changes of the parameter.
    selected = GetController()->GetValue() == GetButtonNumber();
    Invalidate();
}

void RadioButton::OnParameterChanged() {
    selected = GetController()->GetValue() == GetButtonNumber();
    Invalidate();
    selectionChanged.Emit();
}

bool RadioButton::OnMouseDown(Point point, unsigned flags) {
    // Returning here keeps the press from Button.
    if (GetProperty<bool>("Ignore Shift Click") && Native::GetPlatformSupportFactory().IsShiftKeyDown())
        return false;
    return Button::OnMouseDown(point, flags);
}

void RadioButton::SetHovered(bool hover) {
    hovered = hover;
    Invalidate();
}

// The label.

Text* RadioButton::GetLabel() const { return static_cast<Text*>(label.Get()); }

void RadioButton::OnRectChanged() {
    // The second argument stands in while the property does not exist yet, as this may run before
    // AddRadioProperties is done.
    if (Text* text = GetLabel(); text && GetProperty<bool>("Auto Set Label Geometry", true))
        PlaceBesideBox(*text, *this);
}

// Places the label first, then fits the button around both. Without a label or text the size stays
// as it is.
void RadioButton::AutoSize() {
    OnRectChanged();
    const Text* text = GetLabel();
    if (!text || text->GetText().IsEmpty() || !GetProperty<bool>("Auto-size Ourselves Based On Text"))
        return;
    // The box becomes as high as the label.
    const Size wanted{text->GetHeight() + BoxLabelGap + text->GetWidth(), text->GetHeight()};
    if (wanted != GetRect().GetSize()) {
        // Both flags are cleared while the size changes and set again below, even if the size was
        // right already.
        fixedWidth = fixedHeight = false;
        SetWindowRect(GetRect().left, GetRect().top, wanted.m_xWidth, wanted.m_yHeight);
    }
    fixedWidth = fixedHeight = true;
}

void RadioButton::OnShow() {
    if (Text* text = GetLabel())
        text->Show();
}

void RadioButton::OnHide() {
    if (Text* text = GetLabel())
        text->Hide();
}

void RadioButton::OnAlphaChanged() {
    if (Text* text = GetLabel())
        text->SetAlpha(GetProperty<unsigned>("Alpha", 255));
}

void RadioButton::OnEnableChanged() {
    Button::OnEnableChanged();
    // Uses the group alpha, so it doesn't overwrite the alpha that OnAlphaChanged sets.
    if (Text* text = GetLabel())
        text->SetGroupAlpha(IsEnabled() ? 255 : GetDisabledAlpha());
}

// Painting.

void RadioButton::LoadImage(std::shared_ptr<Image>& image, const char* property) {
    // An empty name clears the image and leaves the size alone.
    const auto resource = GetProperty<String>(property);
    image = resource.IsEmpty() ? nullptr : Image::Create(resource);
    if (!image)
        return;
    // The button only grows here: one of 20 by 16 with an image of 18 by 24 becomes 20 by 24.
    const Size size{std::max(GetWidth(), image->GetSize().m_xWidth),
                    std::max(GetHeight(), image->GetSize().m_yHeight)};
    if (size != GetRect().GetSize())
        SetWindowRect(GetRect().left, GetRect().top, size.m_xWidth, size.m_yHeight);
}

// A hover colour is used only if the state itself has a colour, too.
std::optional<unsigned> RadioButton::GetTint() const {
    // The unchecked colour of the current state means no tint, whatever the hover colour says.
    const auto base =
        GetProperty<CheckedColor>(selected ? "Color Overlay Checked" : "Color Overlay Unchecked");
    if (!base)
        return {};
    const auto hover = GetProperty<CheckedColor>(selected ? "On State Hover Color" : "Off State Hover Color");
    return hovered && hover ? *hover : *base;
}

void RadioButton::Draw(DrawContext& context) {
    // One image alone is not enough; until both are loaded, the box is drawn instead.
    if (onImage && offImage) {
        Image& image = selected ? *onImage : *offImage;
        if (const auto tint = GetTint()) {
            image.SetTintColor(*tint, false);
            if (Text* text = GetLabel(); text && GetProperty<bool>("Apply Color Overlays To Label"))
                text->SetColor(*tint);
        }
        context.DrawImage(image, GetProperty<Point>("Bits Offset"), GetEffectiveAlpha());
    } else
        DrawBox(context);
    Window::Draw(context);
}

void RadioButton::DrawBox(DrawContext& context) const {
    const auto draw = [&](const Rect& area, ShapeStyle style, const char* entry, unsigned fallback) {
        // The fallback is used when the palette has no such entry.
        const unsigned argb = ResolvePaletteColor(String(entry)).value_or(fallback);
        context.DrawRect(area, style, argb, GetOpacity(argb));
    };
    // The square takes the button's full height; the rest of the width is left to the label.
    const Rect box = Rect::At(0, 0, GetHeight(), GetHeight());
    draw(box, ShapeStyle::Filled, "RadioButtonFillColor", Black);
    draw(box, ShapeStyle::Outline, "RadioButtonOutlineColor", LightGrey);
    if (selected)
        draw(box.Inset(2), ShapeStyle::Filled, "RadioButtonSelectedColor", LightGrey);
}

} // namespace UI
