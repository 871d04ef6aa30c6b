/*
 * Combines a slider with a label, an optional second label line and a unit label, and registers
 * this as the factory's default slider group. The slider is a child that fills the group, while
 * the labels are children of the group's parent and are placed around it. Changes of size or label
 * text both end in OnRectChanged, which lays out the slider first, then the labels, then the
 * slider's position marks. Until a slider is connected it does nothing.
 */
#include "Canvas/UI/Widgets/Sliders/SimpleSliderGroup.h"

#include "Canvas/UI/Frame.h"
#include "Canvas/UI/WidgetFactory.h"
#include "Canvas/UI/Widgets/Buttons/SideLabel.h"
#include "Canvas/UI/Widgets/Sliders/Slider.h"
#include "Canvas/UI/Widgets/Texts/Text.h"

namespace UI {

namespace {

constexpr Size horizontalSize{100, 21}, verticalSize{41, 100};
constexpr unsigned black = 0xFF000000;

const bool isDefault = [] {
    WidgetFactory::GetDefault().createSliderGroup =
        [](Frame* frame, Window* parent, const String& name, const String& label, Orientation orientation,
           Controller::FloatParam* parameter) -> SliderGroupBase* {
        return new SimpleSliderGroup(frame, parent, name, label, orientation, parameter);
    };
    return true;
}();

void PlaceAt(Window& window, int left, int top) {
    window.SetWindowRect(left, top, window.GetWidth(), window.GetHeight());
}

} // namespace

SimpleSliderGroup::SimpleSliderGroup(Frame* windowFrame, Window* windowParent, String windowName,
                                     const String& labelText, Orientation orientation,
                                     Controller::FloatParam* parameter)
    : SliderGroup(windowFrame, windowParent, std::move(windowName), orientation, parameter) {
    layoutSaveMode = LayoutSaveMode::Save;
    // Both labels are made before the slider is connected, since the layout uses them without a
    // test as soon as there is a slider.
    label = MakeLabel(" Label", "");
    label->toolTipSource = this;
    label->SetEnabled(true);
    label->clicked.Connect(*this, [this] { FocusSlider(); });
    AddProperty<String>("Label", "String", labelText);
    GetPropertyChangedSignal("Label").Connect(*this, [this] { ApplyLabelText(); });
    unitLabel = MakeLabel(" Unit Label", "");

    auto* made = new Slider(GetFrame(), this, GetName() + " Slider", orientation);
    made->layoutSaveMode = LayoutSaveMode::Save;
    ConnectSlider(made);
    const Size size = orientation == Orientation::Horizontal ? horizontalSize : verticalSize;
    SetWindowRect(GetRect().left, GetRect().top, size.m_xWidth, size.m_yHeight);
    made->GetReadout().clicked.Connect(*made, [made] { made->EditReadout(); });
    made->GetReadout().SetEnabled(true);

    ApplyLabelText();
    // A layout or a style sheet may still place it elsewhere.
    auto* offset = GetProperties().find("Label Y Offset");
    // Puts the label above the slider: a height of 15 gives an offset of -17. The label needs its
    // text first, as its height is read here. The change is announced only if the style value took
    // effect.
    if (orientation == Orientation::Horizontal && offset &&
        offset->SetStyleValue(-(label->GetHeight() + 2)) == Util::PropertyValue::StyleChange::Live)
        offset->EmitChanged();
    SimpleSliderGroup::ApplyAppearance();
    SimpleSliderGroup::UpdateMinimumEnd();
    UpdateAll();
}

// ---- Labels

std::unique_ptr<Text> SimpleSliderGroup::MakeLabel(const char* suffix, const String& text) {
    auto made =
        std::make_unique<Text>(GetFrame(), GetParent(), GetName() + suffix, text,
                               TextOptions{.autoSize = true, .layoutSaveMode = LayoutSaveMode::NoSave});
    // The unique_ptr owns the label; if the parent deleted it too, it would be destroyed twice.
    made->ownedByParent = false;
    KeepBeside(*made, *this);
    return made;
}

// Splits the text at the first line feed; any further ones stay in the second label. That label
// exists only while there is a line feed.
void SimpleSliderGroup::ApplyLabelText() {
    const String text = GetLabelText();
    const auto lineFeed = text.FindChar('\n');
    label->SetTextProperty(lineFeed ? text.Left(*lineFeed) : text);
    if (!lineFeed) {
        secondaryLabel.reset();
    } else if (const String rest = text.Mid(*lineFeed + 1); secondaryLabel) {
        secondaryLabel->SetTextProperty(rest);
    } else {
        secondaryLabel = MakeLabel(" Second Label", rest);
        secondaryLabel->toolTipSource = this;
        // A new label has missed earlier changes of color and visibility, so it takes over the
        // current ones.
        secondaryLabel->SetColor(labelColor);
        secondaryLabel->SetVisible(IsVisible());
    }
    OnRectChanged();
}

void SimpleSliderGroup::OnColorChanged() {
    if (slider)
        slider->SetColor(GetColor());
}

void SimpleSliderGroup::ApplyAppearance() {
    // Remembered for a second label that is made later.
    labelColor = black;
    for (const auto* text : {&label, &secondaryLabel, &unitLabel})
        if (*text)
            (*text)->SetColor(black);
}

// ---- Layout

void SimpleSliderGroup::OnRectChanged() {
    if (!slider)
        return;
    // In the group's own coordinates, whereas the labels are placed from GetRect, in those of the
    // parent.
    slider->SetWindowRect(0, 0, GetWidth(), GetHeight());
    slider->LayoutReadout();
    if (slider->orientation == Orientation::Vertical)
        LayoutVertical();
    else
        LayoutHorizontal();
    UpdateSliderPosition();
    UpdateDefaultPosition();
}

void SimpleSliderGroup::LayoutVertical() {
    const Rect& place = GetRect();
    const int middle = place.left + GetWidth() / 2;
    PlaceAt(*label, middle + labelOffset.m_x - label->GetWidth() / 2, place.top + labelOffset.m_y);
    if (secondaryLabel)
        PlaceAt(*secondaryLabel, middle + labelOffset.m_x - secondaryLabel->GetWidth() / 2,
                label->GetRect().bottom - 2);
    // The bottom is the last row of the group, so the 1 puts the unit label just below it.
    PlaceAt(*unitLabel, middle + unitLabelOffset.m_x - unitLabel->GetWidth() / 2,
            place.bottom + unitLabelOffset.m_y + 1);
}

void SimpleSliderGroup::LayoutHorizontal() {
    const Rect& place = GetRect();
    const int middle = place.top + GetHeight() / 2;
    // With two lines the first moves up so that they meet around the middle. A height of 14 gives
    // a rise of -5: the first label covers 12 rows above the middle and 2 from it on, and the
    // second starts at the middle, overlapping by 2.
    const int rise = secondaryLabel ? 2 - label->GetHeight() / 2 : 0;
    PlaceAt(*label, place.left + labelOffset.m_x, middle - label->GetHeight() / 2 + labelOffset.m_y + rise);
    if (secondaryLabel)
        PlaceAt(*secondaryLabel,
                label->GetRect().left + label->GetWidth() / 2 - secondaryLabel->GetWidth() / 2,
                middle + labelOffset.m_y);
    PlaceAt(*unitLabel, place.right + unitLabelOffset.m_x + 1,
            middle + unitLabelOffset.m_y - unitLabel->GetHeight() / 2);
}

// ---- Value

void SimpleSliderGroup::SetParamValue(float value) {
    // Enumerated values are rounded to a whole step and kept in range. Others take the path of
    // typed text, in the units of the readout: 0.5 with a scale of 100 is entered as 50.
    if (readoutEnumController)
        EnterValue(ClampToRange(static_cast<float>(RoundToInt(value))));
    else
        OnReadoutTextEntered(String::FromDouble(value * readoutScale));
}

void SimpleSliderGroup::UpdateMinimumEnd() {
    const bool isInfinite = GetController()->IsMinusInfinityAtMinimum();
    // The lowest value gets a text of its own only if the controller treats it as minus infinity;
    // otherwise both fields are cleared. UpdateReadout comes last so that it runs with the new
    // state.
    minEndValue = isInfinite ? std::optional(GetRange().minimum) : std::nullopt;
    minEndText = isInfinite ? "-Inf" : String();
    UpdateReadout();
}

} // namespace UI
