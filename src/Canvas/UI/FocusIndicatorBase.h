// Places the window that lies over the focus window while the keyboard is used.
#pragma once

#include "Canvas/UI/Geometry.h"

#include <memory>
#include <optional>

namespace UI {

class Window;

// The second base of such a window, which the frame owns. Rectangles are in frame coordinates.
class FocusIndicatorBase {
public:
    // This object as the window that it is.
    virtual Window& GetWindow() = 0;

    virtual void AdjustFocusRect(Rect&) {}

    // Glides to the rectangle, unless the group has changed.
    void SetFocusRect(const Rect& rect, unsigned group, bool immediate);
    // For a hidden indicator: it never glides in from an old place.
    void ShowAt(const Rect& rect, unsigned group);

protected:
    ~FocusIndicatorBase() = default;

private:
    void StopAnimation();
    void Place(const Rect& rect);

    unsigned focusGroup = 0;
    // Shared with the animation's end, which may come after this object's.
    const std::shared_ptr<std::optional<unsigned>> runningAnimation =
        std::make_shared<std::optional<unsigned>>();
};

} // namespace UI
