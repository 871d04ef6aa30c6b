/*
 * Lays out the main column with its section rows and, once there is a frame, an overlay with the
 * advanced panel. A canvas parameter holds whether the overlay is open: the buttons set it, and
 * following it calls SetAdvancedPanelVisible, which changes the layout. The advanced panel loads
 * its contents the first time it is shown.
 */
#include "Product/Views/Reverb/ReverbControlsView.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/OverlayWindow.h"
#include "Controller/BoolParam.h"
#include "Controller/ReporterFunctions.h"
#include "Fennick/View.h"
#include "Product/Views/Placement.h"
#include "Product/Views/Reverb/AdvancedPanel.h"
#include "Product/Views/Reverb/SectionRow.h"
#include "Product/Views/UIStyle.h"

#include <array>

namespace OrvelReverb {

namespace {

using Kelvane::Button, Kelvane::Color, Kelvane::FlexDirection, Kelvane::Pane;
using Kelvane::MakeView, Kelvane::SetProperty;

constexpr float AdvancedLayer = 100; // of the overlay, among other layers

// Panel is Pane or a class derived from it. Further arguments go to its constructor after the
// frame.
template <typename Panel, typename... Args>
std::shared_ptr<Panel> MakeColumn(const Color& color, const Args&... args) {
    const auto column = MakeView<Panel>(UIStyle::DefaultViewFrame, args...);
    SetProperty<Kelvane::PaneProperties::BackgroundColor>(*column, color);
    column->GetFlex().SetFlexDirection(FlexDirection::Column);
    column->GetFlex().SetFlexGrow(1);
    return column;
}

std::shared_ptr<Pane> MakeSeparator() {
    const auto separator = UIStyle::MakeLine();
    separator->GetFlex().SetHeight(1);
    separator->GetFlex().SetPosition(Kelvane::FlexEdge::Horizontal, 0);
    return separator;
}

// The expand button sits beside the main column and the collapse button inside the overlay, so
// hiding the overlay hides the latter too.
std::shared_ptr<Button> MakeSideButton(const std::string& image, const std::string& toolTip) {
    const auto button = UIStyle::MakeImageToggleButton("UI/png/advanced_panel/" + image + ".png");
    button->GetFlex().SetWidth(30);
    SetProperty<Kelvane::ButtonProperties::CornerRadius>(*button, std::array<float, 4>{0, 10, 10, 0});
    button->SetToolTip(toolTip);
    return button;
}

} // namespace

// The sections are the first member, so they are filled before the advanced panel is made from
// them. The overlay can't be made here, since it needs a frame.
ReverbControlsView::ReverbControlsView(const Kelvane::Rect& viewFrame, const ReverbSections& reverbSections)
    : View(viewFrame),
      sections(reverbSections),
      mainPanel(MakeColumn<Pane>(UIStyle::Panel)),
      advancedPanel(MakeColumn<AdvancedPanel>(UIStyle::Field, sections)),
      expandButton(MakeSideButton("expand", "Shows the advanced panel.")),
      collapseButton(MakeSideButton("collapse", "Hides the advanced panel.")) {
    GetFlex().SetFlexDirection(FlexDirection::Row);
    GetFlex().SetFlexGrow(1);
    mainPanel->GetFlex().SetMinWidth(147);
    mainPanel->GetFlex().SetMaxWidthPercent(147);
    mainPanel->AddChild(MakeSeparator());
    // One separator comes before the rows and one after each, so three sections have four lines.
    // The index also selects each row's style.
    for (unsigned i = 0; i < sections.size(); ++i) {
        mainPanel->AddChild(MakeSectionRow(sections[i], i));
        mainPanel->AddChild(MakeSeparator());
    }
    AddChild(mainPanel);
    AddChild(expandButton);
}

void ReverbControlsView::ViewDidMoveToWindow() {
    // The view may be moved more than once. Without a frame there is nothing to attach to, and an
    // existing overlay is kept rather than made again.
    auto* const windowFrame = GetBackingWindow().GetFrame();
    if (!windowFrame || advancedOverlay)
        return;
    auto overlay = std::make_unique<UI::OverlayWindow>(windowFrame, nullptr, "Advanced Panel");
    overlay->SetLayerValue(AdvancedLayer);
    advancedOverlay =
        MakeView<Fennick::View<UI::OverlayWindow>>(std::move(overlay), UIStyle::DefaultViewFrame);
    advancedOverlay->GetFlex().SetFlexDirection(FlexDirection::Row);
    advancedOverlay->GetFlex().SetFlexGrow(1);
    advancedOverlay->GetFlex().SetWidthPercent(76);
    // A layer begins at a whole pixel. One point higher up that is so at every scale, and its lines meet
    // those beside it.
    advancedOverlay->GetFlex().SetMargin(Kelvane::FlexEdge::Top, -1);
    // Moves the contents back down by the point that the margin took.
    advancedOverlay->GetFlex().SetPadding(Kelvane::FlexEdge::Top, 1);
    advancedOverlay->AddChild(advancedPanel);
    advancedOverlay->AddChild(collapseButton);
    AddChild(advancedOverlay);

    // The overlay has to be in place by now: SetAdvancedPanelVisible uses it, and the panel may
    // only load once it is in a frame.
    auto* const visible = windowFrame->GetCanvas()->GetBoolParam("Global UI.Advanced Panel Visible");
    // Without the parameter the panel stays closed.
    if (!visible)
        return SetAdvancedPanelVisible(false);
    Controller::Follow(*this, visible, [this](bool open) { SetAdvancedPanelVisible(open); });
    // A press only sets the parameter. The layout changes through the link above, just as it does
    // when something else sets the parameter.
    const auto setAtPress = [visible](Button& button, bool open) {
        UIStyle::SetPushAction(button, [visible, open] { visible->Set(open); });
    };
    setAtPress(*expandButton, true);
    setAtPress(*collapseButton, false);
}

void ReverbControlsView::SetAdvancedPanelVisible(bool visible) {
    if (visible && !isPanelLoaded) {
        // Set before loading, so that a call made during the load can't start a second one.
        isPanelLoaded = true;
        advancedPanel->Load();
    }
    // While open, 24 and the overlay's 76 percent fill the width. While closed, the main column
    // gets 76 and may grow, and the expand button takes the overlay's place.
    mainPanel->GetFlex().SetWidthPercent(visible ? 24 : 76);
    SetInLayout(*expandButton, !visible);
    SetInLayout(*advancedOverlay, visible);
}

} // namespace OrvelReverb
