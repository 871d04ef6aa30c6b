// A window over all of another one, into which OpenGL draws.
#pragma once

#include "Platform/Window/Geometry.h"

#include <cstdint>
#include <memory>

namespace Platform {

// Mouse and keys go to the window below. It has a connection of its own to the display, and OpenGL is loaded
// with the first one: opened, used and destroyed on one thread, on which its context stays current.
class GLView {
public:
    struct Options {
        bool allowSoftware = false; // otherwise only a graphics card will do
        int depthBits = 0;          // or the most there is
        int samples = 0;            // per pixel, against jagged edges
    };

    // By the system's name of the window. Null where there is no OpenGL for it.
    static std::unique_ptr<GLView> Open(std::uintptr_t window, Size size, const Options& options);
    ~GLView();
    GLView(const GLView&) = delete;
    GLView& operator=(const GLView&) = delete;

    // Null when the driver doesn't know it.
    static void* FindFunction(const char* name);

    // In pixels.
    void SetSize(Size newSize);

    // Whether the view has to be drawn again although nothing in it changed, since the last question.
    bool TakeExposure();

    // Whether it is still there: the host may destroy its window first.
    bool IsAlive() const { return alive; }

    // Shows what was drawn, waiting for the screen where the driver does so.
    void Swap();

private:
    GLView() = default;

    bool OpenDisplay();
    bool OpenWindow(std::uintptr_t parent, const Options& options);
    bool IsSoftware() const;
    void HandleEvents();

    struct Handles;
    std::unique_ptr<Handles> handles;
    Size size;
    int framesToDraw = 1;
    bool alive = true;
};

} // namespace Platform
