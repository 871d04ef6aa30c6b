/*
 * Moves the indicator window either at once or by an animation of the frame's animator. Each new
 * placement first stops the animation that is still running, so that two never compete for the
 * rectangle. The id of the running one is kept in a shared optional, which the completion callback
 * empties.
 */
#include "Canvas/UI/FocusIndicatorBase.h"

#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Window.h"
#include "Canvas/UI/WindowAnimator.h"

namespace UI {

void FocusIndicatorBase::SetFocusRect(const Rect& rect, unsigned group, bool immediate) {
    constexpr unsigned GlideTime = 125;
    StopAnimation();
    Window& indicator = GetWindow();
    WindowAnimator& animator = indicator.GetFrame()->GetAnimator();
    // Between groups the indicator jumps. Only this branch has to store the group, since a glide
    // happens only within the same one.
    if (group != focusGroup || immediate || !animator.enabled || !animator.animatesFocusIndicator) {
        focusGroup = group;
        Place(rect);
        return;
    }
    // A weak pointer, so that the callback neither keeps the state alive nor touches it once the
    // indicator is gone.
    const std::weak_ptr<std::optional<unsigned>> running = runningAnimation;
    const auto id = animator.AnimateRect(&indicator, GlideTime, indicator.GetRect(), rect,
                                         {.tag{},
                                          .after{},
                                          .completion =
                                              [running] {
                                                  if (const auto animation = running.lock())
                                                      animation->reset();
                                              },
                                          .force = true});
    // An id of 0 isn't recorded, so StopAnimation has nothing to stop.
    if (const auto animation = running.lock(); animation && id != 0)
        *animation = id;
}

void FocusIndicatorBase::ShowAt(const Rect& rect, unsigned group) {
    focusGroup = group;
    StopAnimation();
    Place(rect);
    GetWindow().Show();
}

void FocusIndicatorBase::StopAnimation() {
    // The id is cleared before Stop is called, so a completion that runs during the call finds it
    // already empty.
    if (const auto id = std::exchange(*runningAnimation, std::nullopt))
        GetWindow().GetFrame()->GetAnimator().Stop(*id);
}

void FocusIndicatorBase::Place(const Rect& rect) {
    GetWindow().SetWindowRect(rect.left, rect.top, rect.GetWidth(), rect.GetHeight());
}

} // namespace UI
