/*
 * Builds the editor in one run of the constructor: first the shell, which becomes the toolkit
 * window's content, then the header's controls, the panels below it and the panes above. Later
 * steps add their views to the shell or to members that earlier steps have made, so the calls
 * can't be reordered freely. What follows a parameter is tied to the closures tracker and ends
 * with it.
 */
#include "Product/Views/MainWindow.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/UICodeGuard.h"
#include "Controller/ReporterFunctions.h"
#include "Kelvane/Audio/Drovel/ToolTip.h"
#include "Kelvane/ModalIsActiveStorage.h"
#include "Kelvane/Window.h"
#include "PluginCore/Plugin.h"
#include "PluginCore/Window/DSPFrame.h"
#include "PluginCore/Window/Kelvane/PluginShell.h"
#include "Product/Context/OrvelReverbContext.h"
#include "Product/Views/MainWindowNotices.h"
#include "Product/Views/UIStyle.h"

namespace OrvelReverb {

using Kelvane::MakeView;
using Kelvane::View;
using UIStyle::DefaultViewFrame;

// The storage behind optionsVisible reaches the window through a weak pointer, so it doesn't keep
// the window alive. It also takes optionsContainer, which the class must therefore declare before
// optionsVisible.
MainWindow::MainWindow(std::shared_ptr<UI::Canvas> editorCanvas, const EditorPlacement& editorPlacement,
                       Plugin& windowPlugin)
    : MainPluginWindow(std::move(editorCanvas), editorPlacement, windowPlugin,
                       UI::Native::SmoothAnimationMode::OpenGL),
      context(dynamic_cast<OrvelReverbContext&>(windowPlugin.GetContext())),
      assistantContainer(MakeView<View>(DefaultViewFrame)),
      optionsContainer(MakeView<View>(DefaultViewFrame)),
      optionsVisible(std::make_unique<Kelvane::ModalIsActiveStorage>(
          [window = std::weak_ptr(GetToolkitWindow())] { return window; }, optionsContainer,
          UIStyle::NearBlack.WithAlpha(.8f))) {
    const auto guard = std::make_shared<UI::UICodeGuard>(GetCanvas()->GetCodeToken());
    WarnOfMissingBundle(context, closures.GetToken(), guard);
    MakeShell();
    shell->GetHeaderContentView()->AddChild(MakePluginNameEdit());
    SetUpToolTips();
    MakeAssistantButton(); // from left to right, as Tab goes
    MakePresetPopup();
    MakeOptions();
    MakeHelpButton();
    // Makes mainRow, reverbControls and blendPad, which the next two calls use. The equalisers are
    // added after them to stand below the row.
    MakeReverbPanels();
    MakeRightColumn();
    FollowAdvancedPanelSwitch();
    MakeEqualizers();
    RaiseResizeHandle();
    MakeAssistant();
    AskForUsageData(context, GetToolkitWindow(), closures.GetToken(), GetPlugin().GetProductSettings());
}

// Defined here because the header only declares UI::ToolTip, and the unique_ptr needs the whole
// type to delete it.
MainWindow::~MainWindow() = default;

void MainWindow::MakeShell() {
    using namespace Kelvane::PluginShellProperties;
    shell = MakeView<Kelvane::PluginShell>(DefaultViewFrame);
    Kelvane::SetProperty<ProductNameImage>(*shell, UIStyle::LoadImage("UI/png/header/halvern-title.png"));
    Kelvane::SetProperty<PluginBackgroundColor>(*shell, UIStyle::NearBlack);
    Kelvane::SetProperty<ProductLogoImage>(*shell, UIStyle::LoadImage("UI/png/header/badge.png"));
    GetToolkitWindow()->SetContentView(shell);
}

// One window for the tips of all controls, which the canvas places and fills.
void MainWindow::SetUpToolTips() {
    UI::Frame* const tipFrame = GetCanvas()->GetToolTipHostWindow();
    toolTip = std::make_unique<Drovel::ToolTip>(tipFrame);
    toolTip->wrapWidth = 600;
    toolTip->wrap = true;
    // The canvas gets a bare pointer, or null while tips are switched off; toolTip stays the
    // owner.
    Controller::Follow(closures, GetCanvas()->GetBoolParam("options.tooltipsEnabled"), [this](bool enabled) {
        if (GetCanvas()->HasToolTipHostWindow())
            GetCanvas()->SetToolTipWindow(enabled ? toolTip.get() : nullptr);
    });
}

} // namespace OrvelReverb
