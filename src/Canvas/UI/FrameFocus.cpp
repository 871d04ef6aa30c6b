// The frame's keyboard focus: who has it, how Tab moves it, and when it is shown.
#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/FocusIndicatorBase.h"
#include "Canvas/UI/FocusNavigation.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Native/AccessibilityServerRoot.h"
#include "Canvas/UI/Native/PlatformSupport.h"
#include "Canvas/UI/OverlayWindow.h"
#include "Canvas/UI/WindowReference.h"
#include "Fennick/CanFocus.h"
#include "Platform/Base/Clock.h"

#include <algorithm>
#include <limits>

namespace UI {

namespace {

// Moves the keyboard focus between the frame's windows and keeps the focus indicator in step with
// it. Tab picks a window, either from tabOrder or by focus navigation, and passes it to SetFocus,
// which tells the old and the new window and then updates the indicator. While the host window
// isn't key, the wanted window may wait in deferredFocusWindow until OnBecameKey. Handlers run in
// the middle of most steps, so the code checks its lifetime token and focusWindow again before it
// goes on.
bool CanTakeFocus(const Window* window) {
    return window && window->IsEffectivelyVisible() && window->IsEnabled() && window->AreAncestorsEnabled();
}

} // namespace

// Signals and hooks may move the focus, and whoever does so last wins; they may also delete the frame.
void Frame::SetFocus(Window* window) {
    if (Window* target = window ? window->GetFocusTarget() : nullptr)
        window = target;
    // Stands before the early return, because clearing the focus must also drop a waiting window
    // when nothing is focused now.
    if (!window)
        deferredFocusWindow = nullptr;
    if (window == focusWindow)
        return;
    const auto lifetime = GetToken();
    Window* const former = focusWindow;
    if (canvas && canvas->activateHostWindowOnFocus &&
        !Native::GetPlatformSupportFactory().IsKeyWindow(nativeView)) {
        // The focus has to wait until the native window is active.
        const WindowReference wanted(window);
        // focusWindow still names the former window during this call. If a handler moves the
        // focus, the comparison below notices it and leaves the newer choice alone.
        TakeFocusFrom(former);
        if (lifetime.expired() || focusWindow != former)
            return;
        deferredFocusWindow = wanted.Get();
        focusWindow = nullptr;
        if (focusIndicatorWindow)
            focusIndicatorWindow->Hide();
        return;
    }
    deferredFocusWindow = nullptr;
    // Set before any handler runs, so that handlers see the new state and isStillWanted can tell
    // whether one of them changed it.
    focusWindow = window;
    if (window && accessibilityRoot)
        accessibilityRoot->OnFocusChanged(window);
    // The former window must lose its flags before the new one gets them: both may share
    // ancestors, whose containsFocus would otherwise end up false.
    TakeFocusFrom(former);
    const auto isStillWanted = [&] { return !lifetime.expired() && focusWindow == window; };
    if (!isStillWanted())
        return;
    // The flag is already set if a handler moved the focus away and back again; the window isn't
    // told a second time then.
    if (window && !window->hasFocus) {
        SetFocusFlags(*window, true);
        window->focusSignal.Emit(true);
        if (isStillWanted())
            window->OnSetFocus();
        if (!isStillWanted())
            return;
        window->Invalidate();
    }
    UpdateFocusIndicator();
    if (isStillWanted())
        focusChangedSignal.Emit(window);
}

void Frame::TakeFocusFrom(Window* window) {
    if (!window || !window->hasFocus)
        return;
    const WindowReference former(window);
    SetFocusFlags(*window, false);
    window->focusSignal.Emit(false);
    // The signal's receivers may delete the window, so the reference is asked before each further
    // use.
    if (former.Get())
        window->OnKillFocus();
    if (former.Get())
        window->Invalidate();
}

void Frame::SetFocusFlags(Window& window, bool focused) {
    window.hasFocus = focused;
    for (Window* ancestor = window.parent; ancestor; ancestor = ancestor->parent)
        ancestor->containsFocus = focused;
}

// Drops the focus without signals or OnKillFocus if it is on the window or inside it. The parent
// links must still stand, since the flags are cleared along them.
void Frame::ForgetFocus(Window* window) {
    if (!focusWindow || (focusWindow != window && !focusWindow->IsDescendantOf(window)))
        return;
    SetFocusFlags(*focusWindow, false);
    focusWindow = nullptr;
}

// The window may have been hidden or disabled while it waited.
void Frame::OnBecameKey() { SetFocus(CanTakeFocus(deferredFocusWindow) ? deferredFocusWindow : nullptr); }

void Frame::OnResignedKey() {
    if (!focusWindow)
        return;
    const auto lifetime = GetToken();
    const WindowReference former(focusWindow);
    // This also clears deferredFocusWindow, so the window to return to can be stored only
    // afterwards.
    SetFocus(nullptr);
    if (lifetime.expired())
        return;
    // A window that took the focus meanwhile gets it back instead.
    if (focusWindow)
        deferredFocusWindow = std::exchange(focusWindow, nullptr);
    else
        deferredFocusWindow = former.Get() && former.Get()->frame == this ? former.Get() : nullptr;
}

void Frame::ShowFocusRing() {
    const auto lifetime = GetToken();
    const bool wasShown = focusRingSince.has_value();
    // Each call restarts the time, but the window hears of the ring only when it turns on.
    focusRingSince = Platform::Clock::GetMilliseconds();
    usedByKeys = true;
    if (!wasShown && focusWindow)
        focusWindow->OnFocusRingChanged();
    if (!lifetime.expired())
        UpdateFocusIndicator();
}

void Frame::SetFocusRingHidden(bool hidden) {
    // Calls are counted: after two that hide the ring, it takes two that show it before it can
    // appear again.
    focusRingBlockCount += hidden ? 1 : -1;
    UpdateFocusIndicator();
}

void Frame::HideFocusRingWhenDue() {
    if (!focusWindow && focusIndicatorWindow)
        focusIndicatorWindow->Hide(); // what it was around has gone, and wasn't made anew
    // Without a timeout the ring stays. With one of 3000, a ring shown at 10000 is kept at 12999
    // and goes at 13000.
    if (!focusRingSince || !focusRingTimeout ||
        Platform::Clock::GetMilliseconds() < *focusRingSince + *focusRingTimeout)
        return;
    const auto lifetime = GetToken();
    focusRingSince.reset();
    if (focusWindow)
        focusWindow->OnFocusRingChanged();
    if (!lifetime.expired())
        UpdateFocusIndicator();
}

void Frame::UpdateFocusIndicator(bool immediate) {
    if (!focusIndicator)
        return;
    if (auto* overlay = dynamic_cast<OverlayWindow*>(focusIndicatorWindow))
        overlay->SetLayerValue(std::numeric_limits<float>::max());
    // Stays empty unless the ring is on, a window has the focus and nothing blocks the ring; an
    // empty rectangle hides the indicator below.
    Rect rect;
    if (focusRingSince && focusWindow && focusRingBlockCount == 0) {
        rect = focusWindow->GetFocusRect();
        if (const Window* parent = focusWindow->GetParent()) // the rest may be scrolled away
            rect = rect.Intersected(parent->GetClippedFrameRect());
        focusIndicator->AdjustFocusRect(rect);
    }
    if (rect.IsEmpty()) { // as for windows that only take the keys
        focusIndicatorWindow->Hide();
        return;
    }
    const unsigned style = focusWindow->GetFocusIndicatorStyle();
    if (focusIndicatorWindow->IsVisible())
        focusIndicator->SetFocusRect(rect, style, immediate);
    else
        focusIndicator->ShowAt(rect, style);
}

void Frame::HandleTab(bool backward) {
    const auto lifetime = GetToken();
    tabSignal.Emit(backward);
    if (lifetime.expired())
        return;
    if (classicTabOrder) {
        MoveFocusInTabOrder(!backward);
        return;
    }
    // With nothing focused the search starts at the root window. If that can navigate itself, it
    // is entered directly instead of being asked for a neighbour.
    Window* start = focusWindow ? focusWindow : rootWindow;
    auto* item = dynamic_cast<Fennick::CanFocus*>(start);
    if (!item)
        item = FindNextFocusWindow(backward ? FocusDirection::Previous : FocusDirection::Next, start);
    else if (focusWindow)
        item = backward ? item->GetPreviousFocus() : item->GetNextFocus();
    FocusByNavigation(backward, item);
}

void Frame::FocusByNavigation(bool backward, Fennick::CanFocus* item) {
    if (!item) {
        SetFocus(nullptr);
        return;
    }
    const auto lifetime = GetToken();
    // An item may name another one inside it as the entry for this direction; without one it takes
    // the focus itself.
    auto* entry = item->GetFocusEntry(backward ? FocusDirection::Previous : FocusDirection::Next);
    // Set only while SetFocus runs, so handlers called from there can tell a move by Tab from
    // others.
    tabMoves = true;
    SetFocus(dynamic_cast<Window*>(entry ? entry : item));
    if (lifetime.expired())
        return;
    tabMoves = false;
    ShowFocusRing();
}

void Frame::MoveFocusInTabOrder(bool forward) {
    const std::size_t count = tabOrder.size();
    if (count == 0)
        return;
    // The first Tab only shows where the focus is.
    if (!focusRingSince && focusWindow) {
        ShowFocusRing();
        return;
    }
    // A focused window outside the list counts as standing just before the first step: with four
    // entries, forward starts at 3 and reaches 0, backward starts at 0 and reaches 3.
    const auto current = std::ranges::find(tabOrder, focusWindow);
    const std::size_t start = current != tabOrder.end() ? current - tabOrder.begin()
                              : forward                 ? count - 1
                                                        : 0;
    // Going back adds count - 1 instead of subtracting 1, which keeps the unsigned index from
    // wrapping below zero. Windows that can't take the focus are skipped, and the loop ends after
    // one full round at the latest.
    std::size_t next = start;
    do
        next = (next + (forward ? 1 : count - 1)) % count;
    while (next != start && tabOrder[next] && !CanTakeFocus(tabOrder[next]));
    const auto lifetime = GetToken();
    if (CanTakeFocus(tabOrder[next]))
        SetFocus(tabOrder[next]);
    if (!lifetime.expired())
        ShowFocusRing();
}

} // namespace UI
