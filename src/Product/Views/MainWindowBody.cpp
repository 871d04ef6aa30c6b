// The panels of the editor.
#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Window.h"
#include "Controller/ReporterFunctions.h"
#include "PluginCore/Window/PluginShell.h"
#include "Product/Views/MainWindow.h"
#include "Product/Views/UIStyle.h"

namespace OrvelReverb {

using Kelvane::FlexDirection;
using Kelvane::MakeView;
using Kelvane::Pane;
using Kelvane::View;
using UIStyle::DefaultViewFrame;

namespace {

// Of the editor's width.
constexpr float columnWidth = 22.5f, blendWidth = 55;

std::shared_ptr<Pane> MakePane(const UIStyle::Color& color) {
    auto pane = MakeView<Pane>(DefaultViewFrame);
    Kelvane::SetProperty<Kelvane::PaneProperties::BackgroundColor>(*pane, color);
    return pane;
}

// One point high, whatever stands around it.
std::shared_ptr<Pane> MakeDivider() {
    auto divider = MakePane(UIStyle::DarkGrey);
    divider->GetFlex().SetMinHeight(1);
    divider->GetFlex().SetMaxHeight(1);
    divider->GetFlex().SetFlexGrow(1);
    return divider;
}

} // namespace

void MainWindow::MakeReverbPanels() {
    reverbControls = MakePane(UIStyle::Panel);
    reverbControls->GetFlex().SetMargin(Kelvane::FlexEdge::Vertical, 15);
    reverbControls->GetFlex().SetWidthPercent(columnWidth);

    blendPad = MakePane(UIStyle::NearBlack);
    blendPad->GetFlex().SetFlexGrow(1);
    blendPad->GetFlex().SetMinHeight(280);
    blendPad->GetFlex().SetWidthPercent(blendWidth);

    mainRow = MakeView<View>(DefaultViewFrame);
    mainRow->GetFlex().SetJustifyContent(Kelvane::JustifyContent::Center);
    mainRow->GetFlex().SetHeightPercent(64);
    mainRow->AddChild(reverbControls);
    mainRow->AddChild(blendPad);
    const auto& body = shell->GetPluginContentPane();
    body->GetFlex().SetFlexDirection(FlexDirection::Column);
    body->GetFlex().SetJustifyContent(Kelvane::JustifyContent::Center);
    body->AddChild(mainRow);

    rightColumn = MakeView<View>(DefaultViewFrame);
    rightColumn->GetFlex().SetFlexDirection(FlexDirection::Column);
    const auto chorusPad = MakePane(UIStyle::Field);
    chorusPad->GetFlex().SetFlexGrow(1);
    rightColumn->AddChild(chorusPad);
    rightColumn->AddChild(MakeDivider());
}

void MainWindow::MakeOutputControls() {
    const auto preReverb = MakePane(UIStyle::Panel);
    preReverb->GetFlex().SetWidthPercent(100);
    preReverb->GetFlex().SetHeightPercent(25.25f);
    rightColumn->AddChild(preReverb);
    rightColumn->AddChild(MakeDivider());
    const auto output = MakePane(UIStyle::Panel);
    output->GetFlex().SetWidthPercent(100);
    output->GetFlex().SetHeightPercent(43);
    rightColumn->AddChild(output);
    rightColumn->GetFlex().SetWidthPercent(columnWidth);
    mainRow->AddChild(rightColumn);
}

// The reverb's controls then take the place of the blend pad.
void MainWindow::FollowAdvancedPanelSwitch() {
    auto* const isVisible = GetCanvas()->GetBoolParam("Global UI.Advanced Panel Visible");
    const auto apply = [controls = std::weak_ptr(reverbControls),
                        pad = std::weak_ptr(blendPad)](bool visible) {
        if (const auto blend = pad.lock()) {
            blend->GetFlex().SetFlexPosition(visible ? Kelvane::FlexPosition::Absolute
                                                     : Kelvane::FlexPosition::Relative);
            blend->GetBackingWindow().SetVisible(!visible);
        }
        if (const auto panel = controls.lock()) {
            panel->GetFlex().SetWidthPercent(visible ? columnWidth + blendWidth : columnWidth);
            panel->SetNeedsLayout();
        }
    };
    apply(isVisible && isVisible->GetValue());
    if (isVisible)
        isVisible->GetValueSignal().Connect(closures, apply);
}

void MainWindow::MakeEqualizers() {
    const auto equalizers = MakePane(UIStyle::NearBlack);
    Kelvane::SetProperty<Kelvane::PaneProperties::BorderColor>(*equalizers, UIStyle::DarkGrey);
    Kelvane::SetProperty<Kelvane::PaneProperties::BorderWidth>(*equalizers, 7);
    equalizers->SetCornerRadius(std::array<float, 4>{10, 10, 0, 0});
    equalizers->GetFlex().SetFlexGrow(1);
    shell->GetPluginContentPane()->AddChild(equalizers);
}

} // namespace OrvelReverb
