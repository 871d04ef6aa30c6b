/*
 * Lays out the chorus controls in a column on the left and the pad on the right. Init builds all
 * the child views without any parameters; SetDelegate and SetChorusTypeParam then connect them,
 * and both use views that Init has made. The node and the two readouts share the delegate's rate
 * and depth parameters, so a change made through one shows in the other.
 */
#include "Product/Views/Pads/ChorusView.h"

#include "Controller/EnumToBool.h"
#include "Kelvane/Audio/Nodes/NodeView.h"
#include "Kelvane/Label.h"
#include "Kelvane/ScrubText.h"
#include "Product/Views/Pads/ChorusNodeViewDelegate.h"
#include "Product/Views/Pads/NodeViewBackground.h"
#include "Product/Views/UIStyle.h"

#include <cassert>

namespace OrvelReverb {

namespace {

using Kelvane::FlexAlignment;
using Kelvane::FlexDirection;
using Kelvane::FlexEdge;
using Kelvane::JustifyContent;
using Kelvane::MakeView;
using Kelvane::SetProperty;
using Kelvane::View;

// The readout has no parameter yet; SetDelegate gives it one.
std::shared_ptr<Kelvane::ScrubText> MakeReadout(int decimalPlaces) {
    const auto readout = MakeView<Kelvane::ScrubText>(UIStyle::DefaultViewFrame);
    SetProperty<Kelvane::ScrubTextProperties::Font>(*readout, UIStyle::DefaultFont12);
    SetProperty<Kelvane::ScrubTextProperties::ReadoutDecimalPlaces>(*readout, decimalPlaces);
    readout->GetFlex().SetMargin(FlexEdge::Left, 1);
    return readout;
}

// Joins a view with a tool tip, so that one tip serves both the caption and the number in it.
struct LabelContainer : View, Kelvane::HasToolTip {
    using View::View;
};

std::shared_ptr<View> MakeLabelContainer(const char* caption, const std::shared_ptr<View>& readout,
                                         const char* toolTip) {
    const auto container = MakeView<LabelContainer>(UIStyle::DefaultViewFrame);
    container->SetToolTip(toolTip);
    container->GetFlex().SetFlexDirection(FlexDirection::Column);
    container->GetFlex().SetAlignItems(FlexAlignment::FlexStart);
    container->GetFlex().SetPadding(FlexEdge::Left, 10);
    container->AddChild(UIStyle::MakeLabel(caption, UIStyle::Silver));
    container->AddChild(readout);
    return container;
}

// The image fills the button up to its edges, as the padding is 0. A corner radius of 8 is half
// the height of 16, which makes a fully rounded end.
UIStyle::ButtonPointer MakeModeButton(const char* image, const std::array<float, 4>& corners,
                                      const char* toolTip) {
    const auto button = UIStyle::MakeToggleButton(image, false, true);
    SetProperty<Kelvane::ButtonProperties::CornerRadius>(*button, corners);
    SetProperty<Kelvane::ButtonProperties::Padding>(*button, 0);
    button->GetFlex().SetWidth(20);
    button->GetFlex().SetHeight(16);
    button->SetToolTip(toolTip);
    return button;
}

// Each button gets an adapter of its own for the same parameter, and only the value tells them
// apart.
void Select(Kelvane::Button& button, Controller::EnumParam* type, unsigned value) {
    SetProperty<Kelvane::ButtonProperties::Interaction>(
        button, Kelvane::ButtonInteractions::Radio{std::make_shared<Controller::EnumToBool>(type, value)});
}

} // namespace

ChorusView::ChorusView(const Kelvane::Rect& viewFrame) : View(viewFrame) { SetFlexEnabled(false); }

ChorusView::~ChorusView() = default;

// The children are kept in members where a later call needs them: the readouts and the node view
// for SetDelegate, the mode buttons for SetChorusTypeParam.
void ChorusView::Init() {
    controls = MakeView<Kelvane::Pane>(UIStyle::DefaultViewFrame);
    SetProperty<Kelvane::PaneProperties::BackgroundColor>(*controls, UIStyle::Panel);
    controls->GetFlex().SetFlexDirection(FlexDirection::Column);
    controls->GetFlex().SetJustifyContent(JustifyContent::SpaceAround);
    controls->AddChild(MakeModes());
    rate = MakeReadout(2);
    controls->AddChild(MakeLabelContainer("Rate", rate, "Controls the rate of the chorus."));
    depth = MakeReadout(0);
    const auto depthContainer = MakeLabelContainer("Depth", depth, "Controls the depth of the chorus.");
    depthContainer->GetFlex().SetMargin(FlexEdge::Left, 1);
    // The negative margin draws the depth closer to the rate above it.
    depthContainer->GetFlex().SetMargin(FlexEdge::Top, -2);
    controls->AddChild(depthContainer);

    background = MakeView<NodeViewBackground>(UIStyle::DefaultViewFrame);
    nodeView = MakeView<Kelvane::NodeView>(UIStyle::DefaultViewFrame);
    nodeView->SetAllowsMultipleSelection(false);
    // Half the width of the ChorusNode, which is 20, so that the disc has room when its centre is
    // at the end of a range.
    nodeView->SetInsets(10);
    AddChild(controls);
    // The background is added before the node view, which has the same frame, so that the dots lie
    // behind the node.
    AddChild(background);
    AddChild(nodeView);
}

std::shared_ptr<View> ChorusView::MakeModes() {
    // The corner lists complement each other: where one button is rounded the other is square, so
    // that the pair reads as one switch.
    randomButton = MakeModeButton("UI/png/chorus/rand-fat.png", {8, 0, 0, 8},
                                  "Modulate using a randomized modulation effect.");
    pitchButton = MakeModeButton("UI/png/chorus/pitch.png", {0, 8, 8, 0},
                                 "Effect the reverb signal using a pitched modulation.");
    const auto buttons = MakeView<View>(UIStyle::DefaultViewFrame);
    buttons->GetFlex().SetAlignItems(FlexAlignment::Center);
    buttons->GetFlex().SetJustifyContent(JustifyContent::Center);
    buttons->AddChild(randomButton);
    buttons->AddChild(pitchButton);

    const auto modes = MakeView<View>(UIStyle::DefaultViewFrame);
    modes->GetFlex().SetFlexDirection(FlexDirection::Column);
    modes->GetFlex().SetAlignItems(FlexAlignment::Center);
    modes->GetFlex().SetJustifyContent(JustifyContent::SpaceAround);
    // The modes take a fixed 35 percent of the column's height; SpaceAround spreads what remains
    // around the rate and depth.
    modes->GetFlex().SetHeightPercent(35);
    modes->AddChild(UIStyle::MakeLabel("Mod", UIStyle::Light, UIStyle::MakeFont(UIStyle::BoldFont, 12)));
    modes->AddChild(buttons);
    return modes;
}

void ChorusView::SetDelegate(std::shared_ptr<ChorusNodeViewDelegate> newDelegate) {
    // The pad and the readouts must show the same parameters, so the delegate is set once and not
    // exchanged.
    assert(!delegate);
    delegate = std::move(newDelegate);
    nodeView->SetDelegate(delegate);
    // A number changed here moves the node too, because the delegate's base class asks for a new
    // layout whenever one of its parameters changes.
    SetProperty<Kelvane::ScrubTextProperties::Controller>(*rate, delegate->GetControllers().rate);
    SetProperty<Kelvane::ScrubTextProperties::Controller>(*depth, delegate->GetControllers().depth);
}

void ChorusView::SetChorusTypeParam(Controller::EnumParam* type) {
    // The numbers are values of the parameter: 0 is the randomized mode and 1 the pitched one.
    // They have to change along with the order of its choices.
    Select(*randomButton, type, 0);
    Select(*pitchButton, type, 1);
}

void ChorusView::layoutChildren() {
    const auto [width, height] = GetBounds().GetSize();
    // The column takes 37 percent of the width and the pad the rest: of 300, the column gets 111
    // and the pad 189.
    const float edge = 0.37f * width;
    controls->SetFrame({0, 0, edge, height});
    background->SetFrame({edge, 0, width - edge, height});
    nodeView->SetFrame({edge, 0, width - edge, height});
}

} // namespace OrvelReverb
