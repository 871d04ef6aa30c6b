// The panels of the editor.
#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Window.h"
#include "Controller/ReporterFunctions.h"
#include "Kelvane/Pane.h"
#include "PluginCore/Window/Kelvane/PluginShell.h"
#include "Product/Context/Actions.h"
#include "Product/Context/MaskingSource.h"
#include "Product/Context/OrvelReverbContext.h"
#include "Product/Views/Equalizer/EqualizerPanelController.h"
#include "Product/Views/EqualizerTabView.h"
#include "Product/Views/MainWindow.h"
#include "Product/Views/Pads/BlendNodeViewDelegate.h"
#include "Product/Views/Pads/BlendView.h"
#include "Product/Views/Pads/ChorusNodeViewDelegate.h"
#include "Product/Views/Pads/ChorusView.h"
#include "Product/Views/Placement.h"
#include "Product/Views/PreReverbControlsView.h"
#include "Product/Views/Reverb/ReverbControlsView.h"
#include "Product/Views/UIStyle.h"

namespace OrvelReverb {

using Kelvane::FlexDirection;
using Kelvane::MakeView;
using Kelvane::Pane;
using Kelvane::View;
using UIStyle::DefaultViewFrame;

namespace {

// In percent of the editor's width.
constexpr float columnWidth = 22.5f, blendWidth = 55;

std::shared_ptr<Pane> MakePane(const UIStyle::Color& color) {
    auto pane = MakeView<Pane>(DefaultViewFrame);
    Kelvane::SetProperty<Kelvane::PaneProperties::BackgroundColor>(*pane, color);
    return pane;
}

// One point high, whatever stands around it.
std::shared_ptr<Pane> MakeDivider() {
    // Equal minimum and maximum heights hold the line at one point in a column, where the grow
    // factor would otherwise stretch it and take space from the chorus pad.
    auto divider = MakePane(UIStyle::DarkGrey);
    divider->GetFlex().SetMinHeight(1);
    divider->GetFlex().SetMaxHeight(1);
    divider->GetFlex().SetFlexGrow(1);
    return divider;
}

} // namespace

// Makes the left and middle parts of the main row and puts the row into the shell's content pane.
// MakeRightColumn adds the third part to mainRow later, and FollowAdvancedPanelSwitch needs both
// reverbControls and blendPad, so this has to run before either.
void MainWindow::MakeReverbPanels() {
    UI::Canvas& values = *GetCanvas();
    const ReverbSections sections = FindReverbSections(values);
    reverbControls = MakeView<ReverbControlsView>(DefaultViewFrame, sections);
    reverbControls->GetFlex().SetMargin(Kelvane::FlexEdge::Vertical, 15);
    // The row's widths add up to the whole: 22.5 for these controls, 55 for the blend pad and 22.5
    // for the right column make 100 percent.
    reverbControls->GetFlex().SetWidthPercent(columnWidth);

    const auto blend = MakeView<BlendView>(DefaultViewFrame);
    // The view keeps the delegate and its callback, which uses the window's context, so WhileOpen
    // drops calls that come once the window is going away.
    blend->SetDelegate(std::make_shared<BlendNodeViewDelegate>(
        sections, WhileOpen([this] { context.GetStore().Post(NotifyBlendControlTouched{}); })));
    blend->GetFlex().SetFlexGrow(1);
    blend->GetFlex().SetMinHeight(280);
    blend->GetFlex().SetWidthPercent(blendWidth);
    blendPad = blend;

    mainRow = MakeView<View>(DefaultViewFrame);
    mainRow->GetFlex().SetJustifyContent(Kelvane::JustifyContent::Center);
    // The equalisers grow into the other 36 percent. With a content pane 800 points high, the row
    // gets 512 and they get 288. Below 437.5 points, 64 percent is less than the blend pad's
    // minimum of 280.
    mainRow->GetFlex().SetHeightPercent(64);
    mainRow->AddChild(reverbControls);
    mainRow->AddChild(blendPad);
    const auto& body = shell->GetPluginContentPane();
    body->GetFlex().SetFlexDirection(FlexDirection::Column);
    body->GetFlex().SetJustifyContent(Kelvane::JustifyContent::Center);
    body->AddChild(mainRow);
}

// Stacks the chorus pad, the pre-reverb controls and the output pane. The last two have fixed
// shares of the height and the chorus pad grows into what they and the dividers leave: in a column
// of 400 points, 101 and 172 go to the shares and 2 to the dividers, so the pad gets 125.
void MainWindow::MakeRightColumn() {
    UI::Canvas& values = *GetCanvas();
    const auto column = MakeView<View>(DefaultViewFrame);
    column->GetFlex().SetFlexDirection(FlexDirection::Column);
    column->GetFlex().SetWidthPercent(columnWidth);

    const auto chorus = MakeView<ChorusView>(DefaultViewFrame);
    chorus->GetFlex().SetFlexGrow(1);
    chorus->SetDelegate(std::make_shared<ChorusNodeViewDelegate>(
        ChorusNodeViewControllers{.depth = values.GetFloatParam("dsp.Reverb.ChorusDepth"),
                                  .rate = values.GetFloatParam("dsp.Reverb.ChorusRate")}));
    chorus->SetChorusTypeParam(values.GetEnumParam("dsp.Reverb.ChorusType"));
    column->AddChild(chorus);
    column->AddChild(MakeDivider());

    const auto preReverb = MakeView<PreReverbControlsView>(DefaultViewFrame);
    preReverb->GetFlex().SetWidthPercent(100);
    preReverb->GetFlex().SetHeightPercent(25.25f);
    preReverb->ConnectControllers(
        values.GetBoolParam("dsp.Shaper.Bypass"), values.GetFloatParam("dsp.Shaper.Amount"),
        values.GetBoolParam("dsp.Reverb.HostSyncPreDelayEnabled"),
        values.GetEnumParam("dsp.Reverb.HostSyncPreDelay"), values.GetFloatParam("dsp.Reverb.PreDelay"));
    column->AddChild(preReverb);
    column->AddChild(MakeDivider());

    const auto output = MakePane(UIStyle::Panel);
    output->GetFlex().SetWidthPercent(100);
    output->GetFlex().SetHeightPercent(43);
    // Layout files may arrange the pane in another way, which they couldn't if its properties were set here.
    Kelvane::ChangeFlex(*output, [](Kelvane::Flex& flex) {
        flex.SetFlexDirection(FlexDirection::Column);
        flex.SetJustifyContent(Kelvane::JustifyContent::SpaceEvenly);
        flex.SetAlignItems(Kelvane::FlexAlignment::Center);
    });
    column->AddChild(output);
    // Has to come before LoadLayout. Since mainRow already hangs in the shell, this is the step
    // that connects the output pane to the window, where the layout's controls look for their
    // parameters.
    mainRow->AddChild(column);
    // The layout's controls find their parameters through the window.
    output->GetBackingWindow().layoutKey = "Layout_GlobalControls";
    output->GetBackingWindow().LoadLayout("Layout_GlobalControls");
}

// With the advanced panel, the reverb's controls also take the place of the blend pad.
void MainWindow::FollowAdvancedPanelSwitch() {
    // Holds the views weakly, so following the switch doesn't keep them alive, and a view that is
    // gone is skipped.
    const auto apply = [controls = std::weak_ptr(reverbControls),
                        pad = std::weak_ptr(blendPad)](bool visible) {
        if (const auto blend = pad.lock())
            SetInLayout(*blend, !visible);
        // With the pad out of the layout, the controls widen from 22.5 to 77.5 percent, which with
        // the right column's 22.5 fills the row again.
        if (const auto panel = controls.lock())
            panel->GetFlex().SetWidthPercent(visible ? columnWidth + blendWidth : columnWidth);
    };
    Controller::Follow(closures, GetCanvas()->GetBoolParam("Global UI.Advanced Panel Visible"), apply);
}

void MainWindow::MakeEqualizers() {
    UI::Canvas& values = *GetCanvas();
    // Read once, so that the masking bands, both equaliser controllers and the tab view work with
    // the same rate. The parameter has to exist, as the pointer isn't tested.
    const float sampleRate = values.GetFloatParam("samplingRate")->GetValue();
    // Each equaliser gets the values nested under its own element, so both can use the same
    // controller class. The element must exist, since the result is dereferenced.
    const auto makeController = [&values, sampleRate](std::string_view element, EQType type) {
        return std::make_shared<EqualizerPanelController>(*values.GetNestedKeyValueCoding(element),
                                                          sampleRate, type);
    };
    const auto equalizers = MakeView<EqualizerTabView>(DefaultViewFrame);
    auto& masking = context.GetMaskingSource();
    // The delegate holds addresses inside the masking source, and its last member a reference to
    // it, so the source has to outlive the view.
    equalizers->SetBuildupMeterViewDelegate(
        {.selection = &masking.GetSelection(),
         .choices = &masking.GetChoices(),
         .connection = &masking.GetConnectedInstance(),
         .bands = DSP::Psychoacoust::MakeBarkBands(sampleRate),
         .dryVsWet = values.GetBoolParam("dsp.OutputElement.ProcessDryPowerSpectrum"),
         .getRemoteValue = [&masking](const Util::VyxUUID& instance, const String& keyPath) {
             return masking.GetRemoteText(instance, keyPath);
         }});
    equalizers->SetEQModuleControllers(
        {.preEqualizer = makeController("dsp.PreEqualizer", EQType::PreEqualizer),
         .postEqualizer = makeController("dsp.PostEqualizer", EQType::PostEqualizer),
         .selectedModule = values.GetEnumParam("Global UI.SelectedEQModule"),
         .sampleRate = sampleRate});
    equalizers->GetFlex().SetFlexGrow(1);
    // Comes after both setters, because EqualizerTabView wants its delegate and controllers before
    // it gets a window.
    shell->GetPluginContentPane()->AddChild(equalizers);
}

} // namespace OrvelReverb
