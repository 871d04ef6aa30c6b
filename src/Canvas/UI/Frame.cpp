/*
 * This part of the frame handles its lifetime, its binding to a host window, its size and its list
 * of top-level windows. Binding and resizing mark the whole area invalid, and painting happens
 * later. When a window leaves, UnregisterWindow clears what the frame still holds of it, so that
 * no stale pointer remains. Calls that may delete the frame are followed by a check of a lifetime
 * token before members are used again.
 */
#include "Canvas/UI/Frame.h"

#include "Canvas/UI/ActiveDialog.h"
#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/CanvasLayout.h"
#include "Canvas/UI/Command/CommandManager.h"
#include "Canvas/UI/CustomOpenGLWindowBase.h"
#include "Canvas/UI/DesignTools.h"
#include "Canvas/UI/FocusIndicatorBase.h"
#include "Canvas/UI/Graphics/DrawContext.h"
#include "Canvas/UI/Native/AccessibilityServerRoot.h"
#include "Canvas/UI/Native/HostWindow.h"
#include "Canvas/UI/OverlayWindow.h"
#include "Canvas/UI/OverlayWindowData.h"
#include "Canvas/UI/SmoothAnimationRenderer.h"
#include "Canvas/UI/Text/Font.h"
#include "Canvas/UI/WidgetFactory.h"
#include "Canvas/UI/WindowAnimator.h"
#include "Canvas/UI/WindowReference.h"

#include <algorithm>

