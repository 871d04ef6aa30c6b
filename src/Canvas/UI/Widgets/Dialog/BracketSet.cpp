/*
 * Animates the two inner windows as a dialog closes, the caption by alpha alone and the brackets
 * by size too; either may be null.
 */
#include "Canvas/UI/Widgets/Dialog/BracketSet.h"

#include "Canvas/UI/Frame.h"

namespace UI {

void BracketSet::FadeOut(unsigned duration, const WindowAnimator::Options& options) {
    if (caption)
        GetFrame()->GetAnimator().AnimateAlpha(caption, duration, 255, 0, options);
}

void BracketSet::Collapse(unsigned duration, const WindowAnimator::Options& options) {
    const Rect whole = GetClientRect();
    // At a width of 200, both side edges end at 100 while the height stays.
    const int middle = GetWidth() / 2;
    if (brackets)
        GetFrame()->GetAnimator().AnimateRectAndAlpha(brackets, duration, 255, 0, whole,
                                                      {middle, middle, whole.top, whole.bottom}, options);
}

} // namespace UI
