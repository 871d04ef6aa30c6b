// Remembers a window that may be deleted while signals and hooks run.
#pragma once

#include <memory>
#include <vector>

namespace UI {

class Window;

class WindowReference {
public:
    WindowReference() = default;
    // Not explicit: lists of windows become lists of these.
    WindowReference(Window* referred);

    // Null once the window is gone.
    Window* Get() const { return token.expired() ? nullptr : window; }

private:
    Window* window = nullptr;
    std::weak_ptr<const void> token;
};

// For walks that call hooks, which may change the list.
inline std::vector<WindowReference> ReferToAll(const std::vector<Window*>& windows) {
    return {windows.begin(), windows.end()};
}

} // namespace UI