namespace UI {

Frame::Frame(Canvas* frameCanvas, Point frameContentOffset, const Rect& frameRectangle)
    : Object("Frame"),
      canvas(frameCanvas),
      size(frameRectangle.GetSize()),
      contentOffset(frameContentOffset),
      frameRect(frameRectangle),
      animator(std::make_unique<WindowAnimator>()),
      invalidRegion{frameRectangle},
      animationRenderer(std::make_unique<SmoothAnimationRenderer>(*this)) {
    if (canvas) {
        canvas->AddFrame(this);
        // Only a canvas without any fonts gets the default, one font shared by the ids 0, 1 and 2.
        if (!canvas->HasFonts()) {
            const auto font = std::make_shared<Font>(canvas, FontDescription("Arial", 11));
            for (const unsigned id : {0, 1, 2})
                canvas->SetFont(id, font);
        }
    }
    if (auto* tools = DesignTools::Get())
        design = tools->CreateFrameDesign(*this);
}

Frame::~Frame() {
    // From here on AddTopLevelWindow ignores new windows, and ForgetTopLevelWindow writes null
    // instead of erasing, which keeps the indices of both loops valid.
    destroying = true;
    if (accessibilityRoot)
        accessibilityRoot->OnFrameDestroyed();
    captureWindow = nullptr;
    // The list keeps its length meanwhile. Windows that live on, or whose destruction led to this one, leave
    // first.
    for (std::size_t i = 0; i < topLevelWindows.size(); ++i)
        if (Window* window = topLevelWindows[i]; window && (!window->ownedByParent || window->destroying))
            window->SetFrame(nullptr);
    for (std::size_t i = 0; i < topLevelWindows.size(); ++i)
        delete topLevelWindows[i];
    if (canvas)
        canvas->RemoveFrame(this);
    if (design)
        design->OnFrameGone();
}

void Frame::SetHostWindow(void* view, DrawContext* context) {
    // hostWindow has to be set before this call. Without it the engine stays null, the mouse
    // counts as outside and no redraw is requested, and a repeated call with the same arguments
    // returns here.
    if (view == nativeView && context == drawContext)
        return;
    nativeView = view;
    drawContext = context;

    auto* engine = nativeView && hostWindow ? hostWindow->GetSwirlentInterface() : nullptr;
    if (engine != swirlent)
        SetSwirlent(engine);
    // Created at the first binding and kept for later ones; once UnregisterWindow has cleared it,
    // the next binding makes another.
    if (!focusIndicator && canvas && canvas->GetWidgetFactory().createFocusIndicator) {
        focusIndicator = canvas->GetWidgetFactory().createFocusIndicator(this, nullptr);
        focusIndicatorWindow = focusIndicator ? &focusIndicator->GetWindow() : nullptr;
    }
    if (focusIndicatorWindow)
        focusIndicatorWindow->Hide();
    if (drawContext)
        drawContext->SetTargetOffset(contentOffset);

    // What was painted before doesn't count for the new context. Overlays carry a dirty flag of
    // their own, which the region doesn't set, so each is marked as well.
    invalidRegion = {Rect::At({}, size)};
    needsDraw = true;
    for (const auto& [window, data] : overlayWindows)
        data->dirty = true;
    mouseInside = nativeView && hostWindow && hostWindow->IsMouseInside();
    if (nativeView && hostWindow)
        hostWindow->RequestRedraw();
}

void Frame::SetContentOffset(Point offset) {
    contentOffset = offset;
    if (drawContext)
        drawContext->SetTargetOffset(contentOffset);
}

void Frame::SetFrameRectFromHost(const Rect& newRect) {
    // Every empty rectangle becomes the same zero one, so a change from one empty rectangle to
    // another isn't reported.
    const Rect valid = newRect.IsEmpty() ? Rect{0, 0, 0, 0} : newRect;
    if (valid == frameRect)
        return;
    // Resizing the root window may run code that deletes the frame, hence the token taken
    // beforehand.
    const auto lifetime = GetToken();
    frameRect = valid;
    size = frameRect.GetSize();
    // Passing the present root changes no pointer; it only gives the window the new size.
    if (rootWindow)
        SetRootWindow(rootWindow);
    if (lifetime.expired())
        return;
    InvalidateRect(nullptr, Rect::At({}, size), true);
    geometryChanged = true;
    rectChangedSignal.Emit();
}

float Frame::GetScaleFactor() const { return hostWindow ? hostWindow->GetScaleFactor() : 1; }

bool Frame::ExecuteCommand(const Command::CommandInvocation& invocation) {
    return canvas && canvas->GetCommandManager().Invoke(invocation);
}

bool Frame::ExecuteCommand(const String& command, Window* subject) {
    return ExecuteCommand(Command::CommandInvocation(command, subject));
}

Controller::KVCAny Frame::ValueForKey(std::string_view key) {
    return canvas ? canvas->ValueForKey(key) : Controller::KVCAny();
}

std::set<String> Frame::GetKeys() const { return canvas ? canvas->GetKeys() : std::set<String>(); }

Window* Frame::FindTopLevelWindowByName(const String& wanted) const {
    const auto found = std::ranges::find_if(
        topLevelWindows, [&](const Window* window) { return window && window->GetName() == wanted; });
    return found == topLevelWindows.end() ? nullptr : *found;
}

void Frame::SetRootWindow(Window* window) {
    // With A as the root, a call with B leaves A in place and merely resizes it. To replace A,
    // pass null first and then B.
    if (!rootWindow || !window)
        rootWindow = window;
    if (rootWindow)
        rootWindow->SetWindowRect(0, 0, size.m_xWidth, size.m_yHeight);
}

void Frame::AddTopLevelWindow(Window* window) {
    if (destroying)
        return;
    // The window goes to the back of the vector, which is the front on screen, and the indicator
    // is then moved past it.
    UpdateWindowDragTypes(window);
    topLevelWindows.push_back(window);
    KeepFocusIndicatorInFront();
}

void Frame::KeepFocusIndicatorInFront() {
    const auto place = std::ranges::find(topLevelWindows, focusIndicatorWindow);
    // Rotating by one moves only the indicator and keeps the order of the others: A, I, B, C
    // becomes A, B, C, I. Without an indicator in the list nothing happens.
    if (place != topLevelWindows.end())
        std::rotate(place, place + 1, topLevelWindows.end());
}

// May run while the window is being destroyed, so the window is mostly used as an address to
// compare. A new member that refers to windows must be cleared here too.
void Frame::UnregisterWindow(Window* window) {
    if (accessibilityRoot)
        accessibilityRoot->OnWindowRemoved(window);
    if (canvas) {
        canvas->ToolTipWindowRemoved(window);
        std::erase(canvas->GetDrawingStack(), window);
    }
    animator->RemoveWindow(window);
    std::erase(tabOrder, window);
    std::erase(hoveredWindows, window);
    // Compared as windows, since the rest of the object may be gone already.
    std::erase_if(overlayWindows, [window](const auto& entry) { return entry.first == window; });
    std::erase_if(openGLWindows, [window](const auto& entry) { return entry.first == window; });

    ForgetFocus(window);
    // These references are also dropped when they point to a descendant, because the whole subtree
    // leaves along with the window.
    const auto forget = [window](Window*& reference) {
        if (reference && (reference == window || reference->IsDescendantOf(window)))
            reference = nullptr;
    };
    forget(deferredFocusWindow);
    forget(captureWindow);
    forget(dropTarget);
    if (rootWindow == window)
        rootWindow = nullptr;
    // Cleared directly, so the dialog signal isn't emitted as it would be by SetActiveDialog.
    if (activeDialog == window)
        activeDialog = nullptr;
    if (focusIndicatorWindow == window) {
        focusIndicator = nullptr;
        focusIndicatorWindow = nullptr;
    }
    if (design)
        design->OnWindowLeft(*window);
    // The types are handed over again only if this window had an entry of its own.
    if (dragTypes.erase(window) != 0)
        HandOverDragTypes();
    // A window with a parent was never looked up in the top-level list, so only parentless ones
    // are removed from it.
    if (!window->parent)
        ForgetTopLevelWindow(window);
}

void Frame::ForgetTopLevelWindow(Window* window) {
    if (destroying)
        std::ranges::replace(topLevelWindows, window, nullptr);
    else
        std::erase(topLevelWindows, window);
}

void Frame::SetActiveDialog(ActiveDialog* dialog) {
    // The signal follows every call, even one that sets the same dialog again.
    activeDialog = dialog;
    dialogChangedSignal.Emit();
}

// A dialog that is set but hidden, by itself or by an ancestor, doesn't count.
bool Frame::IsDialogShown() const { return activeDialog && activeDialog->IsEffectivelyVisible(); }

bool Frame::SaveLayout() { return CanvasLayout::Save(*this, nullptr, layoutKey, false); }

bool Frame::ReloadLayout() { return CanvasLayout::Load(*this, nullptr, layoutKey); }

bool Frame::IsDesignActive() const { return design && design->IsActive(); }

void Frame::SetDesignSuppressed(bool suppress) {
    if (design)
        design->SetSuppressed(suppress);
}

void Frame::SetAccessibilityRoot(std::unique_ptr<Native::AccessibilityServerRoot> root) {
    accessibilityRoot = std::move(root);
}

void Frame::Tick() {
    // Animations and the design mode can both lead to the frame's deletion, so the token is
    // checked before each later step.
    const auto lifetime = GetToken();
    animator->Tick();
    if (!lifetime.expired() && design)
        design->Tick();
    if (!lifetime.expired())
        HideFocusRingWhenDue();
}

} // namespace UI
