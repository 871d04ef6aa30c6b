/*
 * Keeps an OpenGL surface on top of a parent window and has a NativeOpenGLWindow draw on it. Open
 * creates the surface, sets the viewport and then starts a watch on its file descriptor, whose
 * callback redraws exposed content. SetPlace and Draw lead to DrawOnce too, which makes the
 * context current, calls the window and swaps. The window pointer may be cleared before this
 * object dies, so each use of it is preceded by a test.
 */
#include "Canvas/UI/Native/Desktop/OpenGLView.h"

#include "Canvas/UI/Native/Desktop/NativeOpenGLWindow.h"
#include "Platform/Window/GLView.h"

#include <GL/gl.h>

#include <utility>

namespace UI::Native {

namespace {

constexpr int depthBits = 32, samples = 4;

} // namespace

OpenGLView::OpenGLView(NativeOpenGLWindow& shownWindow, const Rect& firstPlace)
    : window(&shownWindow), place(firstPlace) {}

std::unique_ptr<OpenGLView> OpenGLView::Open(NativeOpenGLWindow& window, std::uintptr_t parent,
                                             const Rect& place,
                                             std::shared_ptr<Platform::RunLoopGuard> guard) {
    const Platform::GLView::Visit visit;
    // Until view is set the destructor returns early, so a failed Open doesn't report
    // OnOpenGLCleared to a window that had no OnOpenGLPrepared.
    std::unique_ptr<OpenGLView> opened(new OpenGLView(window, place));
    auto view = Platform::GLView::Open(parent, {place.GetWidth(), place.GetHeight()},
                                       {.allowSoftware = true,
                                        .depthBits = depthBits,
                                        .samples = window.IsMultisampled() ? samples : 0,
                                        .waitsForScreen = false,
                                        .position = {place.left, place.top}});
    if (!view)
        return nullptr;
    opened->view = std::move(view);
    window.OnOpenGLPrepared();
    opened->Reshape();
    // Comes last, so that the callback finds a finished view. It may hold a reference because
    // moving the unique_ptr leaves the object's address as it is.
    opened->watch.emplace(
        opened->view->GetFileDescriptor(), [&self = *opened] { self.DrawExposed(); }, std::move(guard));
    return opened;
}

OpenGLView::~OpenGLView() {
    // The callback uses the view, so it has to end before the view goes.
    watch.reset();
    if (!view)
        return;
    const Platform::GLView::Visit visit;
    view.reset();
    if (window)
        window->OnOpenGLCleared();
}

void OpenGLView::SetPlace(const Rect& newPlace) {
    const Rect oldPlace = std::exchange(place, newPlace);
    if (oldPlace == newPlace)
        return;
    view->SetPosition({place.left, place.top});
    // A mere move ends here; only a new size sets the viewport again and redraws.
    if (oldPlace.GetSize() == place.GetSize())
        return;
    view->SetSize({place.GetWidth(), place.GetHeight()});
    const Platform::GLView::Visit visit;
    if (view->MakeCurrent())
        Reshape();
    Draw();
}

void OpenGLView::Show(bool visible) { view->Show(visible); }

void OpenGLView::Reshape() const {
    if (const auto setViewport =
            reinterpret_cast<decltype(&::glViewport)>(Platform::GLView::FindFunction("glViewport")))
        setViewport(0, 0, place.GetWidth(), place.GetHeight());
    if (window)
        window->OnReshaped();
}

void OpenGLView::Draw() {
    DrawOnce();
    DrawExposed(); // the events may have been read meanwhile
}

void OpenGLView::DrawOnce() const {
    const Platform::GLView::Visit visit;
    if (!window || !view->MakeCurrent())
        return;
    window->DrawOpenGL();
    view->Swap();
}

void OpenGLView::DrawExposed() {
    // Drawing can bring further exposures, so they are taken until none is left.
    while (view->TakeExposure())
        DrawOnce();
    if (!view->IsAlive())
        watch.reset();
}

} // namespace UI::Native
