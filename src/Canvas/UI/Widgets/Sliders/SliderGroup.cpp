/*
 * Joins a slider, its labels and the controller of a parameter. The constructor only sets up named
 * properties; settings live there, and their change signals carry them into members, texts or the
 * slider. ConnectSlider supplies the slider later and routes its signals to the group's handlers,
 * so many steps first test whether it exists. Resets and swaps go through SetValueFromUser, while
 * valueBeforeGesture, noted at a press, decides whether a release is worth an undo entry and what
 * a Shift-click brings back. Slots may delete the group, which is why tokens are checked after
 * calls that can emit.
 */
#include "Canvas/UI/Widgets/Sliders/SliderGroup.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Text/DefaultFont.h"
#include "Canvas/UI/Widgets/Common/UndoDescription.h"
#include "Canvas/UI/Widgets/Menu/ContextMenu.h"
#include "Canvas/UI/Widgets/Sliders/Slider.h"
#include "Canvas/UI/Widgets/Texts/Text.h"
#include "VyxBase/Property/PropertySerializer.h"
#include "VyxBase/Util/Clipboard.h"

#include <array>
#include <cmath>
#include <cstring>

namespace UI {

namespace {

constexpr std::array orientationNames{"Horizontal", "Vertical"};
constexpr std::uint8_t disabledLabelAlpha = 90;
constexpr std::uint32_t clipboardType = 0x536C4756; // "SlGV"
constexpr Size firstSize{50, 50};

} // namespace

SliderGroup::SliderGroup(Frame* windowFrame, Window* windowParent, String windowName, Orientation orientation,
                         Controller::FloatParam* parameter)
    : SliderGroupBase(windowFrame, windowParent, std::move(windowName), parameter) {
    layoutRect = Rect::At({}, firstSize);
    RegisterTypes();
    AddGroupProperties(orientation);
}

SliderGroup::~SliderGroup() = default;

// ---- Properties

void SliderGroup::RegisterTypes() {
    if (!GetFrame() || !GetFrame()->GetCanvas())
        return;
    auto& serializer = GetFrame()->GetCanvas()->GetPropertySerializer();
    RegisterDefaultFontType(serializer);
    serializer.RegisterNamedEnumType<Orientation>("Orientation", orientationNames);
    serializer.RegisterNamedEnumType<SliderScaleType>("Scale Type", SliderScaleTypeNames);
}

template <typename Reaction>
void SliderGroup::Follow(const char* propertyName, Reaction reaction) {
    GetPropertyChangedSignal(propertyName).Connect(*this, std::move(reaction));
}

void SliderGroup::AddGroupProperties(Orientation orientation) {
    AddLabelProperties();
    AddProperty<Orientation>("Orientation", "Orientation", orientation);
    Follow("Orientation", [this] { FollowOrientation(); });
    AddValueProperties();
}

void SliderGroup::AddLabelProperties() {
    // Takes addresses of the members and not of the texts, because no text exists yet when the
    // constructor adds the properties; each is looked up when the font changes.
    const auto addFont = [this](const char* propertyName,
                                std::initializer_list<std::unique_ptr<Text>*> texts) {
        AddProperty<DefaultFont>(propertyName, "Font", DefaultFont::Normal);
        // The vector copies the list's elements; a captured initializer_list would point to an
        // array that is gone after the call.
        Follow(propertyName, [this, propertyName, texts = std::vector(texts)] {
            for (const auto* text : texts)
                if (*text)
                    (*text)->SetFont(static_cast<unsigned>(GetProperty<DefaultFont>(propertyName)));
            Invalidate();
        });
    };
    const auto addOffset = [this](const char* propertyName, int* offset) {
        AddProperty<int>(propertyName, "Int", 0);
        Follow(propertyName, [this, propertyName, offset] {
            *offset = GetProperty<int>(propertyName);
            OnRectChanged();
        });
    };
    // A member pointer, since the slider is connected only after the properties are added. A
    // change without a slider stays in the property alone.
    const auto addReadoutOffset = [this](const char* propertyName, int Slider::* offset) {
        AddProperty<int>(propertyName, "Int", 0);
        Follow(propertyName, [this, propertyName, offset] {
            if (!slider)
                return;
            slider->*offset = GetProperty<int>(propertyName);
            slider->LayoutReadout();
        });
    };
    addFont("Label Font", {&label, &secondaryLabel});
    addFont("Unit Label Font", {&unitLabel});
    addOffset("Label X Offset", &labelOffset.m_x);
    addOffset("Label Y Offset", &labelOffset.m_y);
    addReadoutOffset("Readout X Offset", &Slider::readoutOffsetX);
    addReadoutOffset("Readout Y Offset", &Slider::readoutOffsetY);
    addOffset("Unit Label X Offset", &unitLabelOffset.m_x);
    addOffset("Unit Label Y Offset", &unitLabelOffset.m_y);
}

void SliderGroup::AddValueProperties() {
    // Value and default are both turned into positions by the scale, so a new scale or ratio moves
    // both.
    const auto moveThumb = [this] {
        UpdateSliderPosition();
        UpdateDefaultPosition();
    };
    AddProperty<SliderScaleType>("Scale Type", "Scale Type", SliderScaleType::Linear);
    Follow("Scale Type", [this, moveThumb] {
        OnScaleTypeChanged();
        moveThumb();
    });
    AddProperty<float>("Inverse Ratio Percent", "Float", 50);
    Follow("Inverse Ratio Percent", moveThumb);
    AddProperty<unsigned>("Inline Edit Decimal Precision", "UInt", 0);
    Follow("Inline Edit Decimal Precision", [this] {
        // Looked up by hand, because a precision of 0 is a real setting: only a property that is
        // absent or holds no unsigned gives nullopt.
        const auto* property = GetProperties().find("Inline Edit Decimal Precision");
        const unsigned* precision = property ? property->Get<unsigned>() : nullptr;
        inlineEditPrecision = precision ? std::optional(*precision) : std::nullopt;
    });
    AddProperty<checked_value<float>>("Fixed Key Adjust Delta", "Checked Float", {});
    AddProperty<bool>("Snap To Integer", "Bool", false);
    Follow("Snap To Integer",
           [this] { snapToInteger = GetProperty<bool>("Snap To Integer", snapToInteger); });
    AddProperty<String>("Readout Enum Controller", "KeyPath", "");
    Follow("Readout Enum Controller", [this] { FollowReadoutEnum(); });
    AddProperty<unsigned>("Label Color", "Color", labelColor);
    Follow("Label Color", [this] { ApplyLabelColor(); });
    AddProperty<unsigned>("Unit Label Color", "Color", 0);
    Follow("Unit Label Color", [this] {
        if (unitLabel)
            unitLabel->SetColor(GetProperty<unsigned>("Unit Label Color"));
        Invalidate();
    });
    AddProperty<bool>("Auto-adjust Readout Decimals", "Bool", false);
    Follow("Auto-adjust Readout Decimals", [this] {
        autoAdjustDecimals = GetProperty<bool>("Auto-adjust Readout Decimals");
        Invalidate();
    });
    AddProperty<unsigned>("Num Readout Decimals", "UInt", 1);
    Follow("Num Readout Decimals", [this] {
        readoutDecimals = static_cast<int>(GetProperty<unsigned>("Num Readout Decimals"));
        UpdateReadout();
        Invalidate();
    });
    AddProperty<float>("Readout Scale Amount", "Float", 1);
    Follow("Readout Scale Amount", [this] {
        readoutScale = GetProperty<float>("Readout Scale Amount");
        UpdateReadout();
    });
}

// The slider goes first: it may lay itself out for the new orientation, and the group takes fixed
// sides from it before going to its own layout size.
void SliderGroup::FollowOrientation() {
    if (!slider)
        return;
    slider->orientation = GetProperty<Orientation>("Orientation");
    slider->OnOrientationChanged();
    slider->SetWindowRect(slider->GetRect().left, slider->GetRect().top, slider->layoutRect.GetWidth(),
                          slider->layoutRect.GetHeight());
    // Called outright, so the range and the readout's place follow even when a square layout
    // leaves the size as it was.
    slider->OnRectChanged();
    TakeFixedSizeFromSlider();
    SetWindowRect(GetRect().left, GetRect().top, layoutRect.GetWidth(), layoutRect.GetHeight());
    OnRectChanged();
}

void SliderGroup::FollowReadoutEnum() {
    const String path = GetProperty<String>("Readout Enum Controller");
    readoutEnumController =
        path.IsEmpty() || !GetFrame() ? nullptr : GetFrame()->GetEnumParam(path.GetView());
    UpdateReadout();
}

// Goes through the property and not the member: the property's reaction then writes the member and
// lays the group out, so the two agree. A missing property is passed over.
void SliderGroup::SetOffset(const char* property, int value) {
    if (auto* found = GetProperties().find(property))
        found->SetValue<int>(value);
}

void SliderGroup::SetLabelOffset(Point offset) {
    if (offset == labelOffset)
        return;
    SetOffset("Label X Offset", offset.m_x);
    SetOffset("Label Y Offset", offset.m_y);
}

void SliderGroup::SetUnitLabelOffset(Point offset) {
    if (offset == unitLabelOffset)
        return;
    SetOffset("Unit Label X Offset", offset.m_x);
    SetOffset("Unit Label Y Offset", offset.m_y);
}

// ---- Slider

void SliderGroup::ConnectSlider(Slider* newSlider) {
    slider = newSlider;
    slider->focusGained.Connect(gotFocus);
    slider->focusLost.Connect(*this, [this] {
        // A key's release will go to another window now.
        const auto alive = GetToken();
        OnSliderKeyUp();
        if (!alive.expired())
            lostFocus.Emit();
    });
    slider->pressHandled.Connect(*this, [this] { OnSliderPressed(); });
    positionConnection =
        slider->positionChanged.Connect(*this, [this](unsigned thumb) { OnSliderPositionChanged(thumb); });
    slider->relativeDrag.Connect(*this,
                                 [this](unsigned start, int delta) { OnSliderFineStep(start, delta); });
    slider->userPositionChanged.Connect(*this, [this](unsigned) { OnSliderMovedByUser(); });
    slider->mouseReleased.Connect(*this, [this] { OnSliderReleased(); });
    slider->readoutEdited.Connect(*this, [this](const String& text) { OnReadoutTextEntered(text); });
    // This connection runs from group to slider and is therefore bound to the slider. The menu's
    // Edit item sets it off.
    editRequested.Connect(*slider, [this] { slider->EditReadout(); });
    slider->doubleClicked.Connect(*this, [this] { ResetToDefault(); });
    slider->optionClicked.Connect(*this, [this] { ResetToDefault(); });
    slider->gestureStarted.Connect(*this, [this] { BeginGesture(); });
    slider->gestureEnded.Connect(*this, [this] { EndGesture(); });
    slider->stepRequested.Connect(
        *this, [this](bool up, const std::optional<unsigned>& size, bool) { OnSliderKeyStep(up, size); });
    slider->keyReleased.Connect(*this, [this] { OnSliderKeyUp(); });
    slider->mouseHandled.Connect(interacted);
    TakeFixedSizeFromSlider();
}

// Each flag is lifted for its resize, since a fixed side wouldn't take the new size, and then
// copied from the slider. A group of 50 by 50 round a slider with a fixed height of 20 becomes 50
// by 20, its width still free. Needs a slider; both callers have one.
void SliderGroup::TakeFixedSizeFromSlider() {
    fixedHeight = false;
    if (slider->fixedHeight)
        SetWindowRect(GetRect().left, GetRect().top, GetWidth(), slider->GetHeight());
    fixedHeight = slider->fixedHeight;
    fixedWidth = false;
    if (slider->fixedWidth)
        SetWindowRect(GetRect().left, GetRect().top, slider->GetWidth(), GetHeight());
    fixedWidth = slider->fixedWidth;
}

Window* SliderGroup::GetFocusTarget() { return slider; }

void SliderGroup::FocusSlider() {
    if (GetFrame() && slider)
        GetFrame()->SetFocus(slider);
}

void SliderGroup::SetReadoutVisible(bool isShown) {
    if (slider)
        slider->GetReadout().SetVisible(isShown);
}

void SliderGroup::OnSliderPressed() { valueBeforeGesture = GetController()->GetValue(); }

void SliderGroup::OnSliderReleased() {
    // A press that leaves the value as it was makes no undo entry.
    if (GetController()->GetValue() != valueBeforeGesture)
        SendUndoDescription();
}

// ---- Labels

void SliderGroup::SetUnitLabelText(const String& text) {
    if (!unitLabel)
        return;
    unitLabel->SetTextProperty(text);
    Invalidate();
}

void SliderGroup::OnRectChanged() {
    // Just beyond the lower right corner, in the coordinates the group itself is placed in: right
    // 149 and bottom 49 with offsets 3 and -2 give (153, 48).
    if (unitLabel)
        unitLabel->SetWindowRect(GetRect().right + 1 + unitLabelOffset.m_x,
                                 GetRect().bottom + 1 + unitLabelOffset.m_y, unitLabel->GetWidth(),
                                 unitLabel->GetHeight());
}

void SliderGroup::OnEnableChanged() {
    for (const auto* text : {&label, &secondaryLabel, &unitLabel})
        if (*text) {
            (*text)->SetEnabled(IsEnabled());
            (*text)->SetGroupAlpha(IsEnabled() ? 255 : disabledLabelAlpha);
        }
    if (!slider)
        return;
    // While the group is disabled it dims the slider along with itself; the slider then asks its
    // parent and keeps its own group alpha at 255.
    SetGroupAlpha(IsEnabled() ? 255 : slider->GetDisabledAlpha());
    slider->SetEnabled(IsEnabled());
}

void SliderGroup::OnShow() {
    UpdateLabelVisibility();
    if (slider)
        slider->Show();
}

void SliderGroup::OnHide() {
    UpdateLabelVisibility();
    if (slider)
        slider->Hide();
}

// Serves OnShow and OnHide alike, so IsVisible must already give the new state when they are
// called.
void SliderGroup::UpdateLabelVisibility() {
    for (const auto* text : {&label, &secondaryLabel, &unitLabel})
        if (*text)
            (*text)->SetVisible(IsVisible());
}

void SliderGroup::OnColorChanged() {
    // The casts give the list one element type. The unit label is left out, as its colour is a
    // property of its own.
    for (Window* part : {static_cast<Window*>(label.get()), static_cast<Window*>(secondaryLabel.get()),
                         static_cast<Window*>(slider)})
        if (part)
            part->SetColor(GetColor());
}

void SliderGroup::OnAlphaChanged() {
    for (Window* part : {static_cast<Window*>(label.get()), static_cast<Window*>(secondaryLabel.get()),
                         static_cast<Window*>(slider)})
        if (part)
            part->SetAlpha(GetAlpha());
}

void SliderGroup::ApplyLabelColor() {
    const unsigned newColor = GetProperty<unsigned>("Label Color");
    // Compared with the last label colour, not with the texts, which OnColorChanged may have
    // recoloured since; the same colour again changes nothing.
    if (newColor == labelColor)
        return;
    labelColor = newColor;
    for (const auto* text : {&label, &secondaryLabel})
        if (*text)
            (*text)->SetColor(labelColor);
    Invalidate();
}

// ---- The user

void SliderGroup::SetValueFromUser(float value) {
    if (value == GetController()->GetValue())
        return;
    // Setting the value may run listeners that delete the group, and userChangedValue is a member
    // of it.
    const auto alive = GetToken();
    GetController()->Set(value);
    if (!alive.expired())
        userChangedValue.Emit();
}

void SliderGroup::ResetToDefault() {
    const auto alive = GetToken();
    SetValueFromUser(GetController()->GetDefault());
    if (!alive.expired())
        SendUndoDescription();
    // Checked again, since the undo description can end in a deletion as well. This signal goes
    // out even if the value was already the default.
    if (!alive.expired())
        resetToDefault.Emit(this);
}

// Describes the value as the user saw it, with unit or name.
void SliderGroup::SendUndoDescription() {
    const bool showsReadout = slider && slider->GetReadout().IsVisible();
    // A negative count would become a huge unsigned number, -1 for instance 4294967295, so it
    // counts as 0.
    const auto decimals = static_cast<unsigned>(std::max(0, readoutDecimals));
    UI::SendUndoDescription(*this,
                            showsReadout ? slider->GetReadout().GetText()
                                         : String::FromDouble(GetController()->GetValue(), decimals),
                            true);
}

// A Shift-click swaps the value with the one before.
bool SliderGroup::OnMouseDown(Point, unsigned flags) {
    const float value = GetController()->GetValue();
    if (!(flags & InputFlag::Shift)) {
        valueBeforeGesture = value;
        return false;
    }
    const auto alive = GetToken();
    // The exchange is finished before the value is set, so listeners already find the present
    // value noted. With 2 noted and 5 current it sets 2 and notes 5; another Shift-click brings 5
    // back.
    SetValueFromUser(std::exchange(valueBeforeGesture, value));
    if (!alive.expired() && GetController()->GetValue() != value)
        SendUndoDescription();
    return true;
}

bool SliderGroup::OnRightMouseDown(Point point, unsigned) {
    Frame* shownIn = GetFrame();
    // While a window holds the mouse, as in a drag, the press is swallowed: true, but no menu.
    // Without a frame it is false.
    if (!shownIn || shownIn->GetCaptureWindow())
        return shownIn != nullptr;
    const bool isOnLabel = label && Rect::At(0, 0, label->GetWidth(), label->GetHeight()).Contains(point);
    ContextMenu* menu = shownIn->contextMenu;
    if (!menu || !(isOnLabel || (slider && slider->ContainsPoint(point))))
        return false;
    // The frame's menu is shared, so items of the window that used it last must go first.
    menu->Clear();
    const auto add = [&](const char* text, MenuItem item) {
        // The slot outlives this call and so copies the item, while the outer lambda may refer to
        // locals.
        menu->AddItem(text).Connect(*this, [this, item] { OnContextMenuItem(item); });
    };
    if (copyPasteInMenu)
        add("Copy", MenuItem::Copy);
    if (copyPasteInMenu && GetPastedValue())
        add("Paste", MenuItem::Paste);
    if (editInMenu)
        add("Edit", MenuItem::Edit);
    menu->PopUpAt(GetPosition() + point);
    return true;
}

void SliderGroup::OnContextMenuItem(MenuItem item) {
    const float value = GetController()->GetValue();
    switch (item) {
    case MenuItem::Copy: {
        Util::Clipboard::Bytes bytes(sizeof value);
        std::memcpy(bytes.data(), &value, sizeof value);
        // Kept twice: the raw bytes let another group paste the exact value, the text with 5
        // decimals suits whatever takes only text.
        Util::Clipboard::Set(clipboardType, bytes, String::FromDouble(value, 5));
        break;
    }
    case MenuItem::Paste:
        // Asked again, since the clipboard can change between opening the menu and choosing the
        // item.
        if (const auto pasted = GetPastedValue()) {
            // Lets a later Shift-click return to the value before the paste.
            valueBeforeGesture = value;
            EnterValue(*pasted);
        }
        break;
    case MenuItem::Edit: {
        const auto alive = GetToken();
        // Closed first, so the text field opens with the menu out of the way; the token covers a
        // deletion during the closing.
        if (GetFrame() && GetFrame()->contextMenu)
            GetFrame()->contextMenu->Close();
        if (!alive.expired())
            editRequested.Emit();
        break;
    }
    }
}

// The exact value copied from a slider group, or else a text that is a number.
std::optional<float> SliderGroup::GetPastedValue() const {
    constexpr std::uint32_t maxLength = 10000;
    // NaN stands for nothing usable. It stays when the group's own data can't be read or is too
    // short, and the text isn't tried then.
    float value = NAN;
    if (Util::Clipboard::HasData(clipboardType)) {
        const auto bytes = Util::Clipboard::GetData(clipboardType, maxLength);
        // At least 4 bytes, or memcpy would read past the data. Copying bytes also asks for no
        // alignment.
        if (bytes && bytes->size() >= sizeof value)
            std::memcpy(&value, bytes->data(), sizeof value);
    } else {
        value = static_cast<float>(Util::Clipboard::GetString().ToDouble().value_or(NAN));
    }
    return std::isnan(value) ? std::nullopt : std::optional(value);
}

} // namespace UI
