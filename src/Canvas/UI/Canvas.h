// The root of one editor: what all its frames and windows share.
#pragma once

#include "Canvas/UI/CanvasFonts.h"
#include "Canvas/UI/CanvasTimers.h"
#include "Canvas/UI/DynamicHelp.h"
#include "Canvas/UI/ToolTips.h"
#include "Controller/KeyValueCodingMap.h"
#include "VyxBase/Util/Trackable.h"

#include <functional>
#include <map>
#include <memory>
#include <vector>

namespace Command {
class CommandManager;
}

namespace Controller {
class StringParamConfigFile;
}

namespace Util {
class ConfigFile;
class PropertySerializer;
class StyleSheet;
} // namespace Util

namespace UI {

class CanvasUICodeToken;
class DesignAid;
class Palette;
class SimpleTimer;
struct WidgetFactory;
class WindowFactory;

// Outlives its frames and windows. Key paths start from the objects that are added here. [main thread]
class Canvas final : public noncopyable,
                     public Controller::KeyValueCoding,
                     public Trackable,
                     public std::enable_shared_from_this<Canvas> {
public:
    using FontCacheOptions = UI::FontCacheOptions;

    // The two numbers come from the product's definition and are only kept.
    Canvas(const String& name, unsigned first, unsigned second, const String& layoutSourceFolder,
           const String& layoutFolder, bool accessibilityEnabled, const FontCacheOptions& fontCache);
    ~Canvas() override;

    const String& GetName() const { return name; }

    // The resource folder of the layout files, and the folder where their sources lie, which may be null.
    const String& GetLayoutFolder() const { return layoutFolder; }

    const String& GetLayoutSourceFolder() const { return layoutSourceFolder; }

    // Key-value coding.
    Controller::KVCAny ValueForKey(std::string_view key) override;
    std::set<String> GetKeys() const override;
    // A name that is taken keeps its object.
    void AddKVCObject(const String& objectName, Controller::KVCAny object);
    void RemoveKVCObjects(const String& objectName);

    // Services.
    Util::PropertySerializer& GetPropertySerializer() { return *propertySerializer; }

    Command::CommandManager& GetCommandManager() { return *commandManager; }

    WindowFactory& GetWindowFactory() { return *windowFactory; }

    // Makes the standard controls; a product may replace its entries.
    WidgetFactory& GetWidgetFactory() { return *widgetFactory; }

    Palette& GetPalette() { return *palette; }

    const std::shared_ptr<Util::ConfigFile>& GetSettings() const { return settings; }

    // The folder whose files replace resources of the same names; empty for none.
    Controller::StringParamConfigFile& GetResourceOverridePath() { return *resourceOverridePath; }

    // Style sheet.
    const std::shared_ptr<Util::StyleSheet>& GetStyleSheet() const { return styleSheet; }

    // Reads the style sheet again, and gives every window its new values.
    void ReloadStyleSheet();

    // Frames.
    void AddFrame(Frame* frame);
    // Also takes the frame out of the roles below.
    void RemoveFrame(Frame* frame);

    const std::vector<Frame*>& GetFrames() const { return frames; }

    // Tool windows open above the main frame.
    Frame* GetMainFrame() const { return mainFrame; }

    void SetMainFrame(Frame* frame) { mainFrame = frame; }

    // The frame for keys that the others have no use for.
    Frame* GetKeyForwardingFrame() const { return keyForwardingFrame; }

    void SetKeyForwardingFrame(Frame* frame) { keyForwardingFrame = frame; }

    // A frame without a native window, where windows are built before they are shown.
    Frame* GetOffscreenFrame();
    // The frame that the mouse is over on the screen, if no other window covers it.
    Frame* GetFrameUnderMouse() const;
    // The innermost visible window that isWanted accepts at a point of the frame; the front ones win.
    static Window* FindWindow(const Frame& frame, Point point, Rect (*getArea)(const Window&),
                              const std::function<bool(const Window&)>& isWanted);

    // Fonts.
    bool HasFonts() const { return !fonts.IsEmpty(); }

    Font* GetFont(checked_value<unsigned> id = {}, bool exactOnly = false) const {
        return fonts.GetFont(id, exactOnly);
    }

    void SetFont(unsigned id, const std::shared_ptr<Font>& font) { fonts.SetFont(id, font); }

    Font* GetFallbackFontFaces(checked_value<unsigned> index) { return fonts.GetFallbackFace(index); }

    void SetFallbackFontFace(unsigned index, const std::shared_ptr<Font>& face) {
        fonts.SetFallbackFace(index, face);
    }

    FreeTypeFontFaceCache& GetFreeTypeFaceCache() { return fonts.GetFreeTypeFaceCache(); }

    RenderedTextCache& GetRenderedTextCache() { return fonts.GetRenderedTextCache(); }

    const std::shared_ptr<StringWidthCache>& GetStringWidthCache() const {
        return fonts.GetStringWidthCache();
    }

    void SetTextTransform(std::function<String(const String&)> transform) {
        fonts.textTransform = std::move(transform);
    }

    bool HasTextTransform() const { return fonts.textTransform != nullptr; }

    String TransformText(const String& text) const {
        return fonts.textTransform ? fonts.textTransform(text) : text;
    }

    // Time. Nothing moves before the update timer runs.
    void SetMasterUpdatePeriod(std::uint32_t milliseconds) { masterPeriod = milliseconds; }

    bool HasMasterUpdateTimer() const { return masterTimer != nullptr; }

    void CreateMasterUpdateTimer();
    // What the timer does; tests call it themselves.
    void Tick();

    // Called first in each tick.
    void SetTickHook(std::function<void()> hook);

    // Calls the window's OnTimer with the id that this returns.
    unsigned SetTimer(Window* window, std::uint32_t milliseconds, bool oneShot) {
        return timers.Set(window, milliseconds, oneShot);
    }

    void KillTimer(unsigned id) { timers.Kill(id); }

    // Tool tips.
    Frame* GetToolTipHostWindow() { return toolTips.GetHostFrame(); }

    bool HasToolTipHostWindow() const { return toolTips.HasHostWindow(); }

    void SetToolTipWindow(ToolTip* window) { toolTips.SetWindow(window); }

    void ToolTipMouseEvent(Frame* frame, MouseMessage message, Point point) {
        toolTips.OnMouseMessage(frame, message, point);
    }

    void ToolTipMouseLeft() { toolTips.OnMouseLeft(); }

    void ToolTipWindowRemoved(Window* window) { toolTips.OnWindowRemoved(window); }

    // The design tools, when they are there.
    void EnsureDesignAid();

    const std::shared_ptr<DesignAid>& GetDesignAid() const { return designAid; }

    void ShowPaletteEditor(Frame* caller);

    // Entered around all UI code of the plug-in instance.
    void SetCodeToken(const std::shared_ptr<CanvasUICodeToken>& newToken);

    const std::shared_ptr<CanvasUICodeToken>& GetCodeToken() const { return codeToken; }

    // The windows that are drawing, the innermost last.
    std::vector<Window*>& GetDrawingStack() { return drawingStack; }

    // Modal dialogs that added themselves as they opened; their base class removes them once closed.
    std::vector<Window*>& GetModalDialogs() { return modalDialogs; }

    // Objects that windows share as long as one of them holds them.
    std::map<String, std::weak_ptr<void>>& GetSharedObjects() { return sharedObjects; }

    // Settings of the editor.
    bool accessibilityEnabled;
    bool liveDesignPermitted = true;
    bool liveDesignRequested = false;
    // Whether a mouse press activates the native window. If so, windows get the keyboard focus only once
    // it is active.
    bool activateHostWindowOnFocus = true;

private:
    void LoadStyleSheet();
    void CallTickHook();

    const String name;
    const unsigned definitionValues[2];
    const String layoutSourceFolder;
    const String layoutFolder;

    std::unique_ptr<Util::PropertySerializer> propertySerializer;
    std::unique_ptr<WindowFactory> windowFactory;
    std::unique_ptr<WidgetFactory> widgetFactory;
    std::unique_ptr<Command::CommandManager> commandManager;
    Controller::KeyValueCodingMap kvcObjects;

    std::vector<Frame*> frames;
    Frame* mainFrame = nullptr;
    Frame* keyForwardingFrame = nullptr;
    std::vector<Window*> drawingStack;
    std::map<String, std::weak_ptr<void>> sharedObjects;
    std::vector<Window*> modalDialogs;

    CanvasFonts fonts;
    std::shared_ptr<Util::ConfigFile> settings;
    std::unique_ptr<Controller::StringParamConfigFile> resourceOverridePath;
    std::unique_ptr<Palette> palette;
    std::shared_ptr<CanvasUICodeToken> codeToken;
    std::shared_ptr<Util::StyleSheet> styleSheet;

    CanvasTimers timers;
    DynamicHelp dynamicHelp{*this};
    std::shared_ptr<const std::function<void()>> tickHook; // may be replaced while it runs
    bool hookRuns = false;
    std::optional<std::uint32_t> masterPeriod;

    // What follows holds windows.
    std::unique_ptr<Frame> offscreenFrame;
    ToolTips toolTips{*this};
    std::unique_ptr<Native::HostWindow> paletteEditorHostWindow;
    std::unique_ptr<Native::HostWindow> designAidHostWindow;
    std::unique_ptr<SimpleTimer> masterTimer;
    std::shared_ptr<DesignAid> designAid;
};

} // namespace UI
