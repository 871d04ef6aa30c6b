/*
 * Builds a modal dialog out of plain views and puts it over the window. Small helpers make the
 * labels, links and columns, MakeContent stacks them, and ShowAnalyticsOptInDialog adds the two
 * answer buttons below and centres the whole over a picture. Each answer button holds its own
 * function and a weak reference to the window; when pushed, it dismisses the dialog and then calls
 * the function. The caller gets nothing back and learns of the answer through these functions
 * only.
 */
#include "Product/Views/AnalyticsOptInDialog.h"

#include "Canvas/UI/Cursor.h"
#include "Canvas/UI/CursorShape.h"
#include "Canvas/UI/Window.h"
#include "Kelvane/ImageView.h"
#include "Kelvane/Label.h"
#include "Kelvane/Window.h"
#include "Product/Views/Options/WebAddresses.h"
#include "Product/Views/Placement.h"
#include "Product/Views/UIStyle.h"
#include "VyxBase/Util/LaunchApplication.h"

#include <array>

namespace OrvelReverb {

using namespace Kelvane;
using UIStyle::DefaultViewFrame;

namespace {

std::shared_ptr<View> MakeColumn() {
    auto column = MakeView<View>(DefaultViewFrame);
    column->GetFlex().SetFlexDirection(FlexDirection::Column);
    column->GetFlex().SetAlignItems(FlexAlignment::FlexStart);
    return column;
}

std::shared_ptr<Label> MakeLabel(const char* text, const Typeface& font) {
    auto label = MakeView<Label>(DefaultViewFrame);
    SetProperty<LabelProperties::Font>(*label, font);
    SetProperty<LabelProperties::LabelText>(*label, text);
    return label;
}

// The lines are broken by hand, one label for each, so a change of text or font has to keep both
// within the 308 that the content's padding leaves of the dialog's 400.
std::shared_ptr<View> MakeParagraph(const char* firstLine, const char* secondLine) {
    const auto font = UIStyle::MakeFont(UIStyle::ThinFont, 14);
    auto paragraph = MakeColumn();
    paragraph->AddChild(MakeLabel(firstLine, font));
    paragraph->AddChild(MakeLabel(secondLine, font));
    return paragraph;
}

std::shared_ptr<Button> MakeLinkButton(const String& address) {
    auto button = MakeView<Button>(DefaultViewFrame);
    UIStyle::SetBackgroundColors(*button, {});
    // The address is captured by value, as the button can outlive the argument.
    UIStyle::SetPushAction(*button, [address] { Util::OpenURL(address); });
    button->GetBackingWindow().SetCursor(UI::CursorShape::Hand);
    return button;
}

std::shared_ptr<View> MakeHyperlink(const char* text, const String& address) {
    const auto link = MakeLinkButton(address);
    UIStyle::SetTextColors(*link, UIStyle::Link);
    UIStyle::SetText(*link, text);
    SetProperty<ButtonProperties::Padding>(*link, 0);
    UIStyle::SetFont(*link, UIStyle::DefaultFont12);
    // Text and icon are two buttons with the same address, so a click on either opens the page.
    const auto icon = MakeLinkButton(address);
    // The negative margin draws the icon closer to the text.
    icon->GetFlex().SetMargin(FlexEdge::Left, -5);
    UIStyle::SetButtonImage(*icon, UIStyle::LoadImage("UI/png/dialogs/external-link.png"));

    auto row = MakeView<View>(DefaultViewFrame);
    row->AddChild(link);
    row->AddChild(icon);
    return row;
}

std::shared_ptr<View> MakeContent() {
    auto content = MakeColumn();
    content->GetFlex().SetPadding(FlexEdge::Horizontal, 46);
    content->GetFlex().SetPadding(FlexEdge::Top, 149); // below the artwork
    content->GetFlex().SetPadding(FlexEdge::Bottom, 36);
    content->GetFlex().SetFlexGrow(1);
    // Of the dialog's height of 387 the buttons take 58 and the padding 185, which leaves 144.
    // What the four children don't need of it is spread over the three gaps between them.
    content->GetFlex().SetJustifyContent(JustifyContent::SpaceBetween);
    content->AddChild(
        MakeLabel("Help us improve your experience.", UIStyle::MakeFont(UIStyle::MediumFont, 14)));
    content->AddChild(MakeParagraph("We're committed to helping you be creative by",
                                    "continuously improving our products."));
    content->AddChild(MakeParagraph("By automatically sharing crash and usage data,",
                                    "you'll be contributing to those improvements."));
    content->AddChild(MakeHyperlink("About included Products, App Analytics and Privacy",
                                    WebAddresses::GetAnalyticsPage()));
    return content;
}

// A button that closes the dialog before it calls the function.
std::shared_ptr<Button> MakeAnswerButton(const char* text, const std::optional<Color>& background,
                                         const std::array<float, 4>& cornerRadius,
                                         const std::weak_ptr<Kelvane::Window>& window,
                                         std::function<void()> answer) {
    using enum Button::Mode;
    constexpr auto inactive = Button::State::Inactive;
    auto button = UIStyle::MakeStyledButton(UIStyle::Steel, "", false);
    button->SetBackgroundColor(background, Normal, inactive);
    button->SetBackgroundColor(background, Pressed, inactive);
    button->SetBackgroundColor(UIStyle::Slate, Hover, inactive);
    button->SetBackgroundColor(UIStyle::Steel, HoverPressed, inactive);
    // Without a background the border goes too, in each mode but HoverPressed.
    if (!background)
        for (const auto mode : {Normal, Pressed, Hover})
            button->SetBorderColor({}, mode, inactive);
    UIStyle::SetText(*button, text);
    SetSize(*button, 182, 40);
    SetProperty<ButtonProperties::CornerRadius>(*button, cornerRadius);
    UIStyle::SetPushAction(*button, [window, answer = std::move(answer)] {
        // The window may be gone by the time of the push; then there is neither a dismissal nor an
        // answer. The lock also keeps it alive until the call has returned.
        const auto live = window.lock();
        if (!live)
            return;
        const auto call = answer; // the original dies with the button
        // Comes before the call, because the function may present a modal of its own, which would
        // then be the top one and be dismissed in place of this.
        live->DismissTopModal();
        call();
    });
    return button;
}

} // namespace

void ShowAnalyticsOptInDialog(const std::shared_ptr<Kelvane::Window>& window, std::function<void()> accept,
                              std::function<void()> decline, float backdropOpacity) {
    const auto buttons = MakeView<View>(DefaultViewFrame);
    // Keeps the row at its height of 58 when space runs short; the content above it takes the
    // rest.
    buttons->GetFlex().SetFlexShrink(0);
    buttons->GetFlex().SetFlexDirection(FlexDirection::Row);
    buttons->GetFlex().SetJustifyContent(JustifyContent::Center);
    buttons->GetFlex().SetAlignItems(FlexAlignment::FlexStart);
    buttons->GetFlex().SetPadding(FlexEdge::Horizontal, 17);
    buttons->GetFlex().SetHeight(58);
    // The two widths of 182 make 364 of the 366 between the paddings. Each button is rounded at
    // its outer lower corner only.
    buttons->AddChild(MakeAnswerButton("Don't Share", {}, {0, 0, 0, 12}, window, std::move(decline)));
    buttons->AddChild(MakeAnswerButton("Share", UIStyle::DarkGrey, {0, 0, 12, 0}, window, std::move(accept)));

    const auto dialog = MakeView<View>(DefaultViewFrame);
    dialog->GetFlex().SetFlexDirection(FlexDirection::Column);
    SetSize(*dialog, 400, 387);
    dialog->AddChild(MakeContent());
    dialog->AddChild(buttons);

    const auto background = MakeView<ImageView>(DefaultViewFrame);
    SetProperty<ImageViewProperties::Image>(*background,
                                            UIStyle::LoadImage("UI/png/dialogs/analytics-opt-in-bg.png"));
    CoverParent(*background);
    const auto backdrop = MakeView<View>(DefaultViewFrame);
    backdrop->GetFlex().SetAlignItems(FlexAlignment::Center);
    backdrop->GetFlex().SetJustifyContent(JustifyContent::Center);
    CoverParent(*backdrop);
    // Added before the dialog, so that the picture lies behind it.
    backdrop->AddChild(background);
    backdrop->AddChild(dialog);
    window->PresentModal(backdrop, UIStyle::NearBlack.WithAlpha(backdropOpacity));
}

} // namespace OrvelReverb
