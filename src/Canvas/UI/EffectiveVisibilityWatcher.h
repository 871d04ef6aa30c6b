// Reports whether a window is shown together with all its ancestors.
#pragma once

#include "Controller/ValueReporter.h"

#include <vector>

namespace UI {

class Window;

// The window may be null, and then counts as visible. It outlives its watcher. [main thread]
class EffectiveVisibilityWatcher final : public Controller::ValueReporter<bool> {
public:
    explicit EffectiveVisibilityWatcher(Window* watchedWindow);
    ~EffectiveVisibilityWatcher() override;

    Connectable<const bool&>& GetValueSignal() override { return valueSignal; }

    // Asks the windows themselves.
    bool GetValue() const override;

    Signal<bool>& GetChangeSignal() { return changeSignal; }

private:
    struct Link {
        Window* window;
        Connection visibility, parentChanged;
    };

    void hookUpVisibilityConnections(Window* first);
    void hookUpVisibilityConnectionsForReparent(Window* moved);
    void Recompute();

    Signal<bool> changeSignal;
    Signal<const bool&> valueSignal;
    Window* const window;
    std::vector<Link> chain; // from the window to the top
    bool cachedValue = true;
};

} // namespace UI
