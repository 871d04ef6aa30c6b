/*
 * Takes a dialog off the screen, either at once or through a chain of animations that ends in the
 * same Finish. Dismiss fades the controls, queues the backdrop, strip and brackets behind those
 * fades, and leaves the panels to RemovePanels. The steps are linked by animation numbers, with 0
 * standing for no fade. The state keeps a second Dismiss from starting over, and tokens tell
 * whether a hook or slot has deleted the dialog.
 */
#include "Canvas/UI/Widgets/Dialog/Dialog.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Widgets/Buttons/CheckBox.h"
#include "Canvas/UI/Widgets/Buttons/PixmapButton.h"
#include "Canvas/UI/Widgets/Buttons/PushButton.h"
#include "Canvas/UI/Widgets/Buttons/RadioButton.h"
#include "Canvas/UI/Widgets/ComboBox/ComboBox.h"
#include "Canvas/UI/Widgets/Dialog/BracketSet.h"
#include "Canvas/UI/Widgets/Entry/Edit.h"
#include "Canvas/UI/Widgets/Lists/ListBox.h"
#include "Canvas/UI/Widgets/Sliders/SliderGroupBase.h"
#include "Canvas/UI/Widgets/Texts/MultiText.h"
#include "Canvas/UI/Widgets/Texts/Text.h"

#include <algorithm>

namespace UI::Dialog {

namespace {

template <typename... Classes>
bool IsOneOf(const Window& window) {
    // A dynamic_cast also accepts derived classes, so a SimpleComboBox counts as a ComboBox.
    return (dynamic_cast<const Classes*>(&window) || ...);
}

} // namespace

void Base::Dismiss(bool animated) {
    if (state == State::Closed || state == State::Closing)
        return;
    WindowAnimator& animator = GetFrame()->GetAnimator();
    // What is left of the opening would otherwise go on moving windows of a closed dialog. Such a
    // dialog then closes without animation.
    if (state == State::Opening)
        animator.RemoveAnimationsWithTag(animationTag);
    if (!animated || state == State::Opening || transition == Transition::None)
        return Finish();
    // Set before the focus changes and the hook runs, so that a Dismiss called from there returns
    // at once.
    state = State::Closing;
    GetFrame()->SetFocus(nullptr);
    OnCloseStarted();

    unsigned firstFade = 0;
    for (Window* content : contents)
        FadeOutControls(*content, firstFade);
    const unsigned duration = transition == Transition::SlideUp ? 0 : secondDuration;
    const WindowAnimator::Options afterFades{.tag = animationTag, .after = firstFade, .completion{}};
    const unsigned backdropFade =
        backdrop ? animator.AnimateAlpha(backdrop, duration, 255, 0, afterFades) : 0;
    const Rect whole = strip->GetRect();
    animator.AnimateRect(strip, duration, whole, {whole.left, whole.left - 1, whole.top, whole.bottom},
                         afterFades);
    for (const Window* content : contents)
        for (Window* child : content->GetChildren())
            if (auto* brackets = dynamic_cast<BracketSet*>(child))
                brackets->Collapse(duration, afterFades);
    // Without a backdrop there is no second fade to wait for, so the panels start after the
    // controls, together with the strip.
    RemovePanels(backdropFade ? backdropFade : firstFade);
}

// Visits children before their parent, at any depth. firstFade is shared by the whole walk and
// keeps the number of the first fade started.
void Base::FadeOutControls(Window& window, unsigned& firstFade) {
    for (Window* child : window.GetChildren())
        FadeOutControls(*child, firstFade);
    const WindowAnimator::Options options{.tag = animationTag, .after{}, .completion{}};
    // Dismiss fades the backdrop itself in the next step; its children have already been handled
    // above.
    if (&window == backdrop)
        return;
    if (IsOneOf<SliderGroupBase, PushButton, CheckBox, Text, ComboBox, ListBox, RadioButton, MultiText, Edit,
                PixmapButton>(window) ||
        std::ranges::count(otherFadeOuts, &window)) {
        const unsigned fade = GetFrame()->GetAnimator().AnimateAlpha(&window, fadeDuration, 255, 0, options);
        // These fades share one start and one duration, so waiting for the first is as good as
        // waiting for all.
        firstFade = firstFade ? firstFade : fade;
    } else if (auto* brackets = dynamic_cast<BracketSet*>(&window)) {
        brackets->FadeOut(secondDuration, options);
    }
}

void Base::RemovePanels(unsigned after) {
    const auto getEnd = [&](const Rect& from) {
        switch (transition) {
        case Transition::SlideDown: return from.Moved({0, GetHeight()});
        case Transition::SlideUp: return from.Moved({0, -GetHeight()});
        case Transition::CollapseToTop: return Rect{from.left, from.right, from.top, from.top};
        default: return Rect::At(shrinkPoint.value_or(Point()), {0, 0});
        }
    };
    std::vector<Window*> moved(panels.begin(), panels.end());
    // Drops the middle one of the three panels, which stays where it is while the outer two
    // collapse.
    if (transition == Transition::CollapseToTop)
        moved.erase(moved.begin() + 1);
    const auto life = GetToken();
    for (Window* panel : moved) {
        WindowAnimator::Options options{.tag = animationTag, .after = after, .completion{}};
        // Only the last panel carries the completion, so Finish runs once. The token is captured
        // because the dialog may be deleted before the animation ends.
        if (panel == moved.back())
            options.completion = [this, life] {
                if (!life.expired())
                    Finish();
            };
        GetFrame()->GetAnimator().AnimateRect(panel, panelDuration, panel->GetRect(),
                                              getEnd(panel->GetRect()), options);
    }
    // The point serves one closing only; the next one needs a new point or shrinks to the origin.
    if (!life.expired())
        shrinkPoint.reset();
}

// Closed is set before any hook or slot runs, so a Dismiss from one of them does nothing. Each of
// these calls may delete the dialog, hence the repeated checks of the token before members are
// used again.
void Base::Finish() {
    const auto life = GetToken();
    state = State::Closed;
    Hide();
    OnClosed();
    if (!life.expired())
        closed.Emit();
    if (life.expired())
        return;
    if (modal)
        std::erase(GetFrame()->GetCanvas()->GetModalDialogs(), this);
    if (GetFrame()->GetActiveDialog() == this)
        GetFrame()->SetActiveDialog(nullptr);
    if (life.expired())
        return;
    OnRectChanged();
    OnCloseFinished();
}

} // namespace UI::Dialog
