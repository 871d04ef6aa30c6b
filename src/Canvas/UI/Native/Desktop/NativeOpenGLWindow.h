// Base of windows that draw themselves with OpenGL on the main thread, whatever draws the rest of the editor.
#pragma once

#include "Canvas/UI/EffectiveVisibilityWatcher.h"
#include "Canvas/UI/Window.h"

#include <memory>
#include <optional>

namespace UI::Native {

class OpenGLView;

// Lies above all windows of its frame, its own children included. Invalidate it to have it drawn.
class NativeOpenGLWindow : public Window {
public:
    NativeOpenGLWindow(Frame* windowFrame, Window* windowParent, String windowName,
                       bool isMultisampled = false);
    ~NativeOpenGLWindow() override;

    bool IsMultisampled() const { return multisampled; }

    void Draw(DrawContext& context) override;
    void OnScaleFactorChanged() override;

    // Called with its OpenGL context current, whose viewport is the whole window. These hooks mustn't delete
    // the window.
    virtual void DrawOpenGL() = 0;

    virtual void OnReshaped() {}

    virtual void OnOpenGLPrepared() {} // a new context, for textures and the like

    // Without a context: what was made in it is gone.
    virtual void OnOpenGLCleared() {}

private:
    void OpenView();
    void CloseView();
    void UpdatePlace();
    Rect GetPlace() const; // in pixels of the native view

    const bool multisampled;
    EffectiveVisibilityWatcher visibilityWatcher;
    std::unique_ptr<OpenGLView> view; // since the first painting in a native view
    bool triedToOpen = false;         // in this native view; where there is no OpenGL, once is enough
    Tracker connections;
    std::optional<Tracker> hostConnection;
};

} // namespace UI::Native
