/*
 * Builds one section's row: on the left its switch, name and, if it has types, arrows to step
 * through them; on the right a gauge for the size that reads as a time. The gauge controls the
 * size parameter, but its readout and its text editing go through FormatSectionTime and
 * ParseSectionTime. Links to the bypass parameter dim the label and disable the arrows and the
 * gauge, while the switch isn't disabled here.
 */
#include "Product/Views/Reverb/SectionRow.h"

#include "Canvas/UI/Window.h"
#include "Controller/BoolParam.h"
#include "Controller/EnumParam.h"
#include "Controller/FloatParam.h"
#include "Controller/ReporterFunctions.h"
#include "Kelvane/Audio/ScrollGauge.h"
#include "Kelvane/Pane.h"
#include "Kelvane/Primitive/Label.h"
#include "Product/Views/GaugeStyle.h"
#include "Product/Views/Placement.h"
#include "Product/Views/Reverb/SectionStyle.h"
#include "Product/Views/UIStyle.h"

namespace OrvelReverb {

namespace {

using Controller::Follow;
using Kelvane::MakeView, Kelvane::SetProperty, Kelvane::FlexEdge;
using Kelvane::Primitive::Label;

void Center(Kelvane::View& view) {
    view.GetFlex().SetJustifyContent(Kelvane::JustifyContent::Center);
    view.GetFlex().SetAlignItems(Kelvane::FlexAlignment::Center);
}

std::shared_ptr<Kelvane::Button> MakeArrowButton(const std::string& direction, const std::string& toolTip,
                                                 std::function<void()> action) {
    const auto button = UIStyle::MakePlainButton();
    UIStyle::SetButtonImages(*button, "UI/png/xy blend pad/arrows/" + direction + ".png", UIStyle::Silver,
                             UIStyle::Light);
    SetSize(*button, 22, 30);
    SetProperty<Kelvane::ButtonProperties::CornerRadius>(*button, 2.f);
    UIStyle::SetPushAction(*button, std::move(action));
    button->SetToolTip(toolTip);
    return button;
}

// Both arrows keep a reference to the parameter, which must outlive them. They wrap round at the
// ends: with a maximum of 4, left goes from 0 to 4 and right from 4 to 0. The steps count from 0,
// not from the range's minimum.
std::shared_ptr<Kelvane::View> MakeTypeArrows(Controller::EnumParam& type, const std::string& toolTip) {
    const auto arrows = MakeView<Kelvane::View>(UIStyle::DefaultViewFrame);
    SetSize(*arrows, 64, 30);
    arrows->GetFlex().SetFlexDirection(Kelvane::FlexDirection::Row);
    Center(*arrows);
    arrows->AddChild(MakeArrowButton("left", toolTip, [&type] {
        // The value is unsigned, so 0 has to be caught before 1 is subtracted.
        const unsigned value = type.GetValue();
        type.Set(value == 0 ? type.GetRange().maximum : value - 1);
    }));
    arrows->AddChild(MakeArrowButton("right", toolTip, [&type] {
        const unsigned value = type.GetValue();
        type.Set(value == type.GetRange().maximum ? 0 : value + 1);
    }));
    return arrows;
}

// The switch with the picture of the type, its name and the arrows that change it.
std::shared_ptr<Kelvane::View> MakeTypeView(const ReverbSection& section, unsigned index) {
    const SectionStyle& style = GetSectionStyle(index);
    const auto view = MakeView<Kelvane::View>(UIStyle::DefaultViewFrame);
    SetSize(*view, 64, 76);
    view->GetFlex().SetFlexDirection(Kelvane::FlexDirection::Column);
    Center(*view);

    view->AddChild(MakeSectionSwitch(section, index));

    const auto label = MakeView<Label>(UIStyle::DefaultViewFrame);
    label->SetFont(UIStyle::DefaultFont12);
    label->GetFlex().SetMargin(FlexEdge::Top, -1);
    label->GetFlex().SetMargin(FlexEdge::Bottom, -1);
    view->AddChild(label);
    // The style is captured by reference, so it must live as long as the label. The link is tied
    // to the label, which makes the plain pointer to it sufficient.
    Follow(*label, section.bypass, [label = label.get(), &style](bool bypassed) {
        label->SetTextColor(bypassed ? UIStyle::Steel : style.color);
    });

    // The early reflections have no type, so they get a fixed name and no arrows.
    if (!section.type) {
        label->SetText("Reflections");
        return view;
    }
    // The parameter is captured as well, because the callback receives only a number and the name
    // has to be asked for.
    Follow(*label, section.type, [label = label.get(), param = section.type](unsigned type) {
        label->SetText(param->GetValueName(type).GetBytes());
    });
    const auto arrows = MakeTypeArrows(*section.type, style.arrowToolTip);
    view->AddChild(arrows);
    // Disabling goes through the container to the buttons in it. The label isn't part of it and
    // only changes its colour.
    Follow(*arrows, section.bypass,
           [arrows = arrows.get()](bool bypassed) { SetControlsEnabled(*arrows, !bypassed); });
    return view;
}

std::shared_ptr<Kelvane::View> MakeSizeGauge(const ReverbSection& section, unsigned index) {
    using namespace Kelvane::KnobProperties;
    const auto gauge = MakeView<Kelvane::ScrollGauge>(UIStyle::DefaultViewFrame);
    StyleGauge(*gauge);
    SetGaugePictures(*gauge, GetSectionStyle(index).gaugePictures);
    SetProperty<LabelText>(*gauge, "Space");
    SetProperty<Scale>(*gauge, Kelvane::FloatScale::ExpScale(5));
    gauge->GetFlex().SetPosition(FlexEdge::Top, 4);
    gauge->SetToolTip(GetSectionStyle(index).gaugeToolTip);
    // Ignores the gauge's own value, which is a size, and shows the section's time or note
    // instead. The section is copied, but its pointers lead to the live parameters. Early
    // reflections are shown without decimals, tails with two below 10 and one from there on.
    gauge->SetReadoutFormatter([section, index](float, const std::string&, int) {
        return index == 0 ? FormatSectionTime(section, 0, 0) : FormatSectionTime(section, 2, 1);
    });
    // Editing starts with two decimals at any length, so 12.34 can be edited in full where a
    // tail's readout shows only one decimal.
    gauge->SetInlineEditTextProvider([section](int) { return FormatSectionTime(section, 2, 2); });
    // A typed number comes back as a size, which is what the gauge controls. For a note the
    // parameters are already set and the result is empty.
    gauge->SetInlineEditInterpreter(
        [section](const std::string& text) { return ParseSectionTime(section, text); });
    // The property is written in full because Controller is also the name of a namespace.
    if (section.size)
        SetProperty<Kelvane::KnobProperties::Controller>(*gauge, section.size);
    Follow(*gauge, section.bypass, [gauge = gauge.get()](bool bypassed) { gauge->SetEnabled(!bypassed); });
    return gauge;
}

} // namespace

// The index must be the section's place in ReverbSections, since it selects the style and the
// readout's decimals.
std::shared_ptr<Kelvane::Pane> MakeSectionRow(const ReverbSection& section, unsigned index) {
    const auto row = MakeView<Kelvane::Pane>(UIStyle::DefaultViewFrame);
    row->GetFlex().SetFlexDirection(Kelvane::FlexDirection::Row);
    row->GetFlex().SetFlexGrow(1);
    Center(*row);
    row->AddChild(MakeTypeView(section, index));
    row->AddChild(MakeSizeGauge(section, index));
    return row;
}

void SetControlsEnabled(Kelvane::View& view, bool enabled) {
    // The search ends at the first view that can be disabled, and what lies inside that control is
    // left to it. Other views only pass the call on to their children, so a whole row can be
    // given.
    if (auto* const control = dynamic_cast<Kelvane::CanDisable*>(&view)) {
        control->SetEnabled(enabled);
        return;
    }
    for (const auto& child : view.GetChildren())
        SetControlsEnabled(*child, enabled);
}

} // namespace OrvelReverb
