/*
 * Builds a scroll gauge with a small sync button in its corner, and switches the gauge between two
 * parameters. ChooseController reads the switch and both parameters and hands the gauge the one
 * that applies. It runs when one of these three properties changes and when the switch's value
 * signal fires. The other properties here pass a colour or a tooltip to the views inside.
 */
#include "Product/Views/TempoSyncedScrollGauge.h"

#include "Product/Views/GaugeStyle.h"
#include "Product/Views/UIStyle.h"

namespace OrvelReverb {

namespace {

using Kelvane::Button, Kelvane::FlexEdge;
using Mode = Button::Mode;
using State = Button::State;

// The border that shows the button as on, also during the press that turns it on.
void SetActiveBorder(Button& button, const Kelvane::Color& color) {
    for (const Mode mode : {Mode::Normal, Mode::Pressed, Mode::Hover, Mode::HoverPressed})
        button.SetBorderColor(color, mode, State::Active);
    button.SetBorderColor(color, Mode::HoverPressed, State::Inactive);
}

std::shared_ptr<Button> MakeSyncButton() {
    const auto button = Kelvane::MakeView<Button>(UIStyle::DefaultViewFrame);
    // A radius of 10 is half of the 20 by 20 size set below, which makes the button round.
    Kelvane::SetProperty<Kelvane::ButtonProperties::CornerRadius>(*button, 10.f);
    UIStyle::SetBackgroundColors(*button, {});
    UIStyle::SetButtonImage(*button, UIStyle::LoadImage("UI/png/common/bpm-sync.png"));
    // Sets every slot, so it must come before the two settings that replace some of them. Slate
    // remains for the inactive Normal and Pressed modes.
    UIStyle::SetBorderColors(*button, UIStyle::Slate);
    button->SetBorderColor(UIStyle::Steel, Mode::Hover, State::Inactive);
    SetActiveBorder(*button, UIStyle::Light);
    auto& flex = button->GetFlex();
    // Placed by its own offsets, so it doesn't push the gauge aside.
    flex.SetFlexPosition(Kelvane::FlexPosition::Absolute);
    flex.SetPosition(FlexEdge::Left, 5);
    flex.SetPosition(FlexEdge::Top, 5);
    flex.SetWidth(20);
    flex.SetHeight(20);
    return button;
}

} // namespace

namespace TempoSyncedScrollGaugeProperties {

void SyncEnabledController::Changed(TempoSyncedScrollGauge& gauge, Controller::BoolParam* param) {
    // Drops the connection to the previous parameter first, or its signal would still reach this
    // gauge.
    gauge.switchTracker.reset();
    std::optional<Kelvane::ButtonInteraction> interaction;
    if (param) {
        gauge.switchTracker = std::make_unique<Tracker>();
        // The gauge can be captured by reference because it owns the tracker that the connection
        // is tied to.
        param->GetValueSignal().Connect(*gauge.switchTracker, [&gauge](bool) { gauge.ChooseController(); });
        interaction = Kelvane::ButtonInteractions::Toggle{param};
    }
    gauge.ChooseController();
    Kelvane::SetProperty<Kelvane::ButtonProperties::Interaction>(gauge.GetSyncButton(), interaction);
}

void SyncButtonActiveColor::Changed(TempoSyncedScrollGauge& gauge, const Kelvane::Color& color) {
    SetActiveBorder(gauge.GetSyncButton(), color);
}

void SyncButtonToolTip::Changed(TempoSyncedScrollGauge& gauge, const std::string& text) {
    gauge.GetSyncButton().SetToolTip(text);
}

void GaugeToolTip::Changed(TempoSyncedScrollGauge& gauge, const std::string& text) {
    gauge.GetGauge().SetToolTip(text);
}

} // namespace TempoSyncedScrollGaugeProperties

TempoSyncedScrollGauge::TempoSyncedScrollGauge(const Kelvane::Rect& viewFrame)
    : FlexItemView(viewFrame),
      HasProperties<TempoSyncedScrollGauge, TempoSyncedScrollGaugeProperties::All>(*this),
      syncButton(MakeSyncButton()),
      gauge(Kelvane::MakeView<Kelvane::ScrollGauge>(UIStyle::DefaultViewFrame)) {
    StyleGauge(*gauge);
    Kelvane::SetProperty<Kelvane::KnobProperties::Scale>(*gauge, Kelvane::FloatScale::ExpScale(10));
    GetFlex().SetFlexDirection(Kelvane::FlexDirection::Column);
    GetFlex().SetJustifyContent(Kelvane::JustifyContent::Center);
    GetFlex().SetAlignItems(Kelvane::FlexAlignment::Center);
    AddChild(gauge);
    AddChild(syncButton);
}

Controller::BoolParam* TempoSyncedScrollGauge::GetSyncSwitch() const {
    return Kelvane::GetProperty<TempoSyncedScrollGaugeProperties::SyncEnabledController>(*this);
}

void TempoSyncedScrollGauge::ChooseController() {
    using namespace TempoSyncedScrollGaugeProperties;
    const auto* syncSwitch = GetSyncSwitch();
    auto* const note = Kelvane::GetProperty<SyncedController>(*this);
    auto* const time = Kelvane::GetProperty<UnsyncedController>(*this);
    // The properties may be set in any order. Until the last one arrives, the gauge keeps the
    // controller it had.
    if (!syncSwitch || !note || !time)
        return;
    // One branch is converted explicitly because the two pointer types differ; the other then
    // converts to the same type.
    Kelvane::SetProperty<Kelvane::KnobProperties::Controller>(
        *gauge, syncSwitch->GetValue() ? Kelvane::EnumOrFloatController(note) : time);
}

} // namespace OrvelReverb
