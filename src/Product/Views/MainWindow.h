// The plug-in's editor: a header, the reverb's panels, its outputs and the equalisers, with panes above them.
#pragma once

#include "Controller/BoolParam.h"
#include "PluginCore/Window/KelvaneMainPluginWindow.h"

#include <functional>
#include <memory>

namespace Kelvane {
class Pane;
class PluginShell;
class View;
} // namespace Kelvane

namespace UI {
class ToolTip;
}

namespace OrvelReverb {

class OrvelReverbContext;

// Built in one pass and without state of its own: what it shows lives in the parameters that its views are
// bound to. [main thread]
class MainWindow final : public Kelvane::MainPluginWindow {
public:
    MainWindow(std::shared_ptr<UI::Canvas> editorCanvas, const EditorPlacement& editorPlacement,
               Plugin& windowPlugin);
    ~MainWindow() override;

private:
    // The header, from left to right.
    void MakeShell();
    std::shared_ptr<Kelvane::Pane> MakePluginNameEdit();
    void SetUpToolTips();
    void MakeOptionsButton();
    void MakeHelpButton();

    // The body.
    void MakeReverbPanels();
    void MakeRightColumn();
    void FollowAdvancedPanelSwitch();
    void MakeEqualizers();

    void AddToHeader(const std::shared_ptr<Kelvane::View>& view, float width, float right);

    // For closures that views keep: does nothing once the window is going away.
    template <typename Function>
    auto WhileOpen(Function function) const {
        return [alive = closures.GetToken(), function = std::move(function)](auto&&... arguments) {
            if (!alive.expired())
                function(std::forward<decltype(arguments)>(arguments)...);
        };
    }

    OrvelReverbContext& context;
    std::shared_ptr<Kelvane::PluginShell> shell;
    const std::shared_ptr<Kelvane::View> optionsContainer;
    Controller::BoolParam optionsVisible; // whether the options are shown above the editor
    std::unique_ptr<UI::ToolTip> toolTip;

    // The row with the reverb's panels.
    std::shared_ptr<Kelvane::View> mainRow, reverbControls, blendPad;

    Tracker closures; // goes first, so that nothing calls a window that is half gone
};

} // namespace OrvelReverb
