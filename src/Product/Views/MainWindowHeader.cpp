// The header of the editor.
#include "Canvas/UI/Canvas.h"
#include "Controller/ReporterFunctions.h"
#include "Controller/StringParam.h"
#include "Kelvane/Primitive/EditText.h"
#include "Kelvane/Window.h"
#include "PluginCore/Plugin.h"
#include "PluginCore/Window/Kelvane/PluginShell.h"
#include "Product/Context/OrvelReverbContext.h"
#include "Product/Context/PluginNameOrigin.h"
#include "Product/Views/MainWindow.h"
#include "Product/Views/UIStyle.h"
#include "VyxBase/Util/ConfigFile.h"
#include "VyxBase/Util/LaunchApplication.h"

namespace OrvelReverb {

using Kelvane::MakeView;
using UIStyle::DefaultViewFrame;

namespace {

// The radius is half the button size, which makes a pill's ends full half circles.
constexpr float buttonSize = 30, headerMargin = 10, pillRadius = 15;

using Corners = std::array<float, 4>;

} // namespace

// Places a view, as high as a button, at this distance from the right edge.
void MainWindow::AddToHeader(const std::shared_ptr<Kelvane::View>& view, std::optional<float> width,
                             float right) {
    // Absolute placement takes the view out of the header's flow, so neighbours neither push nor
    // shrink it. Callers must choose offsets that don't overlap: the help button covers 8 to 38
    // points from the right edge, the options button 38 to 68, and the preset pop-up 76 to 331.
    auto& flex = view->GetFlex();
    flex.SetFlexPosition(Kelvane::FlexPosition::Absolute);
    if (width)
        flex.SetWidth(*width);
    flex.SetHeight(buttonSize);
    flex.SetFlexShrink(0);
    flex.SetPosition(Kelvane::FlexEdge::Right, right);
    flex.SetPosition(Kelvane::FlexEdge::Vertical, headerMargin);
    shell->GetHeaderContentView()->AddChild(view);
}

// Makes the box at the header's left end with the name and a pencil that starts editing. It only
// returns the box; the constructor adds it to the header. Without the name parameter, the field is
// still made but gets no text and no handlers here.
std::shared_ptr<Kelvane::Pane> MainWindow::MakePluginNameEdit() {
    const auto box = MakeView<Kelvane::Pane>(DefaultViewFrame);
    Kelvane::SetProperty<Kelvane::PaneProperties::BackgroundColor>(*box, UIStyle::NearBlack);
    box->SetCornerRadius(4.f);
    box->GetFlex().SetJustifyContent(Kelvane::JustifyContent::SpaceBetween);
    box->GetFlex().SetWidth(130);
    box->GetFlex().SetHeight(buttonSize);
    box->GetFlex().SetFlexPosition(Kelvane::FlexPosition::Absolute);
    box->GetFlex().SetPosition(Kelvane::FlexEdge::Top, headerMargin);
    box->GetFlex().SetPosition(Kelvane::FlexEdge::Left, headerMargin);

    const auto text = MakeView<Kelvane::Primitive::EditText>(DefaultViewFrame);
    text->accessibleName = "Plug-in name";
    text->SetTextColor(UIStyle::Light);
    text->SetFont(UIStyle::DefaultFont12);
    text->SetTruncationMode(Kelvane::TextTruncationMode::EllipsizeEnd);
    text->SetTextAlignment(Kelvane::Primitive::TextAlignment::AlignLeft);
    text->GetFlex().SetFlexGrow(0);
    text->GetFlex().SetFlexShrink(0);
    // Margin, text and pencil fill the box exactly: 6 + 94 + 30 = 130. Neither child may shrink,
    // so a change of one width needs a change of another.
    text->GetFlex().SetWidth(94);
    text->GetFlex().SetHeight(buttonSize);
    text->GetFlex().SetMargin(Kelvane::FlexEdge::Left, 6);
    text->SetEditedBox(box);

    // The instance may change what is typed, so that each has a name of its own.
    if (auto* const instance = GetCanvas()->GetStringParam("Global UI.PluginName")) {
        // A bare pointer, because the text view keeps a handler that contains this closure, and a
        // shared pointer there would make the view own itself.
        const auto show = [shown = text.get()](const String& value) { shown->SetText(value.GetBytes()); };
        Controller::Follow(closures, instance, show);
        // An empty entry is refused by showing the parameter's present value again, so clearing
        // "Hall 1" brings back "Hall 1". Other text goes to the context, and the field learns the
        // resulting name by following the parameter.
        text->SetHandlers(Kelvane::Primitive::EditText::Handlers{
            {},
            WhileOpen([this, instance, show](const std::string& typed) {
                if (typed.empty())
                    show(instance->GetValue());
                else
                    context.SetPluginName(String(typed), PluginNameOrigin::UserSetName);
            }),
            {}});
    }
    box->AddChild(text);

    const auto pencil = UIStyle::MakeStyledImageButton(UIStyle::Light, "UI/png/header/pencil.png", false);
    pencil->GetFlex().SetFlexShrink(0);
    pencil->GetFlex().SetWidth(buttonSize);
    pencil->SetToolTip("Edits plug-in name.");
    UIStyle::SetPushAction(*pencil, [text] { text->BeginEditing(); });
    box->AddChild(pencil);
    return box;
}

// The options and help buttons form one pill.
std::shared_ptr<Kelvane::Button> MainWindow::MakeOptionsButton() {
    const auto button = UIStyle::MakeOutlinedImageButton(UIStyle::Accent, "UI/png/gear.png", false);
    // The first and last radii belong to the left corners. The right ones stay square to meet the
    // help button, whose radii are the mirror image.
    Kelvane::SetProperty<Kelvane::ButtonProperties::CornerRadius>(*button,
                                                                  Corners{pillRadius, 0, 0, pillRadius});
    // The button works directly on the member through its address, so it needs no push action, and
    // other changes of optionsVisible concern the same value.
    Kelvane::SetProperty<Kelvane::ButtonProperties::Interaction>(
        *button, Kelvane::ButtonInteractions::Toggle{&optionsVisible});
    button->SetToolTip("Shows options menu.");
    AddToHeader(button, buttonSize, 38);
    return button;
}

void MainWindow::MakeHelpButton() {
    const auto button = UIStyle::MakeOutlinedImageButton(UIStyle::Accent, "UI/png/help.png", false);
    Kelvane::SetProperty<Kelvane::ButtonProperties::CornerRadius>(*button,
                                                                  Corners{0, pillRadius, pillRadius, 0});
    // The help folder is looked up at each press, through the window's plug-in, hence the
    // WhileOpen.
    UIStyle::SetPushAction(*button, WhileOpen([this] {
        const auto folder = GetPlugin().GetProductSettings().GetString("HelpDocPath", "");
        Util::OpenFileURL(FilePath(folder + "/index.html"));
    }));
    button->SetToolTip("Launches Halvern help.");
    // Ends at 8 + 30 = 38 points from the right edge, just where the options button begins.
    AddToHeader(button, buttonSize, 8);
}

// Joined to the preset pop-up as its left end.
void MainWindow::MakeAssistantButton() {
    const auto button = UIStyle::MakeFilledTextButton("");
    UIStyle::SetText(*button, "Reverb Assistant");
    UIStyle::SetPushAction(*button, WhileOpen([this] { StartAssistant(); }));
    Kelvane::SetProperty<Kelvane::ButtonProperties::CornerRadius>(*button,
                                                                  Corners{pillRadius, 0, 0, pillRadius});
    UIStyle::StyleAccentBorders(*button);
    button->SetToolTip("Shows the Reverb Assistant.");
    // The button is as wide as its caption and is held by its right edge, so a longer caption
    // grows to the left. The offset is 76 + 255 = 331, the pop-up's left edge; changing the
    // pop-up's width moves the button along.
    AddToHeader(button, std::nullopt, presetPopupRight + presetPopupWidth);
}

} // namespace OrvelReverb
