// The root of the plug-in's editor: puts its frame into the host's window and keeps it going.
#pragma once

#include "Canvas/UI/Console/Delegate.h"
#include "Canvas/UI/Native/HostWindow.h"
#include "Canvas/UI/Native/KeyboardMessageHandler.h"
#include "PluginCore/Editor/EditorWindow.h"
#include "VyxBase/Util/LaunchApplication.h"
#include "VyxBase/Util/Object.h"

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <vector>

class Plugin;

namespace ConsoleCommand {
class Manager;
}

namespace UI {

class Canvas;
class DSPFrame;
class PulseOverlayTimer;

// What stays over a rebuild of the editor.
struct MainPluginWindowNativeState {
    std::unique_ptr<Native::HostWindow> hostWindow;
};

// The plug-in core drives it; products derive from it. [main thread]
class MainPluginWindow : public Object,
                         public EditorWindow,
                         public KeyboardMessageHandler,
                         public ConsoleCommand::Delegate {
public:
    // Takes the host window of an earlier editor from the placement.
    MainPluginWindow(std::shared_ptr<Canvas> windowCanvas, const EditorPlacement& editorPlacement,
                     Plugin& windowPlugin, Native::SmoothAnimationMode animationMode);
    ~MainPluginWindow() override;

    DSPFrame& GetFrame() const;

    Native::HostWindow& GetHostWindow() const { return *nativeState->hostWindow; }

    const std::shared_ptr<Canvas>& GetCanvas() const { return canvas; }

    Plugin& GetPlugin() const { return plugin; }

    // Whether the host lets the editor change its size.
    bool CanResize() const;

    // For the plug-in core.
    EditorPlacement GetPlacement() const override;
    void* GetNativeView() const override;
    void AllowDrawing() override;
    void RenderNow() override;
    void SetOrigin(std::int32_t x, std::int32_t y) override;
    void SetSize(std::int32_t width, std::int32_t height) override;
    bool DeliverKey(const HostRecords::KeyEvent& event) override;
    bool DeliverMouse(const HostRecords::MouseEvent& event) override;
    std::vector<Control> GetControlsAt(std::int32_t x, std::int32_t y) const override;
    void OnHostText(const String& text) override;

    // Sets the opacity of the editor's own window, if it has one; the system keeps it visible.
    void SetOpacity(float percent);

    // Opens a text field for a line of the developers' console.
    void PromptConsoleCommand();

    // Emits lines that the console doesn't know.
    Connectable<const String&>& GetConsoleTextSignal() { return consoleTextSignal; }

    // Emitted to report, save or log presets, with whether that is switched on.
    Connectable<ConsoleCommand::PresetMessage, bool>& GetPresetMessageSignal() { return presetMessageSignal; }

    // Opens the help file at the page of a topic, once there are topics.
    void ShowHelp(std::uint32_t topic);

    // For all controls that pulse.
    PulseOverlayTimer& GetPulseTimer() const { return *pulseTimer; }

    bool HandleKeyboardMessage(bool, bool, unsigned, char, unsigned, bool, bool&) override { return false; }

protected:
    // Called at intervals of 33 ms or more.
    virtual void Tick() {}

    // The help file is missing, which the user is told, or no program could open it.
    virtual void OnHelpFailed() {}

    std::vector<Util::DocumentPage> helpTopics;

    // The host has given the editor this size.
    virtual void OnSizeSet(Size) {}

private:
    void OnIdle();

    // For the console.
    Frame& GetConsoleFrame() const override;
    DSP::DSPSetBase& GetConsoleElements() const override;
    String GetVersionText() const override;
    std::map<String, String> GetBugReportFields() const override;

    void HandleUnknownCommand(const String& line) override { consoleTextSignal(line); }

    void ParametersChanged() override { OnParametersRefreshed(); }

    void SendPresetMessage(ConsoleCommand::PresetMessage message, bool enabled) override {
        presetMessageSignal(message, enabled);
    }

    const std::shared_ptr<Canvas> canvas;
    EditorPlacement placement;
    Plugin& plugin;
    std::shared_ptr<MainPluginWindowNativeState> nativeState;
    std::optional<std::int64_t> lastTick;
    std::uint8_t opacity = 255;
    PulseOverlayTimer* pulseTimer; // the frame's
    Signal<const String&> consoleTextSignal;
    Signal<ConsoleCommand::PresetMessage, bool> presetMessageSignal;
    std::unique_ptr<ConsoleCommand::Manager> console;
};

} // namespace UI
