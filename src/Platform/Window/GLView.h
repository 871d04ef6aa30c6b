// A window inside another one, into which OpenGL draws.
#pragma once

#include "Platform/Window/Geometry.h"

#include <cstdint>
#include <memory>

namespace Platform {

// Mouse and keys go to the window below. Each view has a connection of its own to the display, and the first
// one loads OpenGL. Open, use and destroy a view on one thread, on which its context stays current, or
// surround each of these with a Visit.
class GLView {
public:
    struct Options {
        bool allowSoftware = false; // otherwise only a graphics card will do
        int depthBits = 0;          // or the nearest there is
        int samples = 0;            // per pixel, against jagged edges
        bool waitsForScreen = true; // when it shows what was drawn
        Point position{};           // in the other window, in pixels
    };

    // At its end, the OpenGL context that the thread had before is current again.
    class Visit {
    public:
        Visit();
        ~Visit();
        Visit(const Visit&) = delete;
        Visit& operator=(const Visit&) = delete;

    private:
        unsigned api = 0;
        void* display = nullptr;
        void* context = nullptr;
        void* drawSurface = nullptr;
        void* readSurface = nullptr;
    };

    // The window is given by the system's id. Null where there is no OpenGL for it.
    static std::unique_ptr<GLView> Open(std::uintptr_t window, Size size, const Options& options);
    ~GLView();
    GLView(const GLView&) = delete;
    GLView& operator=(const GLView&) = delete;

    // Null without OpenGL. What the driver lacks may have an address all the same.
    static void* FindFunction(const char* name);

    // False when it can't be drawn into, as when the thread uses OpenGL in another way.
    bool MakeCurrent();

    // In pixels.
    void SetSize(Size newSize);
    void SetPosition(Point position);
    void Show(bool visible);

    // For whoever waits until TakeExposure has something new.
    int GetFileDescriptor() const;

    // Whether, since the last call, the view has to be drawn again although nothing in it changed.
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
