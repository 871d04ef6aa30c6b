/*
 * Checks on a real X server that an OpenGL window inside a frame follows its place, size and
 * visibility, smooths edges when asked and leaves the thread's own context current. The test
 * window fills itself with one colour and logs calls it gets, so results are read from the screen,
 * the log and its fields. The lock is held while objects change and released before looking at the
 * screen, so that the run loop's thread can draw.
 */
#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Graphics/MemoryDrawContext.h"
#include "Canvas/UI/Native/Desktop/NativeOpenGLWindow.h"
#include "Canvas/UI/Native/Desktop/PlatformSupportNative.h"
#include "Platform/Base/MainLock.h"
#include "Platform/Window/Desktop.h"
#include "Platform/Window/GLView.h"
#include "support/Screen.h"
#include "support/XServer.h"

#include <GL/gl.h>
#include <gtest/gtest.h>

#include <array>
#include <mutex>

namespace UI::Native {
namespace {

constexpr std::uint32_t frameColour = 0xFF101010;

// The caller names the type, and nothing checks that it fits the function. With decltype the type
// comes from the GL header without a link to the function itself.
template <typename Function>
Function* Find(const char* name) {
    return reinterpret_cast<Function*>(Platform::GLView::FindFunction(name));
}

// Fills itself and logs what it hears.
struct Filled final : NativeOpenGLWindow {
    Filled(Frame& windowFrame, std::string& callLog, bool smooth)
        : NativeOpenGLWindow(&windowFrame, nullptr, "Filled", smooth), log(callLog) {
        SetWindowRect(20, 10, 40, 30);
    }

    // With red at 0 the screen shows 0xFF0000FF, after a click 0xFFFF00FF.
    void DrawOpenGL() override {
        Find<decltype(::glClearColor)>("glClearColor")(red, 0, 1, 1);
        Find<decltype(::glClear)>("glClear")(GL_COLOR_BUFFER_BIT);
    }

    void OnReshaped() override {
        // The last two values are the width and height, which are already set when this is called.
        std::array<GLint, 4> viewport{};
        Find<decltype(::glGetIntegerv)>("glGetIntegerv")(GL_VIEWPORT, viewport.data());
        log += "reshaped " + std::to_string(viewport[2]) + "x" + std::to_string(viewport[3]) + ", ";
    }

    void OnOpenGLPrepared() override {
        Find<decltype(::glGetIntegerv)>("glGetIntegerv")(GL_SAMPLES, &samples);
        log += "prepared, ";
    }

    void OnOpenGLCleared() override { log += "cleared, "; }

    bool OnMouseDown(Point, unsigned) override {
        red = 1;
        Invalidate();
        return true;
    }

    std::string& log;
    float red = 0;
    // Stays -1 until the context has been prepared, as 0 is a valid answer: no smoothing.
    GLint samples = -1;
};

class OpenGLViewTest : public testing::Test {
protected:
    OpenGLViewTest() {
        const std::lock_guard main(Platform::MainLock::Get());
        Platform::Desktop::Replace(nullptr);
        SetPlatformSupportFactory(std::make_unique<PlatformSupportFactoryNative>()); // others may leave none
        hostWindow = GetPlatformSupportFactory().CreateHostWindow(canvas.get(), "Editor");
        hostWindow->GetFrame()->backgroundColor = frameColour;
        hostWindow->GetFrame()->contentReady = true;
        Open();
    }

    ~OpenGLViewTest() override {
        const std::lock_guard main(Platform::MainLock::Get());
        hostWindow.reset();
        Platform::Desktop::Replace(nullptr);
    }

    void Open() {
        hostWindow->Create(nullptr, "Editor", Rect::At(100, 100, 200, 100), false, true, {}, false);
    }

    // Takes points of the window, which stands at 100, 100 on the screen.
    static void ExpectPixel(int x, int y, std::uint32_t colour) {
        EXPECT_TRUE(TestSupport::ShowsOnScreen({100 + x, 100 + y}, colour)) << x << ' ' << y;
    }

