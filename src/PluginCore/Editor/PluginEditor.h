// The editor of one instance: its window, and what host and product ask of it.
#pragma once

#include "DSP/Element/ElementThreadID.h"
#include "PluginCore/Editor/EditorWindow.h"
#include "VyxBase/Util/Signal.h"
#include "VyxBase/Util/Types.h"

#include <memory>
#include <optional>
#include <vector>

class FilePath;
class LiveReload;
class Plugin;
class PluginUICodeToken;

namespace UI {
class Canvas;
}

namespace Util {
struct DocumentPage;
}

// [UI side]
class PluginEditor : public Trackable, noncopyable {
public:
    PluginEditor(Plugin& owner, std::shared_ptr<PluginUICodeToken> uiToken);
    ~PluginEditor();

    // The window. Closed and opened any number of times.
    bool Open(const EditorPlacement& placement); // false when it is open
    // Ends its questions to the user first. Called from inside one of them, closing is put off.
    void Close(bool savesSettings);
    bool EndQuestions(); // false inside a question
    void Discard();      // when the instance is destroyed

    EditorWindow* GetWindow() const { return window.get(); }

    // What all windows share. Made with the first one, and kept.
    const std::shared_ptr<UI::Canvas>& GetCanvas() const { return canvas; }

    bool IsOpen() const { return window != nullptr; }

    // Shows what has changed, from the run loop.
    void Refresh();

    // Tells the window. What comes from the audio side is passed on by the run loop, too.
    void OnProcessingActiveChanged(DSP::ElementThreadID side, bool active, bool withReset);

    // Closes the editor and returns where to reopen it afterwards. Nothing if it isn't open, or can't close
    // yet: off the main thread, or inside a question to the user. Then the next idle pass reopens it, and the
    // old elements live until it has.
    std::optional<EditorPlacement> PrepareForNewElements(bool isMainThread);

    bool IsRebuildPending() const { return isRebuildPending; }

    void RebuildIfPending();

    // Parameters under the mouse.
    void FindParameterAtPoint(HostRecords::ParameterAtPoint& point) const;
    // Offers a mouse event over parameter controls to the host; true when it has taken it.
    bool SendParameterMouseEventToHost(std::uint32_t kind, std::uint32_t flags,
                                       const std::vector<EditorWindow::Control>& controls) const;

    // Texts.
    String GetLanguageCode() const;
    FilePath GetHelpFilePath() const;
    // Opens the help file at a page of the list. If it is missing, an open editor says so.
    bool OpenHelpFile(std::optional<std::uint32_t> page = {}, std::span<const Util::DocumentPage> pages = {});
    String GetVersionText(bool twoLines) const;

private:
    void MakeCanvas();
    void ReplaceWindow(std::unique_ptr<EditorWindow> newWindow);

    Plugin& plugin;
    const std::shared_ptr<PluginUICodeToken> token;
    std::shared_ptr<UI::Canvas> canvas;
    std::unique_ptr<LiveReload> liveReload;
    std::unique_ptr<EditorWindow> window;
    bool isRefreshPosted = false;
    bool isRebuildPending = false;
    std::vector<std::shared_ptr<DSP::Element>>
        formerElements; // a window that waits for its rebuild uses them
};
