// Moves the opacity, the rectangle or a value of windows from one state to another over time.
#pragma once

#include "Canvas/UI/Geometry.h"
#include "VyxBase/Util/Trackable.h"

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>

namespace UI {

class Window;

// One for each frame. Durations are in milliseconds; everything moves evenly. [main thread]
class WindowAnimator {
public:
    using Completion = std::function<void()>;

    // What all animations can be given.
    struct Options {
        std::optional<unsigned> tag;   // a group to remove them by
        std::optional<unsigned> after; // the animation to wait for, which mustn't have ended yet; 0 for none
        Completion completion;         // may start, stop or remove animations, or delete the frame
        bool force = false;            // even if animations are switched off
    };

    WindowAnimator();
    ~WindowAnimator();

    // The new animation's id; 0 when its end was applied at once. With alsoGroup, each tick fades the
    // children, too.
    unsigned AnimateAlpha(Window* window, unsigned duration, std::uint8_t from, std::uint8_t to,
                          const Options& options, bool alsoGroup = false);
    unsigned AnimateRect(Window* window, unsigned duration, const Rect& from, const Rect& to,
                         const Options& options);
    unsigned AnimateRectAndAlpha(Window* window, unsigned duration, std::uint8_t fromAlpha,
                                 std::uint8_t toAlpha, const Rect& fromRect, const Rect& toRect,
                                 const Options& options);
    // The window reads its animatedValue.
    unsigned AnimateValue(Window* window, unsigned duration, float from, float to, const Options& options);

    // Ends an animation where it stands and runs its completion. Those waiting for it start, or are removed.
    void Stop(unsigned id, bool cancelDependents = false);
    // These run no completions.
    void RemoveWindow(Window* window);
    void RemoveAnimationsWithTag(std::optional<unsigned> tag);

    void Tick();

    bool enabled = true;
    bool animatesFocusIndicator = true;

private:
    struct Animation;

    unsigned Start(Animation animation, const Options& options);
    void RemoveDependents(unsigned id);
    void ReleaseDependents(unsigned id);

    std::map<unsigned, std::shared_ptr<Animation>> animations;
    Tracker lifetime; // a completion may delete the animator
};

} // namespace UI