    const TestSupport::XServer server;
    const std::shared_ptr<Canvas> canvas = std::make_shared<Canvas>(
        "Test", 0, 0, String(), "UI/Layout", false, FontCacheOptions{.enabled = false, .cacheFile{}});
    std::unique_ptr<HostWindow> hostWindow;
    std::string log;
};

TEST_F(OpenGLViewTest, FollowsItsWindow) {
    std::unique_lock main(Platform::MainLock::Get());
    auto* const window = new Filled(*hostWindow->GetFrame(), log, false);
    main.unlock();
    ExpectPixel(20, 10, 0xFF0000FF);
    // The last pixel inside is 20 + 40 - 1 and 10 + 30 - 1; the next one to the right is the
    // frame's.
    ExpectPixel(59, 39, 0xFF0000FF);
    ExpectPixel(60, 39, frameColour);
    server.Do("mousemove 130 120 click 1");
    ExpectPixel(20, 10, 0xFFFF00FF);

    main.lock();
    EXPECT_EQ(window->samples, 0);
    window->SetWindowRect(100, 20, 50, 60);
    main.unlock();
    ExpectPixel(149, 79, 0xFFFF00FF);
    ExpectPixel(20, 10, frameColour);
    main.lock();
    window->Hide();
    main.unlock();
    ExpectPixel(149, 79, frameColour);
    main.lock();
    window->Show();
    main.unlock();
    ExpectPixel(149, 79, 0xFFFF00FF);

    // A new native part has a context of its own.
    main.lock();
    hostWindow->DetachNativeWindow();
    // Hiding and showing leave the context alone, so there is an entry for each size and none for
    // the visibility.
    EXPECT_EQ(log, "prepared, reshaped 40x30, reshaped 50x60, cleared, ");
    Open();
    main.unlock();
    // The colour survives, since it is the object's field and not part of the context.
    ExpectPixel(149, 79, 0xFFFF00FF);
    main.lock();
    delete window;
    main.unlock();
    ExpectPixel(149, 79, frameColour);
}

TEST_F(OpenGLViewTest, SmoothsEdgesWhenAsked) {
    std::unique_lock main(Platform::MainLock::Get());
    const auto* const window = new Filled(*hostWindow->GetFrame(), log, true);
    main.unlock();
    ExpectPixel(20, 10, 0xFF0000FF);
    main.lock();
    EXPECT_EQ(window->samples, 4);
    main.unlock();
}

// Hosts may draw with OpenGL on the same thread.
TEST_F(OpenGLViewTest, LeavesTheThreadsOwnContextCurrent) {
    std::unique_lock main(Platform::MainLock::Get());
    // Has to outlive the window opened with it, so it comes first.
    TestSupport::IdleClient client;
    const auto root =
        Platform::Desktop::Get()->OpenWindow({.rect = {0, 0, 10, 10}, .borderless = true}, client);
    // Opening makes this context the thread's current one, which the checks below rely on.
    const auto own = Platform::GLView::Open(root->GetNativeHandle(), {10, 10}, {.allowSoftware = true});
    ASSERT_TRUE(own);
    const auto getCurrent = [] { return Find<void*()>("eglGetCurrentContext")(); };
    void* const before = getCurrent();
    ASSERT_TRUE(before);
    auto window = std::make_unique<Filled>(*hostWindow->GetFrame(), log, false);
    OffscreenMemoryDrawContext context("Test");
    // Draws on this thread instead of the run loop's. The lock is held throughout, so the log
    // holds just what this thread did.
    window->Draw(context);
    EXPECT_EQ(log, "prepared, reshaped 40x30, ");
    EXPECT_EQ(getCurrent(), before);
    // Removing the window has to give the thread its context back too.
    window = nullptr;
    EXPECT_EQ(getCurrent(), before);
}

} // namespace
} // namespace UI::Native
