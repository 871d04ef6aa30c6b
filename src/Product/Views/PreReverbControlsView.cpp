#include "Product/Views/PreReverbControlsView.h"

#include "Controller/ReporterFunctions.h"
#include "Product/Views/GaugeStyle.h"
#include "Product/Views/Reverb/NoteDivisions.h"
#include "Product/Views/TempoSyncedScrollGauge.h"
#include "Product/Views/UIStyle.h"

namespace OrvelReverb {

using Kelvane::MakeView, Kelvane::SetProperty;

PreReverbControlsView::PreReverbControlsView(const Kelvane::Rect& viewFrame)
    : Pane(viewFrame),
      smoothPowerButton(UIStyle::StylePowerButton("UI/png/common/power.png", true)),
      smoothGauge(MakeView<Kelvane::ScrollGauge>(UIStyle::DefaultViewFrame)),
      preDelayGauge(MakeView<TempoSyncedScrollGauge>(UIStyle::DefaultViewFrame)) {
    using namespace Kelvane::KnobProperties;
    GetFlex().SetJustifyContent(Kelvane::JustifyContent::SpaceEvenly);
    GetFlex().SetAlignItems(Kelvane::FlexAlignment::Center);
    SetProperty<Kelvane::PaneProperties::BackgroundColor>(*this, UIStyle::Panel);

    auto& buttonFlex = smoothPowerButton->GetFlex();
    buttonFlex.SetWidth(20);
    buttonFlex.SetHeight(20);
    buttonFlex.SetFlexPosition(Kelvane::FlexPosition::Absolute);
    buttonFlex.SetPosition(Kelvane::FlexEdge::Left, 11);
    buttonFlex.SetPosition(Kelvane::FlexEdge::Top, 0);
    smoothPowerButton->SetToolTip("Enables/disables processing through the smoothing module.");
    smoothPowerButton->accessibleName = "Bypass smoothing";

    StyleGauge(*smoothGauge);
    SetGaugePictures(*smoothGauge, "neutral");
    SetProperty<LabelText>(*smoothGauge, "Smooth");
    SetProperty<ReadoutPrecision>(*smoothGauge, 0);
    smoothGauge->SetToolTip("Smooths out the reverb tail.");

    const auto smoothGroup = MakeView<Kelvane::FlexItemView>(UIStyle::DefaultViewFrame);
    smoothGroup->GetFlex().SetJustifyContent(Kelvane::JustifyContent::Center);
    smoothGroup->GetFlex().SetAlignItems(Kelvane::FlexAlignment::Center);
    smoothGroup->GetFlex().SetWidth(85);
    smoothGroup->GetFlex().SetHeight(84);
    smoothGroup->AddChild(smoothGauge);
    smoothGroup->AddChild(smoothPowerButton);

    SetGaugePictures(*preDelayGauge, "neutral");
    SetProperty<LabelText>(*preDelayGauge, "Pre-Delay");
    SetProperty<ReadoutPrecision>(*preDelayGauge, 2);
    SetProperty<TempoSyncedScrollGaugeProperties::GaugeToolTip>(
        *preDelayGauge, "Adjusts the time before which the reverb begins.");
    SetProperty<TempoSyncedScrollGaugeProperties::SyncButtonToolTip>(
        *preDelayGauge, "Synchronizes Pre-Delay to the BPM of the DAW.");
    preDelayGauge->GetFlex().SetWidth(85);
    preDelayGauge->GetFlex().SetHeight(90);
    preDelayGauge->GetGauge().SetInlineEditInterpreter(
        [owner = preDelayGauge.get()](const std::string& text) {
            return ParseTime(text, owner->GetSyncSwitch(), ::Controller::PreDelayNotes);
        });

    AddChild(preDelayGauge);
    AddChild(smoothGroup);
}

void PreReverbControlsView::ConnectControllers(Controller::BoolParam* smoothingBypass,
                                               Controller::FloatParam* smoothingAmount,
                                               Controller::BoolParam* preDelaySync,
                                               Controller::EnumParam* syncedPreDelay,
                                               Controller::FloatParam* freePreDelay) {
    if (smoothingAmount)
        SetProperty<Kelvane::KnobProperties::Controller>(*smoothGauge, smoothingAmount);
    {
        using namespace TempoSyncedScrollGaugeProperties;
        SetProperty<SyncEnabledController>(*preDelayGauge, preDelaySync);
        SetProperty<SyncedController>(*preDelayGauge, syncedPreDelay);
        SetProperty<UnsyncedController>(*preDelayGauge, freePreDelay);
    }
    if (!smoothingBypass)
        return;
    SetProperty<Kelvane::ButtonProperties::Interaction>(*smoothPowerButton,
                                                        Kelvane::ButtonInteractions::Toggle{smoothingBypass});
    Controller::Follow(*this, smoothingBypass, [this](bool bypassed) { smoothGauge->SetEnabled(!bypassed); });
}

} // namespace OrvelReverb
