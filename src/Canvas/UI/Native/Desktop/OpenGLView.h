// A surface over the frame on which one window of the editor draws with OpenGL.
#pragma once

#include "Canvas/UI/Geometry.h"
#include "Platform/Base/Watch.h"

#include <cstdint>
#include <memory>
#include <optional>

namespace Platform {
class GLView;
}

namespace UI::Native {

class NativeOpenGLWindow;

// Mouse and keys go to the frame below. Without a graphics card it draws in software. [main thread]
class OpenGLView final {
public:
    // parent is the system's name of a window, place is in its pixels. Null where there is no OpenGL for it.
    static std::unique_ptr<OpenGLView> Open(NativeOpenGLWindow& window, std::uintptr_t parent,
                                            const Rect& place, std::shared_ptr<Platform::RunLoopGuard> guard);
    ~OpenGLView();
    OpenGLView(const OpenGLView&) = delete;
    OpenGLView& operator=(const OpenGLView&) = delete;

    // A window that is about to be destroyed isn't called any more.
    void ClearWindowBackpointer() { window = nullptr; }

    void SetPlace(const Rect& newPlace);
    void Show(bool visible);
    void Draw();

private:
    OpenGLView(NativeOpenGLWindow& shownWindow, const Rect& firstPlace);

    void Reshape() const;
    void DrawOnce() const;
    void DrawExposed();

    NativeOpenGLWindow* window;
    Rect place;
    std::unique_ptr<Platform::GLView> view;
    std::optional<Platform::Watch> watch; // of what the system does to the view
};

} // namespace UI::Native
