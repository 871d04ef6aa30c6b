// The root of the plug-in's editor: puts its frame into the host's window and keeps it going.
#pragma once

#include "Canvas/UI/Native/HostWindow.h"
#include "Canvas/UI/Native/KeyboardMessageHandler.h"
#include "PluginCore/Editor/EditorWindow.h"
#include "VyxBase/Util/Object.h"

#include <cstdint>
#include <map>
#include <memory>
#include <optional>

class Plugin;

namespace UI {

class Canvas;
class DSPFrame;

// What stays over a rebuild of the editor.
struct MainPluginWindowNativeState {
    std::unique_ptr<Native::HostWindow> hostWindow;
};

// The plug-in core drives it; products derive from it. [main thread]
class MainPluginWindow : public Object, public EditorWindow, public KeyboardMessageHandler {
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

    // Of the window that the editor stands in; the system keeps it visible.
    void SetOpacity(float percent);

    // For the developer's console, which opens a text field for a line.
    void PromptConsoleCommand();
    String GetVersionText() const;
    std::map<String, String> GetBugReportFields() const;

    bool HandleKeyboardMessage(bool, bool, unsigned, char, unsigned, bool, bool&) override { return false; }

protected:
    // Every 33 ms at most.
    virtual void Tick() {}

    // The host has given the editor this size.
    virtual void OnSizeSet(Size) {}

private:
    void OnIdle();

    const std::shared_ptr<Canvas> canvas;
    EditorPlacement placement;
    Plugin& plugin;
    std::shared_ptr<MainPluginWindowNativeState> nativeState;
    std::optional<std::int64_t> lastTick;
    std::uint8_t opacity = 255;
};

} // namespace UI
