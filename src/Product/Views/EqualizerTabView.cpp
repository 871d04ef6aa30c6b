/*
 * Shows two tabs above a container that holds the panel of the selected equaliser. Init makes the
 * tabs and the container, SetEQModuleControllers binds them to parameters, and ViewDidMoveToWindow
 * gives the container the factory for its panels. A click on a tab changes selectedModule, the
 * container's key follows it, and MakePanel turns the key back into an equaliser. Tabs, keys and
 * module numbers must therefore keep one order, with the pre-equaliser first.
 */
#include "Product/Views/EqualizerTabView.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Frame.h"
#include "Controller/EnumToBool.h"
#include "Controller/ReporterFunctions.h"
#include "DSP/Element/ChannelConfig.h"
#include "Kelvane/Label.h"
#include "Kelvane/LazilyLoadedViewContainer.h"
#include "Kelvane/Pane.h"
#include "Product/Views/BuildupMeterViewHeader.h"
#include "Product/Views/Equalizer/EqualizerPanel.h"
#include "Product/Views/Equalizer/EqualizerPanelController.h"
#include "Product/Views/Equalizer/EqualizerView.h"
#include "Product/Views/Placement.h"
#include "Product/Views/UIStyle.h"

namespace OrvelReverb {

namespace {

using Kelvane::FlexAlignment, Kelvane::FlexEdge, Kelvane::JustifyContent, Kelvane::MakeView;
using Kelvane::SetProperty;
namespace Look = Kelvane::ButtonProperties;

// The border's width is also the padding of this view and the distance of the tabs from the top,
// so tabs and panels begin where the drawn border ends.
constexpr float Border = 7, TabWidth = 130, TabHeight = 36;

// By EQType.
constexpr std::array<const char*, 2> moduleKeys{"PreEqualizer", "PostEqualizer"};

std::shared_ptr<Kelvane::Pane> MakeBackground() {
    using namespace Kelvane::PaneProperties;
    const auto pane = MakeView<Kelvane::Pane>();
    CoverParent(*pane);
    SetProperty<BackgroundColor>(*pane, UIStyle::NearBlack);
    SetProperty<Kelvane::PaneProperties::BorderColor>(*pane, UIStyle::DarkGrey);
    SetProperty<BorderWidth>(*pane, Border);
    SetProperty<CornerRadius>(*pane, std::array<float, 4>{10, 10, 0, 0});
    return pane;
}

void SetTabColors(Kelvane::Button& button) {
    using Button = Kelvane::Button;
    using Mode = Button::Mode;
    using State = Button::State;
    // The active tab has one colour in all three modes, so the mouse doesn't change it.
    for (const Mode mode : {Mode::Normal, Mode::Hover, Mode::HoverPressed})
        button.SetBackgroundColor(UIStyle::DarkGrey, mode, State::Active);
    // An inactive tab has the colour of the background, lightens under the mouse, and when pressed
    // already takes the colour of an active one.
    button.SetBackgroundColor(UIStyle::NearBlack, Mode::Normal, State::Inactive);
    button.SetBackgroundColor(UIStyle::Charcoal, Mode::Hover, State::Inactive);
    button.SetBackgroundColor(UIStyle::DarkGrey, Mode::HoverPressed, State::Inactive);
    for (const State state : {State::Active, State::Inactive})
        button.SetBorderColor(UIStyle::DarkGrey, Mode::Normal, state);
}

} // namespace

EqualizerTabView::EqualizerTabView(const Kelvane::Rect& viewFrame) : View(viewFrame) {
    GetFlex().SetPadding(FlexEdge::All, Border);
}

EqualizerTabView::~EqualizerTabView() = default;

void EqualizerTabView::Init() {
    // Added first, so that it lies behind the tabs and the content.
    AddChild(MakeBackground());

    // The place in this list is the module's number: SetEQModuleControllers picks bypass, tooltip
    // and radio value by it.
    tabs = {MakeTab("Pre EQ", "Enables/disables EQ processing of the input signal.", {0, 0, 0, 10}),
            MakeTab("Reverb EQ", "Enables/disables EQ processing of the reverb.", {0, 0, 10, 0})};
    const auto bar = MakeView<Kelvane::View>();
    auto& place = bar->GetFlex();
    place.SetHeight(TabHeight);
    // The bar takes no room in the layout, so the content reaches up to the border and lies
    // beneath the tabs.
    place.SetFlexPosition(Kelvane::FlexPosition::Absolute);
    place.SetPosition(FlexEdge::Horizontal, 0);
    place.SetPosition(FlexEdge::Top, Border);
    place.SetJustifyContent(JustifyContent::Center);
    place.SetAlignSelf(FlexAlignment::Center);
    for (const Tab& tab : tabs)
        bar->AddChild(tab.button);
    AddChild(bar);

    // Stays empty until it has both a key and a factory, which come from two later calls.
    content = MakeView<Kelvane::LazilyLoadedViewContainer>();
    content->GetFlex().SetFlexGrow(1);
    AddChild(content);
}

// The power button and the label lie in a row inside the tab's button. The parts are returned
// together because SetEQModuleControllers binds each of them separately.
EqualizerTabView::Tab EqualizerTabView::MakeTab(const char* text, const char* powerToolTip,
                                                const std::array<float, 4>& corners) {
    Tab tab{.button = MakeView<Kelvane::Button>(),
            .powerButton = UIStyle::StylePowerButton("UI/png/common/power.png", true),
            .label = MakeView<Kelvane::Label>()};
    auto& powerPlace = tab.powerButton->GetFlex();
    powerPlace.SetPadding(FlexEdge::Right, 4);
    powerPlace.SetPadding(FlexEdge::Top, 2);
    powerPlace.SetHeightPercent(100);
    SetProperty<Look::Padding>(*tab.powerButton, 0.f);
    tab.powerButton->SetToolTip(powerToolTip);

    SetProperty<Kelvane::LabelProperties::LabelText>(*tab.label, text);
    SetProperty<Kelvane::LabelProperties::Font>(*tab.label, UIStyle::DefaultFont14);

    SetTabColors(*tab.button);
    SetProperty<Look::CornerRadius>(*tab.button, corners);
    SetSize(*tab.button, TabWidth, TabHeight);
    const auto row = MakeView<Kelvane::View>();
    // The row fills the button, so its contents are centred in the whole tab.
    CoverParent(*row);
    row->GetFlex().SetJustifyContent(JustifyContent::Center);
    row->GetFlex().SetAlignContent(FlexAlignment::Center);
    row->AddChild(tab.powerButton);
    row->AddChild(tab.label);
    tab.button->AddChild(row);
    return tab;
}

void EqualizerTabView::SetEQModuleControllers(const EQModuleControllers& newControllers) {
    namespace Interactions = Kelvane::ButtonInteractions;
    // Kept because MakePanel needs the controllers and the sample rate later, when the container
    // asks for a panel.
    controllers = newControllers;
    constexpr std::array<const char*, 2> toolTips{"Displays Pre EQ.", "Displays Reverb EQ."};
    for (unsigned i = 0; i < tabs.size(); ++i) {
        const Tab& tab = tabs[i];
        auto* const bypass = (i == 0 ? controllers.preEqualizer : controllers.postEqualizer)->bypass;
        // Dims the label of a bypassed equaliser, whether or not its tab is selected.
        Controller::Follow(tracker, bypass, [&label = *tab.label](bool isBypassed) {
            SetProperty<Kelvane::LabelProperties::TextColor>(label,
                                                             isBypassed ? UIStyle::Silver : UIStyle::Light);
        });
        // The parameter is a bypass, so the equaliser is at work while it is false.
        SetProperty<Look::Interaction>(*tab.powerButton, Interactions::Toggle{bypass});
        SetProperty<Look::Interaction>(
            *tab.button,
            Interactions::Radio{std::make_shared<Controller::EnumToBool>(controllers.selectedModule, i)});
        tab.button->SetToolTip(toolTips[i]);
    }

    Controller::Follow(tracker, controllers.selectedModule, [this](unsigned module) {
        // A number without a key falls back to the first: 1 gives PostEqualizer, and 2 would give
        // PreEqualizer instead of reading past the array.
        SetProperty<Kelvane::LazilyLoadedViewContainerProperties::ViewKey>(
            *content, moduleKeys[module < moduleKeys.size() ? module : 0]);
    });
}

void EqualizerTabView::ViewDidMoveToWindow() {
    const UI::Frame* const uiFrame = GetBackingWindow().GetFrame();
    // The factory holds on to this canvas, so it is set again whenever the view enters a window
    // that has one. Init must have made the container by then.
    if (UI::Canvas* const canvas = uiFrame ? uiFrame->GetCanvas() : nullptr)
        content->SetViewFactory([this, canvas](const std::string& key) { return MakePanel(*canvas, key); },
                                tabs.size());
}

// Uses the controllers as they are when the container calls it, so SetEQModuleControllers has to
// come before the first panel.
std::shared_ptr<Kelvane::View> EqualizerTabView::MakePanel(UI::Canvas& canvas, const std::string& key) const {
    // Any key but the second one gives the pre-equaliser's panel.
    const bool isPost = key == moduleKeys[1];
    const auto* const config =
        Controller::GetKVCObject<Controller::EnumParam>(canvas.ValueForKeyPath("channelConfig"));
    // Without a channel configuration the spectrum is made for two channels.
    const auto channels = config ? DSP::GetChannelCount(DSP::ChannelConfig{config->GetValue()}) : 2;

    auto panel = MakeView<EqualizerPanel>();
    panel->GetFlex().SetFlexGrow(1);
    // The spectrum comes before the controller, because EqualizerView::SetController asserts that
    // it exists. The streamer's name becomes part of the path to the spectrum's data, so it must
    // be that of the processing element.
    panel->GetEqualizerView().CreateSpectrumView(static_cast<int>(channels),
                                                 isPost ? "PostEqualizerSmoothAudioStreamer"
                                                        : "PreEqualizerSmoothAudioStreamer",
                                                 controllers.sampleRate);
    panel->SetController(isPost ? controllers.postEqualizer : controllers.preEqualizer);
    // Only the reverb's equaliser has the buildup meter. The meter and its header get the same
    // delegate, which ties the two together although they lie in different parts of the panel.
    if (isPost) {
        const auto meter = MakeView<BuildupMeterView>();
        meter->Initialize(canvas, delegate);
        // In the underlay the meter is drawn over the spectrum but can't hide the curves and
        // nodes.
        panel->GetEqualizerView().GetSpectrumUnderlay().AddChild(meter);
        const auto header = MakeView<BuildupMeterViewHeader>();
        header->SetBuildupMeterViewDelegate(delegate);
        panel->GetLeftColumn().AddChild(header);
    }
    return panel;
}

} // namespace OrvelReverb
