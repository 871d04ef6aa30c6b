/*
 * Stacks a header, the curve display and the band bar in a column, and connects them to one
 * controller. Init creates the children that SetController and the getters dereference, so it has
 * to run before them. The band bar and the learning controls get the panel's controller, but the
 * curve gets only the view controller inside it, which is why the panel itself passes the bypass
 * state on to the curve.
 */
#include "Product/Views/Equalizer/EqualizerPanel.h"

#include "Controller/ReporterFunctions.h"
#include "Kelvane/Pane.h"
#include "Product/Views/Equalizer/BandBar.h"
#include "Product/Views/Equalizer/ConcaveFillet.h"
#include "Product/Views/Equalizer/EqualizerPanelController.h"
#include "Product/Views/Equalizer/EqualizerView.h"
#include "Product/Views/Equalizer/LearnControls.h"
#include "Product/Views/Placement.h"
#include "Product/Views/UIStyle.h"

namespace OrvelReverb {

namespace {

using Kelvane::FlexAlignment, Kelvane::FlexDirection, Kelvane::FlexEdge, Kelvane::MakeView;

std::shared_ptr<Kelvane::Pane> MakeDivider() {
    const auto divider = UIStyle::MakeLine();
    divider->GetFlex().SetAlignSelf(FlexAlignment::Stretch);
    divider->GetFlex().SetHeight(1);
    return divider;
}

std::shared_ptr<ConcaveFillet> MakeFillet(ConcaveFillet::Corner corner, FlexEdge edge) {
    const auto fillet = MakeView<ConcaveFillet>();
    fillet->corner = corner;
    // Absolute placement keeps the fillet out of the display's flex layout. The edge has to be the
    // side that the corner names, or the curve of the fillet faces the wrong way.
    auto& place = fillet->GetFlex();
    place.SetFlexPosition(Kelvane::FlexPosition::Absolute);
    place.SetPosition(FlexEdge::Top, 0);
    place.SetPosition(edge, 0);
    SetSize(*fillet, 5, 5);
    return fillet;
}

} // namespace

EqualizerPanel::EqualizerPanel(const Kelvane::Rect& viewFrame) : View(viewFrame) {
    GetFlex().SetFlexDirection(FlexDirection::Column);
    GetFlex().SetAlignItems(FlexAlignment::Stretch);
}

EqualizerPanel::~EqualizerPanel() = default;

void EqualizerPanel::Init() {
    const auto header = MakeView<Kelvane::View>();
    header->GetFlex().SetHeight(36);
    header->GetFlex().SetJustifyContent(Kelvane::JustifyContent::SpaceBetween);
    leftColumn = MakeView<Kelvane::View>();
    auto& column = leftColumn->GetFlex();
    column.SetFlexDirection(FlexDirection::Column);
    column.SetJustifyContent(Kelvane::JustifyContent::Center);
    column.SetHeightPercent(100);
    column.SetWidth(230);
    column.SetMargin(FlexEdge::Left, 7);
    learnControls = MakeView<LearnControls>();
    header->AddChild(leftColumn);
    header->AddChild(learnControls);

    const auto display = MakeView<Kelvane::View>();
    // The other rows have fixed heights, so the display takes what is left: in a panel 400 high,
    // 400 - 36 - 30 - 2 * 1 = 332.
    display->GetFlex().SetFlexGrow(1);
    equalizerView = MakeView<EqualizerView>(UIStyle::DefaultViewFrame);
    CoverParent(*equalizerView);
    display->AddChild(equalizerView);
    display->AddChild(MakeFillet(ConcaveFillet::Corner::TopLeft, FlexEdge::Left));
    display->AddChild(MakeFillet(ConcaveFillet::Corner::TopRight, FlexEdge::Right));

    bandBar = MakeView<BandBar>();
    AddChild(header);
    AddChild(MakeDivider());
    AddChild(display);
    AddChild(MakeDivider());
    AddChild(bandBar);
}

void EqualizerPanel::SetController(const std::shared_ptr<EqualizerPanelController>& controller) {
    learnControls->SetController(controller);
    equalizerView->SetController(controller->viewController);
    bandBar->SetController(controller);
    // The tracker is a member, so the connection ends with the panel and the captured pointer
    // isn't used afterwards.
    Controller::Follow(tracker, controller->bypass,
                       [this](bool isBypassed) { equalizerView->SetCoverShown(isBypassed); });
}

} // namespace OrvelReverb
