/*
 * Lays out the options pane and keeps its texts, images and switches in step with an
 * OptionsViewController. The constructor makes the parts that change later, Init places them in a
 * column of header, body and footer, and SetController connects them to data. From then on the
 * controller's signals drive the view: UpdatesAnswered renews the update row alone, RefreshNeeded
 * also the version and the switches. The controller is held weakly, so the refreshes and the
 * actions for reset and updates lock it first and do nothing once it has gone.
 */
#include "Product/Views/Options/OptionsView.h"

#include "Canvas/UI/Window.h"
#include "Controller/BoolParam.h"
#include "Product/Views/Options/OptionsViewController.h"
#include "Product/Views/Options/WebAddresses.h"
#include "Product/Views/Placement.h"
#include "Product/Views/UIStyle.h"
#include "VyxBase/Util/LaunchApplication.h"

namespace OrvelReverb {

using namespace Kelvane;
using UIStyle::DefaultViewFrame, UIStyle::MakeLabel, UIStyle::SetPushAction;

namespace {

// Both the view and the panel inside it take this size, so the two must change together.
constexpr float paneWidth = 400, paneHeight = 364;
// RefreshUpdateRow puts this heading back when there is no update, so it isn't only the first
// text.
constexpr const char* noUpdatesHeading = "Updates";

std::shared_ptr<View> MakeContainer(FlexDirection direction, JustifyContent justification) {
    auto view = MakeView<View>(DefaultViewFrame);
    view->GetFlex().SetFlexDirection(direction);
    view->GetFlex().SetJustifyContent(justification);
    return view;
}

// A bar at the top or bottom, with something at each end.
std::shared_ptr<View> MakeBar(const std::shared_ptr<View>& left, const std::shared_ptr<View>& right) {
    auto bar = MakeContainer(FlexDirection::Row, JustifyContent::SpaceBetween);
    bar->GetFlex().SetFlexShrink(0);
    // The two bars take 100 of the pane's height of 364, which leaves 264 for the body. As they
    // don't shrink, a body that is too tall can't squeeze them.
    bar->GetFlex().SetHeight(50);
    bar->GetFlex().SetAlignItems(FlexAlignment::Stretch);
    // Both halves grow by the same factor and share the free width. The left one packs its content
    // at its start and the right one at its end, which puts the contents at the outer edges.
    for (const auto& [content, justification] :
         {std::pair(left, JustifyContent::FlexStart), std::pair(right, JustifyContent::FlexEnd)}) {
        const auto half = MakeContainer(FlexDirection::Row, justification);
        // The bar stretches each half to its full height, and the half then centres its content
        // within that.
        half->GetFlex().SetAlignItems(FlexAlignment::Center);
        half->GetFlex().SetPadding(FlexEdge::Horizontal, 15);
        half->GetFlex().SetFlexGrow(1);
        half->AddChild(content);
        bar->AddChild(half);
    }
    return bar;
}

void SetTextBesideImage(Button& button) {
    SetProperty<ButtonProperties::TextPosition>(button, ButtonTextPosition::Right);
    SetProperty<ButtonProperties::TextImageSpacing>(button, 3);
}

void StyleFooterButton(Button& button, const char* text, const char* toolTip) {
    SetSize(button, 70, 30);
    // Half the height of 30, which makes the ends round.
    SetProperty<ButtonProperties::CornerRadius>(button, 15.f);
    UIStyle::SetText(button, text);
    button.SetToolTip(toolTip);
}

// Without a parameter the interaction is cleared and not just left alone, so a checkbox that was
// bound before no longer changes the old parameter.
void Bind(Button& checkbox, Controller::BoolParam* param) {
    SetProperty<ButtonProperties::Interaction>(
        checkbox, param ? std::optional<ButtonInteraction>(ButtonInteractions::Toggle{param}) : std::nullopt);
}

} // namespace

// The parts are const fields, so they exist before Init places them and before a controller is
// set. Captions that are missing here come from Init or, for the update button and the version,
// from the refreshes.
OptionsView::OptionsView(const Rect& viewFrame)
    : Pane(viewFrame),
      versionLabel(MakeLabel("", UIStyle::Silver)),
      updatesHeading(MakeLabel(noUpdatesHeading, UIStyle::Steel, UIStyle::DefaultFont14)),
      updateIndicator(MakeView<ImageView>(DefaultViewFrame)),
      updateButton(UIStyle::MakeOutlinedTextButton("")),
      resetButton(UIStyle::MakeOutlinedTextButton("UI/png/reset.png")),
      closeButton(UIStyle::MakeFilledTextButton("")),
      tooltipsCheckbox(UIStyle::MakeFilledTextButton("")),
      analyticsCheckbox(UIStyle::MakeFilledTextButton("")) {}

void OptionsView::Init() {
    Pane::Init();
    GetFlex().SetFlexDirection(FlexDirection::Column);
    SetSize(*this, paneWidth, paneHeight);
    SetCornerRadius(5.f);
    const auto panel = MakeView<Pane>(DefaultViewFrame);
    panel->GetFlex().SetFlexDirection(FlexDirection::Column);
    SetSize(*panel, paneWidth, paneHeight);
    AddChild(panel);

    const auto background = MakeView<ImageView>(DefaultViewFrame);
    SetProperty<ImageViewProperties::Image>(*background, UIStyle::LoadImage("UI/png/options/bg.png"));
    // Goes into the panel before the bars and the body, which have to lie over it.
    CoverParent(*background);
    panel->AddChild(background);
    panel->AddChild(MakeBar(MakeLabel("Options", UIStyle::Light, UIStyle::DefaultFont18), versionLabel));

    const auto body = MakeView<Pane>(DefaultViewFrame);
    body->GetFlex().SetPadding(FlexEdge::Horizontal, 35);
    body->GetFlex().SetPadding(FlexEdge::Vertical, 15);
    // The body takes all the height that the bars leave, which keeps the footer at the bottom.
    body->GetFlex().SetFlexGrow(1);
    body->GetFlex().SetFlexDirection(FlexDirection::Column);
    body->GetFlex().SetAlignItems(FlexAlignment::Stretch);
    body->AddChild(MakeGeneralSection());
    AddUpdateRows(*body);
    panel->AddChild(body);
    panel->AddChild(MakeFooter());
}

std::shared_ptr<View> OptionsView::MakeFooter() {
    StyleFooterButton(*resetButton, "Reset", "Reset options.");
    StyleFooterButton(*closeButton, "Close", "Close options window.");
    SetTextBesideImage(*resetButton);
    // Resets the tooltips switch alone. The choice about usage data stays as the user made it.
    SetPushAction(*resetButton, [this] {
        const auto live = controller.lock();
        // The parameter is null if the controller has no option values. The lock is held until the
        // reset is done.
        if (auto* const tooltips = live ? live->GetTooltipsEnabledParam() : nullptr)
            tooltips->ResetToDefault();
    });
    return MakeBar(resetButton, closeButton);
}

std::shared_ptr<View> OptionsView::MakeGeneralSection() {
    const auto heading = MakeLabel("General", UIStyle::Steel, UIStyle::DefaultFont14);
    heading->GetFlex().SetAlignSelf(FlexAlignment::FlexStart);
    UIStyle::StyleCheckbox(*tooltipsCheckbox, "Show Tooltips",
                           "Enable/disable the display of tooltip text when hovering over controls.");
    UIStyle::StyleCheckbox(*analyticsCheckbox, "Send anonymous usage data",
                           "Enable/disable sending anonymous usage data.");
    for (const auto& checkbox : {tooltipsCheckbox, analyticsCheckbox})
        checkbox->GetFlex().SetMargin(FlexEdge::Vertical, 12);

    const auto help = UIStyle::MakePlainTextButton("UI/png/options/help.png");
    SetProperty<ButtonProperties::Padding>(*help, 2);
    help->GetFlex().SetMargin(FlexEdge::Left, 6);
    // The button shows only an image, so it needs a name for assistive technology.
    help->accessibleName = "About anonymous usage data";
    // Needs no controller, so it works even when none is set.
    SetPushAction(*help, [] { Util::OpenURL(WebAddresses::GetAnalyticsPage()); });

    const auto usageData = MakeView<View>(DefaultViewFrame);
    // Keeps the help button next to its checkbox. The row puts its free space between the tooltips
    // switch and this pair.
    usageData->GetFlex().SetFlexGrow(0);
    usageData->AddChild(analyticsCheckbox);
    usageData->AddChild(help);
    const auto row = MakeContainer(FlexDirection::Row, JustifyContent::SpaceBetween);
    row->AddChild(tooltipsCheckbox);
    row->AddChild(usageData);

    auto section = MakeView<View>(DefaultViewFrame);
    section->GetFlex().SetFlexDirection(FlexDirection::Column);
    section->AddChild(heading);
    section->AddChild(row);
    return section;
}

// Adds three children straight to the body: the heading with its dot, an empty label as a gap of
// 16, and the button. Their changing parts are left to RefreshUpdateRow.
void OptionsView::AddUpdateRows(View& body) {
    SetProperty<ImageViewProperties::Image>(*updateIndicator,
                                            UIStyle::LoadImage("UI/png/options/dot.png", UIStyle::Accent));
    updateIndicator->GetFlex().SetMargin(FlexEdge::Left, 5);
    const auto headingRow = MakeView<View>(DefaultViewFrame);
    headingRow->GetFlex().SetFlexDirection(FlexDirection::Row);
    headingRow->GetFlex().SetMargin(FlexEdge::Top, 8);
    headingRow->GetFlex().SetFlexGrow(0);
    headingRow->AddChild(updatesHeading);
    headingRow->AddChild(updateIndicator);
    body.AddChild(headingRow);

    const auto spacer = MakeLabel("", UIStyle::Light);
    spacer->GetFlex().SetHeight(16);
    body.AddChild(spacer);

    SetSize(*updateButton, 200, 20);
    SetProperty<ButtonProperties::CornerRadius>(*updateButton, 10.f);
    SetTextBesideImage(*updateButton);
    // The action is the same whatever the caption says, as ShowUpdates works out the target at the
    // time of the press.
    SetPushAction(*updateButton, [this] {
        if (const auto live = controller.lock())
            live->ShowUpdates();
    });
    const auto buttonRow = MakeView<View>(DefaultViewFrame);
    buttonRow->AddChild(updateButton);
    body.AddChild(buttonRow);
}

// With null the view lets go of its controller but keeps showing the last values.
void OptionsView::SetController(const std::shared_ptr<OptionsViewController>& newController) {
    controller = newController;
    if (!newController)
        return;
    // The connections hang on the tracker, which goes before the other fields, so no signal can
    // reach a view whose labels and buttons are already gone.
    newController->UpdatesAnswered.Connect(tracker, [this] { RefreshUpdateRow(); });
    newController->RefreshNeeded.Connect(tracker, [this] { Refresh(); });
    // The signals tell only of what comes later, so the present values are fetched here.
    Refresh();
}

void OptionsView::SetCloseAction(std::function<void()> action) {
    SetPushAction(*closeButton, std::move(action));
}

void OptionsView::Refresh() {
    const auto live = controller.lock();
    if (!live)
        return;
    RefreshUpdateRow();
    SetProperty<LabelProperties::LabelText>(*versionLabel, live->GetVersionText().GetBytes());
    Bind(*tooltipsCheckbox, live->GetTooltipsEnabledParam());
    Bind(*analyticsCheckbox, live->GetAnalyticsEnabledParam());
}

// The cases come in the same order as in OptionsViewController::ShowUpdates, so that the caption
// fits what a press does. A change to the order in one place needs the same change in the other.
void OptionsView::RefreshUpdateRow() {
    const auto live = controller.lock();
    if (!live)
        return;
    const auto& updates = live->GetUpdates();
    // Looks for the file at each refresh, so an installation made in the meantime is noticed.
    if (!OptionsViewController::IsProductManagerInstalled()) {
        UIStyle::SetText(*updateButton, "Download Lumivar");
        UIStyle::SetButtonImageFromPath(*updateButton, "UI/png/options/link-external.png");
        updateButton->SetToolTip("Download the Quellmark Lumivar application to check for updates.");
    } else if (updates.isUpgradeAvailable) {
        UIStyle::SetText(*updateButton, "Upgrade");
        // An empty image removes the one that an earlier refresh may have set, such as the link of
        // the download case.
        UIStyle::SetButtonImage(*updateButton, {});
    } else {
        UIStyle::SetText(*updateButton, updates.isUpdateAvailable ? "Update" : "Check for Updates");
        if (updates.isUpdateAvailable)
            UIStyle::SetButtonImageFromPath(*updateButton, "UI/png/options/update.png", UIStyle::Accent);
        else
            UIStyle::SetButtonImage(*updateButton, {});
        updateButton->SetToolTip("Open the Quellmark Lumivar application.");
    }
    // The heading and the dot follow isUpdateAvailable alone, whatever the button says. Without
    // the product manager, "Updates Available" can therefore stand above "Download Lumivar".
    SetProperty<LabelProperties::LabelText>(*updatesHeading, updates.isUpdateAvailable ? "Updates Available"
                                                                                       : noUpdatesHeading);
    updateIndicator->GetBackingWindow().SetVisible(updates.isUpdateAvailable);
}

} // namespace OrvelReverb
