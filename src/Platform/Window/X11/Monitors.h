// The monitors that make up the X server's one screen.
#pragma once

#include "Platform/Window/Desktop.h"
#include "Platform/Window/X11/Connection.h"

#include <optional>
#include <vector>

namespace Platform::X11 {

// In pixels.
class Monitors {
public:
    explicit Monitors(const Connection& itsConnection);

    // Never empty, the main one first; while all are off, those from before. The usable parts are asked for
    // each time.
    std::vector<Monitor> Get();
    std::optional<float> GetRefreshRate(Point at);

    // True for an event that reported a change.
    bool HandleEvent(const Event& event);

private:
    struct Output {
        Rect rect;
        float rate = 0;
    };

    std::vector<Rect> FindBounds() const;
    void LoadOutputs();

    const Connection& connection;
    bool isSupported = false; // by a server with RandR 1.5
    std::uint8_t firstEvent = 0;
    std::vector<Rect> lastBounds; // of each monitor
    std::optional<std::vector<Output>> outputs;
};

} // namespace Platform::X11
