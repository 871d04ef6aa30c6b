/*
 * Draws a square box with a label beside it and lets clicks on either change a bool parameter.
 * Clicks lead to Toggle or Reset; both go through SetChecked, and OnUserToggled then emits the
 * user's signal and sends the undo description. The label is a window with the same parent, not a
 * child of the box, so the box has to pass on its place, visibility, alpha, colour and enabling.
 * Slots may delete the box, hence the tokens.
 */
#include "Canvas/UI/Widgets/Buttons/CheckBox.h"

#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Graphics/DrawContext.h"
#include "Canvas/UI/Native/PlatformSupport.h"
#include "Canvas/UI/Widgets/Buttons/SideLabel.h"
#include "Canvas/UI/Widgets/Common/UndoDescription.h"
#include "Canvas/UI/Widgets/Texts/MultiText.h"

#include <utility>

namespace UI {

namespace {

constexpr Size FirstSize{100, 10};
constexpr int LineSpacing = -3;
constexpr std::uint8_t DisabledOpacity = 68;

} // namespace

CheckBox::CheckBox(Frame* windowFrame, Window* windowParent, String windowName, const String& labelText,
                   Controller::BoolParam* parameter, std::optional<unsigned> boxColor)
    : Button(windowFrame, windowParent, std::move(windowName)), ParamView(*this, parameter) {
    layoutSaveMode = LayoutSaveMode::Save;
    AddProperty<String>("Label", "String", labelText);
    label = std::make_unique<MultiText>(windowFrame, windowParent,
                                        String("CheckBox %1 Label Text").Arg(GetName()),
                                        GetProperty<String>("Label"),
                                        MultiTextOptions{.font = 0u,
                                                         .sizeToText = true,
                                                         .justification = Justification::Center,
                                                         .layoutSaveMode = LayoutSaveMode::NoSave});
    // The unique_ptr owns the label; the parent must not delete it a second time.
    label->ownedByParent = false;
    label->SetLineSpacing(LineSpacing);
    label->SetEnabled(true); // takes clicks
    KeepBeside(*label, *this);
    GetPropertyChangedSignal("Label").Connect(*this, [this] { OnLabelTextChanged(); });
    // Double clicks count too, so that each of two quick clicks toggles.
    for (auto* click : {&label->Clicked, &label->DoubleClicked})
        click->Connect(*this, [this] { OnLabelClicked(); });
    GetClickedSignal().Connect(*this, [this] { Toggle(); });
    GetOptionClickedSignal().Connect(*this, [this] { Reset(); });
    SetWindowRect(GetRect().left, GetRect().top, FirstSize.m_xWidth, FirstSize.m_yHeight);
    if (boxColor)
        SetColor(*boxColor);
    Recolor();
}

CheckBox::~CheckBox() = default;

// What the user does.

void CheckBox::SetChecked(bool checked) {
    if (checked == IsChecked())
        return;
    const auto alive = GetToken();
    GetController()->Set(checked);
    if (!alive.expired())
        checkedChanged.Emit();
}

void CheckBox::Toggle() {
    const auto alive = GetToken();
    SetChecked(!IsChecked());
    if (alive.expired())
        return;
    Invalidate();
    OnUserToggled();
}

void CheckBox::Reset() {
    const auto alive = GetToken();
    const bool before = IsChecked();
    SetChecked(GetController()->GetDefault());
    // A box that already had its default value sends no signal and no undo description.
    if (!alive.expired() && IsChecked() != before)
        OnUserToggled();
}

void CheckBox::OnLabelClicked() {
    // Clicks on the label bypass the handlers of Button, so enabling, the option key and the focus
    // are dealt with here.
    if (!IsEnabled())
        return;
    if (Native::GetPlatformSupportFactory().IsOptionKeyDown())
        return Reset();
    const auto alive = GetToken();
    if (focusOnClick && GetFrame())
        GetFrame()->SetFocus(this);
    if (!alive.expired())
        Toggle();
}

void CheckBox::OnUserToggled() {
    const auto alive = GetToken();
    userToggled.Emit();
    // Reads the value again, as a slot may have changed it.
    if (!alive.expired())
        SendUndoDescription(*this, IsChecked() ? "On" : "Off");
}

// The label.

void CheckBox::OnLabelTextChanged() {
    label->SetTextProperty(GetProperty<String>("Label"));
    FitToLabel();
}

void CheckBox::FitToLabel() {
    label->FitWidthToLines();
    label->FitHeightToLines();
    const int height = GetHeight();
    // With a height of 10 and a label 40 wide, the width is 50 plus the gap; without text it is
    // 10, just the box.
    const int width = label->GetText().IsEmpty() ? height : height + BoxLabelGap + label->GetWidth();
    if (width != GetWidth()) {
        fixedWidth = fixedHeight = false;
        SetWindowRect(GetRect().left, GetRect().top, width, height);
    }
    fixedWidth = fixedHeight = true;
    // Needed even if the width is unchanged: the label's own size may be new, and it must be
    // placed again.
    OnRectChanged();
}

void CheckBox::OnRectChanged() {
    // The constructor adds a property before it makes the label, so there may be none yet.
    if (!label)
        return;
    PlaceBesideBox(*label, *this);
    MoveInFrontOf(label.get()); // clicks on the label's place are for the box
}

void CheckBox::OnShow() { label->Show(); }

void CheckBox::OnHide() { label->Hide(); }

void CheckBox::OnAlphaChanged() {
    if (label)
        label->SetAlpha(GetProperty<unsigned>("Alpha", 255));
}

void CheckBox::OnEnableChanged() {
    label->SetEnabled(IsEnabled());
    // The group alpha of the box doesn't reach the label, which is no child of it.
    label->SetGroupAlpha(IsEnabled() ? 255 : GetDisabledAlpha());
    Recolor();
    Button::OnEnableChanged();
}

void CheckBox::Recolor() {
    if (label)
        label->SetColor(GetColor());
    Invalidate();
}

void CheckBox::OnPulse(PulseState state, std::uint8_t level) {
    const bool isOn = level < 128;
    // Recolours only when the level crosses the middle: 127 is on, 128 is off. The first pulse
    // always recolours, because the empty pulseOn equals neither. In state Off, pulseOn keeps its
    // value.
    if (state != PulseState::Off && std::exchange(pulseOn, isOn) != isOn)
        Recolor();
}

// Painting.

void CheckBox::Draw(DrawContext& context) {
    // A disabled box has a fixed opacity, whatever its own or its parents' alpha.
    const std::uint8_t opacity = IsEnabled() ? GetEffectiveAlpha() : DisabledOpacity;
    const Rect box = Rect::At(0, 0, GetHeight(), GetHeight());
    context.DrawRect(box, ShapeStyle::Outline, GetColor(), opacity);
    if (IsChecked())
        context.DrawRect(box.Inset(2), ShapeStyle::Filled, GetColor(), opacity);
    Window::Draw(context);
}

Rect CheckBox::GetFocusRect() const {
    Rect focused = GetFrameRect();
    // Several lines may reach beyond the box, so the label sets top and bottom: 20 to 44 gives 22
    // to 42.
    if (label->GetLineCount() > 1) {
        focused.top = label->GetFrameRect().top + 2;
        focused.bottom = label->GetFrameRect().bottom - 2;
    }
    return focused;
}

} // namespace UI
