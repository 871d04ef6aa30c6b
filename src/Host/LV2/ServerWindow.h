// The editor's own window, as the X server knows it.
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
    // Nothing if the parent is the screen itself, where hosts such as MusE 4.1 put the window before they
    // close it. Listens to the parent from then on, which some (jalv.gtk3 1.6) resize alone at a new scale.
    std::optional<Size> GetParentSize() const;
    // The editor's scale, which it has written to the window.
    Platform::QuarterScale GetScale() const;

    void SetSize(const Size& size);

    // Whether the size of the window or its parent may have changed since the last call. Asks nobody.
    bool HasBeenConfigured();
    // Whether the window itself has been destroyed. Asks nobody either.
    bool IsGone();

    // Sets what hosts such as jalv.gtk3 1.6 read from the window itself: the size that it wants, and its
    // largest.
    void SetHints(const Size& wanted, const Size& largest);

private:
    void ListenTo(std::uint32_t toWindow) const;
    std::optional<Size> AskSize(std::uint32_t ofWindow) const;
    void WaitForServer() const;

    struct Disconnect {
        void operator()(xcb_connection_t* connection) const;
    };

    const std::uint32_t window;
    bool isGone = false;
    std::unique_ptr<xcb_connection_t, Disconnect> connection; // null without a server
};
