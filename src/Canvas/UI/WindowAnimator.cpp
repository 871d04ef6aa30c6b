/*
 * Keeps a map of animations that Tick advances by the clock until their time is up. The Animate
 * methods go through Start, which applies the first state and adds the animation under a free id,
 * or applies the end at once. Tick shows the steps, then hands finished animations to Stop, which
 * frees those waiting and runs the completion. Windows and completions can change the map or
 * delete the animator, so the code holds shared pointers and asks a lifetime token before touching
 * members again.
 */
#include "Canvas/UI/WindowAnimator.h"

#include "Canvas/UI/Window.h"
#include "Platform/Base/Clock.h"
#include "VyxBase/Util/Types.h"

#include <algorithm>

namespace UI {

struct WindowAnimator::Animation {
    template <typename T>
    struct Channel {
        T from, to;
    };

    // At fraction 1 everything is exactly where it was to go. isWanted is false once the window or the
    // animation is gone.
    template <typename IsWanted>
    void Show(float fraction, bool withGroupAlpha, IsWanted isWanted) const {
        // Converts to float before subtracting, so that ints far apart can't overflow. Going from
        // 200 to 100 at fraction 0.25 gives 200 - 100 * 0.25 = 175. The end is returned as it is,
        // since a float can't hold every large int exactly.
        const auto between = [fraction](int from, int to) {
            const auto distance = static_cast<float>(to) - static_cast<float>(from);
            return from == to || fraction >= 1 ? to
                                               : RoundToInt(static_cast<float>(from) + distance * fraction);
        };
        if (alpha && isWanted()) {
            const auto shown = static_cast<std::uint8_t>(between(alpha->from, alpha->to));
            window.Get()->SetAlpha(shown);
            // Asked again before each call into the window, as the call before may have deleted it
            // or removed the animation.
            if (withGroupAlpha && isWanted())
                window.Get()->SetGroupAlpha(shown);
        }
        if (rect && isWanted()) {
            const auto& [from, to] = *rect;
            const Rect shown{between(from.left, to.left), between(from.right, to.right),
                             between(from.top, to.top), between(from.bottom, to.bottom)};
            window.Get()->SetWindowRect(shown.left, shown.top, shown.GetWidth(), shown.GetHeight());
        }
        if (value && isWanted()) {
            window.Get()->animatedValue =
                fraction >= 1 ? value->to : value->from + (value->to - value->from) * fraction;
            window.Get()->OnAnimatedValueChanged();
        }
    }

    WindowReference window;
    std::int64_t duration; // milliseconds, as all times
    std::optional<Channel<std::uint8_t>> alpha{};
    std::optional<Channel<Rect>> rect{};
    std::optional<Channel<float>> value{};
    bool alsoGroup = false;

