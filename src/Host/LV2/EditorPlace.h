// The editor's place in a host's window.
#pragma once

#include "Host/LV2/CoreInstance.h"
#include "Host/LV2/ServerWindow.h"
#include "Host/LV2/ToolkitScale.h"

#include <lv2/ui/ui.h>

#include <chrono>
#include <mutex>
#include <optional>

// Asks the host for room, and follows what it makes of that: hosts count in points or in pixels, answer late,
// and resize the place without a word. [the host's UI thread, but where marked]
class EditorPlace {
public:
    using Size = HostRecords::EditorSize;

    explicit EditorPlace(const LV2UI_Resize* hostResize) : resize(hostResize) {}

    // The core's editor has opened in a window of that size, and needs the room.
    void Open(CoreInstance& editorCore, ServerWindow& editorWindow, const Size& pixels);

    // At each idle call.
    void Follow();

    // [any thread]
    bool CanResize() const { return resize; }

    // Asks with the next idle call. False while the editor has to keep its first size. [any thread]
    bool Request(const Size& wanted);

private:
    using Clock = std::chrono::steady_clock;

    // What is known of the place. A host that scales starts at Awaited, others at Guessed; all end at Found.
    enum class State {
        Awaited,   // Some of these hosts take the first size from the window: it stays until there is a place
        Guessed,   // The host should count in pixels. The editor's own window tells what it makes of it
        Corrected, // The host has shown that it counts otherwise, and is asked again
        Found      // It is the host's window, which has had the size that was asked for
    };

    void Enter(State newState);
    void Find();
    void AskHost();
    void FollowHost();
    void FollowToolkit();
    bool TakeScale(); // true while the editor needs other room for it
    Size GetSize();
    Size ToHost(const Size& points) const;

    const LV2UI_Resize* const resize; // null when the host can't
    CoreInstance* core = nullptr;
    ServerWindow* window = nullptr;
    Size smallest{}, largest{};

    std::int32_t scale = 1; // pixels a point
    std::optional<double> toolkitScale = GetToolkitScale();
    double hostScale = toolkitScale.value_or(1); // pixels that the host makes of 1

    Size asked{};           // of the host, in its own unit
    double askedPoint = 1;  // the same for a point
    bool isChanged = false; // by the host, maybe
    Clock::time_point lastAsked{}, lastConfigured{}, lastScaled{};
    std::chrono::milliseconds patience{}; // before another size counts as the host's wish
    std::optional<Clock::time_point> firstFollowed;
    Clock::time_point nextRound{};

    std::mutex mutex;             // never held while host or core are called
    State state = State::Awaited; // only the host's thread writes it
    Size size{};                  // in points, as all sizes of the core
    bool isRequestPending = false;
    bool isDragged = false; // by the editor's corner, since the host was asked
};
