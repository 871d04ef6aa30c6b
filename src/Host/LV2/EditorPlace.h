// The editor's place in a host's window.
#pragma once

#include "Host/LV2/CoreInstance.h"
#include "Host/LV2/ServerWindow.h"
#include "Host/LV2/ToolkitScale.h"

#include <lv2/ui/ui.h>

#include <chrono>
#include <mutex>
#include <optional>
#include <thread>

// Asks the host for room, and follows what it makes of that: hosts use points or pixels, answer late, and
// resize the place without a word. Besides its size the editor has a wish, the size that the user chose last:
// the host is always asked for that, and nothing else is stored. What a new size of the place means:
//
//  The place's size             | The editor                                        | Its wish
//  -----------------------------|---------------------------------------------------|---------
//  while an answer is due       | waits                                             | stays
//  for 2 s after a new scale    | waits                                             | stays
//  after that                   | takes its wish, or less where there is less room, | stays
//                               | but all of it where not even the smallest fits    |
//  hasn't changed in pixels     | stays                                             | stays
//  is the host's answer         | fills it                                          | stays
//  is too small for any editor  | is as small as it can be                          | stays
//  is any other                 | fills it                                          | is that
//
// The place is the host's window around the editor's own. Until that is found, and where the host has a bar
// in there, too, it is the editor's own window; beside a bar it is never larger than the host's.
//
// [the host's UI thread, but where marked]
class EditorPlace {
public:
    using Size = HostRecords::EditorSize;

    explicit EditorPlace(const LV2UI_Resize* hostResize) : resize(hostResize) {}

    // The core's editor has opened in a window of that size, and needs the room.
    void Open(CoreInstance& editorCore, ServerWindow& editorWindow, const Size& pixels);

    // Call it in each idle call of the host.
    void Follow();

    // [any thread]
    bool CanResize() const { return resize; }

    // Asks the host in the next idle call. False for a size that nobody should store: while the editor has to
    // keep its first one, and while it is given one that isn't its wish. [any thread]
    bool Request(const Size& wanted);

private:
    using Clock = std::chrono::steady_clock;

    // What is known of the place. A host that scales starts at Awaited, others at Guessed; Found and Shared
    // are final.
    enum class State {
        Awaited, // Some (Qtractor 0.9) take the first size from the window: it stays until there is a place
        Guessed, // Asked in the host's likely unit. Until the place is found, the editor's own window counts
        Found,   // It is the host's window: it has had the size that was asked for, or another that will do
        Shared   // The host has a bar there, too: only the editor's own window shows what that leaves
    };

    bool IsSought() const { return state == State::Awaited || state == State::Guessed; }

    void Enter(State newState);
    void TakeNews();
    void Find();
    bool HasBar() const;
    std::optional<Size> GetRoom() const; // in pixels
    void AskHost();
    void TellHost(const Size& points);
    bool IsAnswerDue();
    void FollowHost();
    void FollowToolkit();
    bool TakeScale(); // true while a new scale keeps the place's size from counting
    Size Choose(const Size& pixels, const Size& fitting, bool isTooSmall);
    Size ToPoints(const Size& pixels);
    Size ToPixels(const Size& points) const;
    Size ToHost(const Size& points) const;

    const LV2UI_Resize* const resize; // null when the host can't
    CoreInstance* core = nullptr;
    ServerWindow* window = nullptr;
    Size largest{};

    Platform::QuarterScale scale;
    std::optional<double> toolkitScale = GetToolkitScale();
    double hostScale = toolkitScale.value_or(1); // pixels per unit of the host

    Size asked{};              // of the host, in its own unit
    double askedPoint = 1;     // host units per point, at that time
    std::optional<Size> place; // the host's window, in pixels
    bool hasOpened = false;    // the host has had two seconds to make the place
    bool isChanged = false;    // whether the place may have changed
    Size lastPixels{}; // of the place if that is found, else of the window; none while an answer is due
    Clock::time_point answerDue{}, lastConfigured{};
    std::optional<Clock::time_point> lastScaled; // cleared once the place counts again
    std::optional<Clock::time_point> firstFollowed;
    Clock::time_point nextRound{};

    std::mutex mutex;             // never held while host or core are called
    State state = State::Awaited; // only the host's thread writes it
    Size size{}, wish{};          // in points, as all sizes of the core
    bool isRequestPending = false;
    bool isDragged = false;         // by the editor's corner, since the host was asked
    std::thread::id yieldingThread; // while it gives the core a size that isn't the wish
};
