// What opens above the editor: the options, the presets, and the reverb assistant.
#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/UICodeGuard.h"
#include "Controller/EnumParam.h"
#include "Controller/ReporterFunctions.h"
#include "Kelvane/Window.h"
#include "PluginCore/Editor/PluginEditor.h"
#include "PluginCore/Plugin.h"
#include "PluginCore/Window/Kelvane/PluginShell.h"
#include "Product/Context/Actions.h"
#include "Product/Context/OrvelReverbContext.h"
#include "Product/Context/ReverbAssistant.h"
#include "Product/Views/Assistant/ReverbAssistantView.h"
#include "Product/Views/Assistant/ReverbAssistantViewController.h"
#include "Product/Views/MainWindow.h"
#include "Product/Views/Options/OptionsView.h"
#include "Product/Views/Options/OptionsViewController.h"
#include "Product/Views/Options/WebAddresses.h"
#include "Product/Views/Placement.h"
#include "Product/Views/PresetBrowser/HierarchyBrowserPopup.h"
#include "Product/Views/UIStyle.h"
#include "VyxBase/Util/ConfigFile.h"

#include <chrono>

namespace OrvelReverb {

using Kelvane::MakeView;
using UIStyle::DefaultViewFrame;

// The controller has to exist before the view, as SetController reads the version, the switches
// and the updates from it at once. The same settings object gives the address of the update check
// and keeps the time of the last one.
void MainWindow::MakeOptions() {
    Util::ConfigFile& settings = GetPlugin().GetProductSettings();
    const auto now = std::chrono::system_clock::now().time_since_epoch();
    optionsController = std::make_shared<OptionsViewController>(
        settings, GetCanvas()->GetNestedKeyValueCoding("options"),
        OptionsViewController::Configuration{
            .versionText = GetPlugin().GetEditor().GetVersionText(false),
            .updateCheckURL = WebAddresses::GetUpdateCheck(settings, GetPlugin().GetDefinition().productCode),
            .apiKey = WebAddresses::GetUpdateCheckKey(),
            .now = std::chrono::duration_cast<std::chrono::seconds>(now).count()},
        std::make_shared<UI::UICodeGuard>(GetCanvas()->GetCodeToken()));

    const auto options = MakeView<OptionsView>(DefaultViewFrame);
    // The button doesn't remove the pane. It only clears optionsVisible.
    options->SetCloseAction(WhileOpen([this] { optionsVisible.Set(false); }));
    options->SetController(optionsController);
    CoverParent(*optionsContainer);
    optionsContainer->GetFlex().SetAlignItems(Kelvane::FlexAlignment::Center);
    optionsContainer->GetFlex().SetJustifyContent(Kelvane::JustifyContent::Center);
    optionsContainer->AddChild(options);

    const auto button = MakeOptionsButton();
    // The gear is held weakly, so that the connection doesn't keep the button alive. An answer
    // without an update leaves the button's style as it is.
    optionsController->UpdatesAnswered.Connect(closures, [this, gear = std::weak_ptr(button)] {
        const auto shown = gear.lock();
        if (shown && optionsController->GetUpdates().isUpdateAvailable)
            UIStyle::StyleSettingsDotButton(*shown);
    });
    // By way of RefreshNeeded this reaches OptionsView::Refresh, which looks again whether the
    // product manager is installed. If the user installs it while the editor is closed, the update
    // button is right at the next opening.
    GetOpenedSignal().Connect(closures, [this] { optionsController->RefreshNeeded(); });
}

void MainWindow::MakePresetPopup() {
    using namespace HierarchyBrowserPopupProperties;
    const auto popup = MakeView<HierarchyBrowserPopup>(DefaultViewFrame);
    Kelvane::SetProperty<RootFolderName>(*popup, "Presets");
    Kelvane::SetProperty<UnloadedCaption>(*popup, "Presets");
    popup->SetToolTip("Opens preset browser.");
    AddToHeader(popup, presetPopupWidth, presetPopupRight);
    // The delegate is looked up from the canvas value "loadedPreset".
    Kelvane::SetProperty<HierarchyBrowserPopupProperties::Delegate>(
        *popup, HierarchyBrowserPopupDelegatePropertyType::Find(GetCanvas()->ValueForKey("loadedPreset")));
}

// The state parameter decides whether the assistant is shown. StartAssistant only sets it, and the
// follower at the end presents or dismisses the modal to match.
void MainWindow::MakeAssistant() {
    assistant = std::make_shared<ReverbAssistantViewController>(*GetCanvas());
    const auto view = MakeView<ReverbAssistantView>(DefaultViewFrame);
    view->SetController(assistant);
    view->setCloseAction(WhileOpen([this] { DiscardAssistant(); }));
    // The flag must be set before the modal is dismissed, because the handler in ShowAssistant
    // reads it to choose between accepting and cancelling.
    view->setAcceptAction(WhileOpen([this] {
        isAssistantAccepted = true;
        GetToolkitWindow()->DismissTopModal();
    }));
    CoverParent(*view);
    CoverParent(*assistantContainer);
    assistantContainer->AddChild(view);

    // The assistant may be open since an earlier editor, or since the project was saved; a restored project
    // may close it.
    Controller::Follow(closures, assistant->state, [this](unsigned state) {
        // Every state but Closed counts as open. The container's parent tells whether the modal is
        // up already, so a step from one open state to another doesn't present it twice.
        const bool isOpen = AssistantState(state) != AssistantState::Closed;
        if (isOpen && !assistantContainer->GetParent())
            ShowAssistant();
        // Only the top modal goes with each call, and others may lie above the assistant. With one
        // above it, the loop runs twice and ends when the container has lost its parent.
        while (!isOpen && assistantContainer->GetParent())
            GetToolkitWindow()->DismissTopModal();
    });
}

// The backup comes before the reset, or DiscardAssistant would bring back the reset values. The
// state comes last, so that the assistant opens on elements and choices that are already reset.
void MainWindow::StartAssistant() {
    context.BackupAssistantElements();
    context.ResetAssistantElements();
    context.GetAssistant().resetChoices();
    assistant->state->Set(unsigned(AssistantState::Params));
}

// Clears the flag for each showing, so that an earlier acceptance doesn't count for this one.
void MainWindow::ShowAssistant() {
    isAssistantAccepted = false;
    GetToolkitWindow()
        ->PresentEscapableModal(assistantContainer, UIStyle::NearBlack)
        .Connect(closures, [this] {
            // Escape ends the modal without either button's action, so the state is closed here
            // for every way out. Without that, the parameter would still say that the assistant is
            // open.
            assistant->state->Set(unsigned(AssistantState::Closed));
            if (isAssistantAccepted)
                context.GetStore().Post(AcceptReverbAssistant{});
            else
                context.GetStore().Post(CancelReverbAssistant{});
        });
    context.GetStore().Post(OpenReverbAssistant{});
}

// The flag is still false here, so the end of the modal posts CancelReverbAssistant. The elements
// go back to the backup from StartAssistant.
void MainWindow::DiscardAssistant() {
    GetToolkitWindow()->DismissTopModal();
    context.RestoreAssistantElements();
}

} // namespace OrvelReverb
