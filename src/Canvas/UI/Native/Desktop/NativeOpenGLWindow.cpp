/*
 * Keeps an OpenGL view in step with a window of the editor. The first Draw in a native view opens
 * it, and signals then carry over place and visibility. A new frame or the end of the host's
 * native window closes it, after which the next Draw tries again.
 */
#include "Canvas/UI/Native/Desktop/NativeOpenGLWindow.h"

#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Native/Desktop/FrameView.h"
#include "Canvas/UI/Native/Desktop/HostWindowNative.h"
#include "Canvas/UI/Native/Desktop/OpenGLView.h"
#include "Canvas/UI/UICodeGuard.h"

#include <utility>

namespace UI::Native {

NativeOpenGLWindow::NativeOpenGLWindow(Frame* windowFrame, Window* windowParent, String windowName,
                                       bool isMultisampled)
    : Window(windowFrame, windowParent, std::move(windowName)),
      multisampled(isMultisampled),
      visibilityWatcher(this) {
    visibilityWatcher.GetChangeSignal().Connect(connections, [this](bool shown) {
        if (view)
            view->Show(shown);
    });
    GetRectChangedSignal().Connect(connections, [this] { UpdatePlace(); });
    GetPositionChangedSignal().Connect(connections, [this] { UpdatePlace(); });
    // The view belongs to the old frame's native view, so it can't move along.
    GetFrameChangedSignal().Connect(connections, [this] { CloseView(); });
}

NativeOpenGLWindow::~NativeOpenGLWindow() {
    // The view's end mustn't call back into a window whose derived part is already destroyed.
    if (view)
        view->ClearWindowBackpointer();
}

void NativeOpenGLWindow::Draw(DrawContext&) {
    if (!triedToOpen)
        OpenView();
    if (view)
        view->Draw();
}

void NativeOpenGLWindow::OnScaleFactorChanged() { UpdatePlace(); }

// Without a native view triedToOpen stays false, so a later Draw tries again. After a real attempt
// it is set even if Open gives nothing.
void NativeOpenGLWindow::OpenView() {
    const auto frameView = FrameView::Find(GetFrame()->GetNativeView());
    if (!frameView || !frameView->GetView())
        return;
    triedToOpen = true;
    // emplace drops the connection to an earlier host before making the new one.
    frameView->GetHostWindow()->NativeWindowDestroying.Connect(hostConnection.emplace(),
                                                               [this](HostWindow*) { CloseView(); });
    const auto& token = frameView->GetCodeToken();
    view = OpenGLView::Open(*this, frameView->GetView()->GetNativeHandle(), GetPlace(),
                            token ? std::make_shared<UICodeGuard>(token) : nullptr);
}

void NativeOpenGLWindow::CloseView() {
    view.reset();
    triedToOpen = false;
}

void NativeOpenGLWindow::UpdatePlace() {
    if (view && GetFrame())
        view->SetPlace(GetPlace());
}

// Needs a frame. At scale 2 and no content offset, 100 by 50 at 10, 20 becomes 200 by 100 at 20,
// 40.
Rect NativeOpenGLWindow::GetPlace() const {
    return GetFrameRect().Moved(GetFrame()->GetContentOffset()).Scaled(GetFrame()->GetScaleFactor());
}

} // namespace UI::Native
