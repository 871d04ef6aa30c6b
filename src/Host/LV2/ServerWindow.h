// The window that the editor is in, as the X server knows it.
#pragma once

#include "Platform/Window/QuarterScale.h"
#include "PluginCore/HostRecords.h"

#include <cstdint>
#include <memory>
#include <optional>

struct xcb_connection_t;

// On a connection of its own, since the host resizes the window without a word to the plug-in. [the host's UI
// thread]
class ServerWindow {
public:
    using Size = HostRecords::EditorSize;

    explicit ServerWindow(std::uint32_t windowID);
    ~ServerWindow();
    ServerWindow(const ServerWindow&) = delete;
    ServerWindow& operator=(const ServerWindow&) = delete;

    // Asks the server; nothing when it doesn't know the window.
    std::optional<Size> GetSize() const;
    std::optional<Size> GetParentSize() const;
    // Of the editor, as it has written there.
    Platform::QuarterScale GetScale() const;

    void SetSize(const Size& size);

    // Whether the window's size may have changed since the last call. Asks nobody.
    bool HasBeenConfigured();
    // The same for the window's end.
    bool IsGone();

    // What hosts take from the window itself: the size that it wants, and its greatest.
    void SetHints(const Size& wanted, const Size& largest);

private:
    std::optional<Size> AskSize(std::uint32_t ofWindow) const;
    void WaitForServer() const;

    struct Disconnect {
        void operator()(xcb_connection_t* connection) const;
    };

    const std::uint32_t window;
    bool isGone = false;
    std::unique_ptr<xcb_connection_t, Disconnect> connection; // null without a server
};
