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
#include "Product/Views/UIStyle.h"

#include <vector>

namespace OrvelReverb {

namespace {

using Controller::Follow;
using Kelvane::MakeView, Kelvane::SetProperty, Kelvane::FlexEdge;
using Kelvane::Primitive::Label;

struct Texts {
    std::string gaugeColor, gaugeToolTip, switchToolTip, arrowToolTip;
    std::vector<std::string> pictures; // by type
};

const Texts& GetTexts(unsigned index) {
    static const Texts texts[] = {
        {"blue",
         "Changes the size and time of the early reflections.",
         "Enables or disables early reflections.",
         "",
         {"1/room"}},
        {"purple",
         "Changes the size and time of the medium size reverb.",
         "Enables or disables the medium size reverb.",
         "Switches between Room, Plate, or Medium Chamber.",
         {"2/plate", "2/chamber", "3/hall"}},
        {"salmon",
         "Changes the size and time of the large size reverb.",
         "Enables or disables the large size reverb.",
         "Switches between Hall or Large Chamber.",
         {"3/hall", "3/lg-chamber"}},
    };
    return texts[index];
}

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

std::shared_ptr<Kelvane::View> MakeTypeArrows(Controller::EnumParam& type, const std::string& toolTip) {
    const auto arrows = MakeView<Kelvane::View>(UIStyle::DefaultViewFrame);
    SetSize(*arrows, 64, 30);
    arrows->GetFlex().SetFlexDirection(Kelvane::FlexDirection::Row);
    Center(*arrows);
    arrows->AddChild(MakeArrowButton("left", toolTip, [&type] {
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
    const Texts& texts = GetTexts(index);
    const auto view = MakeView<Kelvane::View>(UIStyle::DefaultViewFrame);
    SetSize(*view, 64, 76);
    view->GetFlex().SetFlexDirection(Kelvane::FlexDirection::Column);
    Center(*view);

    const auto button = UIStyle::MakePlainButton();
    SetSize(*button, 30, 30);
    button->SetToolTip(texts.switchToolTip);
    button->accessibleName = "Bypass the " + section.name;
    if (section.bypass)
        SetProperty<Kelvane::ButtonProperties::Interaction>(
            *button, Kelvane::ButtonInteractions::Toggle{section.bypass});
    view->AddChild(button);

    const auto label = MakeView<Label>(UIStyle::DefaultViewFrame);
    label->SetFont(UIStyle::DefaultFont12);
    label->GetFlex().SetMargin(FlexEdge::Top, -1);
    label->GetFlex().SetMargin(FlexEdge::Bottom, -1);
    view->AddChild(label);
    Follow(*label, section.bypass, [label = label.get(), index](bool bypassed) {
        label->SetTextColor(bypassed ? UIStyle::Steel : UIStyle::SectionColors[index]);
    });

    const auto showType = [button = button.get(), label = label.get(), index](const std::string& name,
                                                                              std::size_t type) {
        const auto& pictures = GetTexts(index).pictures;
        label->SetText(name);
        if (type < pictures.size())
            UIStyle::SetButtonImages(*button, "UI/png/xy blend pad/modes/" + pictures[type] + ".png",
                                     UIStyle::SectionColors[index], UIStyle::LightSectionColors[index]);
    };
    if (index == 0)
        showType("Reflections", 0);
    if (!section.type)
        return view;
    Follow(*view, section.type, [showType, param = section.type](unsigned type) {
        showType(param->GetValueName(type).GetBytes(), type);
    });
    const auto arrows = MakeTypeArrows(*section.type, texts.arrowToolTip);
    view->AddChild(arrows);
    Follow(*arrows, section.bypass,
           [arrows = arrows.get()](bool bypassed) { SetControlsEnabled(*arrows, !bypassed); });
    return view;
}

std::shared_ptr<Kelvane::View> MakeSizeGauge(const ReverbSection& section, unsigned index) {
    using namespace Kelvane::KnobProperties;
    const auto gauge = MakeView<Kelvane::ScrollGauge>(UIStyle::DefaultViewFrame);
    StyleGauge(*gauge);
    SetGaugePictures(*gauge, GetTexts(index).gaugeColor);
    SetProperty<LabelText>(*gauge, "Space");
    SetProperty<Scale>(*gauge, Kelvane::FloatScale::ExpScale(5));
    gauge->GetFlex().SetPosition(FlexEdge::Top, 4);
    gauge->SetToolTip(GetTexts(index).gaugeToolTip);
    gauge->SetReadoutFormatter([section, index](float, const std::string&, int) {
        return index == 0 ? FormatSectionTime(section, 0, 0) : FormatSectionTime(section, 2, 1);
    });
    gauge->SetInlineEditTextProvider([section](int) { return FormatSectionTime(section, 2, 2); });
    gauge->SetInlineEditInterpreter(
        [section](const std::string& text) { return ParseSectionTime(section, text); });
    if (section.size)
        SetProperty<Kelvane::KnobProperties::Controller>(*gauge, section.size);
    Follow(*gauge, section.bypass, [gauge = gauge.get()](bool bypassed) { gauge->SetEnabled(!bypassed); });
    return gauge;
}

} // namespace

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
    if (auto* const control = dynamic_cast<Kelvane::CanDisable*>(&view)) {
        control->SetEnabled(enabled);
        return;
    }
    for (const auto& child : view.GetChildren())
        SetControlsEnabled(*child, enabled);
}

} // namespace OrvelReverb