    std::int64_t start = 0;
    std::optional<unsigned> tag{}, after{};
    Completion completion{};
};

WindowAnimator::WindowAnimator() = default;
WindowAnimator::~WindowAnimator() = default;

unsigned WindowAnimator::AnimateAlpha(Window* window, unsigned duration, std::uint8_t from, std::uint8_t to,
                                      const Options& options, bool alsoGroup) {
    return Start({.window = window, .duration = duration, .alpha{{from, to}}, .alsoGroup = alsoGroup},
                 options);
}

unsigned WindowAnimator::AnimateRect(Window* window, unsigned duration, const Rect& from, const Rect& to,
                                     const Options& options) {
    return Start({.window = window, .duration = duration, .rect{{from, to}}}, options);
}

unsigned WindowAnimator::AnimateRectAndAlpha(Window* window, unsigned duration, std::uint8_t fromAlpha,
                                             std::uint8_t toAlpha, const Rect& fromRect, const Rect& toRect,
                                             const Options& options) {
    return Start(
        {.window = window, .duration = duration, .alpha{{fromAlpha, toAlpha}}, .rect{{fromRect, toRect}}},
        options);
}

unsigned WindowAnimator::AnimateValue(Window* window, unsigned duration, float from, float to,
                                      const Options& options) {
    return Start({.window = window, .duration = duration, .value{{from, to}}}, options);
}

unsigned WindowAnimator::Start(Animation animation, const Options& options) {
    const auto token = lifetime.GetToken();
    const Completion completion = options.completion;
    const auto hasWindow = [&animation] { return animation.window.Get() != nullptr; };
    // Nothing is added here, and tag and after play no part. No member is read past this point, so
    // Show or the completion may delete the animator.
    if (animation.duration == 0 || (!enabled && !options.force)) {
        animation.Show(1, false, hasWindow);
        if (completion)
            completion();
        return 0;
    }
    animation.tag = options.tag;
    if (options.after != 0u)
        animation.after = options.after;
    animation.completion = completion;
    animation.Show(0, false, hasWindow);
    // If the window or the animator went away during Show, nothing is added and the completion
    // doesn't run.
    if (token.expired() || !hasWindow())
        return 0;

    animation.start = Platform::Clock::GetMilliseconds();
    // Finds the lowest free id, as the map is sorted: with 1, 2 and 4 taken, the loop stops at 4
    // with id 3.
    unsigned id = 1;
    for (auto used = animations.begin(); used != animations.end() && used->first == id; ++used)
        ++id;
    animations.emplace(id, std::make_shared<Animation>(std::move(animation)));
    return id;
}

void WindowAnimator::Tick() {
    if (animations.empty())
        return;
    const auto token = lifetime.GetToken();
    const auto now = Platform::Clock::GetMilliseconds();
    // Whatever a window does when it moves may change the list.
    const std::vector<std::pair<unsigned, std::shared_ptr<Animation>>> current(animations.begin(),
                                                                               animations.end());
    // The token comes first because the map goes with the animator. Comparing pointers tells an
    // animation from a later one that was given the same id.
    const auto isCurrent = [&](const auto& entry) {
        const auto found = token.expired() ? decltype(animations.end())() : animations.find(entry.first);
        return !token.expired() && found != animations.end() && found->second == entry.second;
    };
    std::vector<std::pair<unsigned, std::shared_ptr<Animation>>> finished;
    for (const auto& entry : current) {
        const Animation& animation = *entry.second;
        // A start later than now occurs when a step earlier in this loop released the animation
        // after the clock was read.
        if (!isCurrent(entry) || animation.after || animation.start > now)
            continue;
        const auto elapsed = now - animation.start;
        // Keeps the fraction from passing 1: 50 ms of 200 gives 0.25, while 250 ms of 200 gives
        // 250 / 250 = 1, the exact end.
        const auto span = std::max(animation.duration, elapsed);
        animation.Show(static_cast<float>(elapsed) / static_cast<float>(span), animation.alsoGroup,
                       [&] { return isCurrent(entry) && animation.window.Get(); });
        if (elapsed >= animation.duration)
            finished.push_back(entry);
    }
    for (const auto& entry : finished)
        if (isCurrent(entry))
            Stop(entry.first);
}

void WindowAnimator::Stop(unsigned id, bool cancelDependents) {
    if (id == 0)
        return;
    // Comes before the lookup, so it works even for an id no longer in the map, and the completion
    // finds the dependents already dealt with.
    if (cancelDependents)
        RemoveDependents(id);
    else
        ReleaseDependents(id);
    const auto found = animations.find(id);
    if (found == animations.end())
        return;
    // The id stays taken until the completion has run, and it runs once, even when it throws.
    const auto animation = found->second;
    const auto completion = std::exchange(animation->completion, nullptr);
    const Util::ScopeGuard remove([&, token = lifetime.GetToken()] {
        if (token.expired())
            return;
        const auto stopped = animations.find(id);
        // The completion may have stopped this id itself and started another animation under it,
        // which must stay.
        if (stopped != animations.end() && stopped->second == animation)
            animations.erase(stopped);
    });
    if (completion)
        completion();
}

// Follows the whole chain: if 2 waits for 1 and 3 for 2, both go with 1. No completions run.
void WindowAnimator::RemoveDependents(unsigned id) {
    for (auto next = animations.begin(); next != animations.end();) {
        if (next->second->after != id) {
            ++next;
            continue;
        }
        const unsigned dependent = next->first;
        animations.erase(next);
        RemoveDependents(dependent);
        // The recursive call may have erased the following entry too, so the search starts over.
        next = animations.begin();
    }
}

// Frees direct dependents only; those waiting for them go on waiting. Time counts from here: one
// of 100 ms released at 1200 ends at 1300, whenever it was added.
void WindowAnimator::ReleaseDependents(unsigned id) {
    for (const auto& [other, animation] : animations)
        if (animation->after == id) {
            animation->after.reset();
            animation->start = Platform::Clock::GetMilliseconds();
        }
}

void WindowAnimator::RemoveWindow(Window* window) {
    std::vector<unsigned> removed;
    std::erase_if(animations, [&](const auto& entry) {
        const bool isOfWindow = entry.second->window.Get() == window;
        if (isOfWindow)
            removed.push_back(entry.first);
        return isOfWindow;
    });
    // Done after the erasure, so that only animations of other windows are left to release.
    for (const unsigned id : removed)
        ReleaseDependents(id);
}

void WindowAnimator::RemoveAnimationsWithTag(std::optional<unsigned> tag) {
    // Two empty optionals are equal, so passing no tag removes the animations that have none.
    std::erase_if(animations, [tag](const auto& entry) { return entry.second->tag == tag; });
}

} // namespace UI
