// The plug-in's editor: a header, the reverb's panels, its outputs and the equalisers, with panes above them.
#pragma once

#include "Controller/BoolParam.h"
#include "PluginCore/Window/Kelvane/MainPluginWindow.h"

#include <functional>
#include <memory>
#include <optional>

namespace Kelvane {
class Button;
class Pane;
class PluginShell;
class View;
} // namespace Kelvane

namespace UI {
class ToolTip;
}

namespace OrvelReverb {

class OptionsViewController;
class OrvelReverbContext;
class ReverbAssistantViewController;

// Built in one pass and without state of its own: what it shows lives in the parameters that its views are
// bound to. [main thread]
class MainWindow final : public Kelvane::MainPluginWindow {
public:
    MainWindow(std::shared_ptr<UI::Canvas> editorCanvas, const EditorPlacement& editorPlacement,
               Plugin& windowPlugin);
    ~MainWindow() override;

private:
    // The header.
    void MakeShell();
    std::shared_ptr<Kelvane::Pane> MakePluginNameEdit();
    void SetUpToolTips();
    std::shared_ptr<Kelvane::Button> MakeOptionsButton();
    void MakeHelpButton();
    void MakeAssistantButton();

    // The body.
    void MakeReverbPanels();
    void MakeRightColumn();
    void FollowAdvancedPanelSwitch();
    void MakeEqualizers();

    // What opens above it.
    void MakeOptions();
    void MakePresetPopup();
    void MakeAssistant();

    void StartAssistant();
    void ShowAssistant();
    void DiscardAssistant();

    // Without a width, the view is as wide as its content.
    void AddToHeader(const std::shared_ptr<Kelvane::View>& view, std::optional<float> width, float right);

    // For closures that views keep: does nothing once the window is going away.
    template <typename Function>
    auto WhileOpen(Function function) const {
        return [alive = closures.GetToken(), function = std::move(function)](auto&&... arguments) {
            if (!alive.expired())
                function(std::forward<decltype(arguments)>(arguments)...);
        };
    }

    // In the header, from the right edge.
    static constexpr float presetPopupWidth = 255, presetPopupRight = 76;

    OrvelReverbContext& context;
    std::shared_ptr<Kelvane::PluginShell> shell;
    const std::shared_ptr<Kelvane::View> assistantContainer, optionsContainer;
    Controller::BoolParam optionsVisible; // whether the options are shown above the editor
    std::shared_ptr<OptionsViewController> optionsController;
    std::shared_ptr<ReverbAssistantViewController> assistant;
    bool isAssistantAccepted = false; // decides which event closing the assistant posts
    std::unique_ptr<UI::ToolTip> toolTip;

    // The row with the reverb's panels.
    std::shared_ptr<Kelvane::View> mainRow, reverbControls, blendPad;

    Tracker closures; // destroyed first, so that nothing calls a half-destroyed window
};

} // namespace OrvelReverb
