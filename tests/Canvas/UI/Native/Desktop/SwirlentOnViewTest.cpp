/*
 * Runs the layer engine on a desktop view under a test X server and checks the pixels that reach
 * the screen. The base fixture opens a borderless 100x60 view at (40,30); the derived one adds a
 * canvas, a host window and a scene, so that the same windows can also be painted in memory by the
 * fallback engine and compared with the screen. Tests hold the main lock while they touch views,
 * engines or windows and let go of it before they wait for pixels. Coordinates in the checks count
 * from the corner of the view, not of the screen.
 */
#include "Canvas/UI/Native/Desktop/SwirlentOnView.h"

#include "Canvas/UI/CustomOpenGLWindowBase.h"
#include "Canvas/UI/Graphics/DIBSection.h"
#include "Canvas/UI/MemoryHostWindow.h"
#include "Canvas/UI/Native/SwirlentFallbackImpl.h"
#include "Canvas/UI/OverlayWindow.h"
#include "Canvas/UI/SmoothAnimationWindow.h"
#include "Canvas/UI/Swirlent/GL/Functions.h"
#include "Canvas/UI/Swirlent/LayerPixels.h"
#include "Platform/Base/MainLock.h"
#include "Platform/Window/Desktop.h"
#include "Platform/Window/GLView.h"
#include "support/Screen.h"
#include "support/XServer.h"

#include <gtest/gtest.h>

#include <chrono>
#include <functional>
#include <mutex>
#include <thread>

namespace Swirlent {

namespace {

PixelBuffer MakePixels(int width, int height, const std::function<std::uint32_t(int x, int y)>& getColour) {
    UI::Native::DIBSection pixels;
    pixels.Create({width, height}, 1);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            pixels.GetRow(y)[x] = getColour(x, y);
    return MakePixelBuffer(std::move(pixels));
}

PixelBuffer MakePixels(int width, int height, std::uint32_t colour) {
    return MakePixels(width, height, [colour](int, int) { return colour; });
}

class SwirlentOnViewTest : public testing::Test {
protected:
    // The server and the client are declared before the view, so both exist when the window is
    // opened here, and both outlive it.
    SwirlentOnViewTest() {
        const std::lock_guard main(Platform::MainLock::Get());
        view = Platform::Desktop::Get()->OpenWindow({.rect = {40, 30, 100, 60}, .borderless = true}, client);
        view->Show(true);
    }

    // Clears up in the body because the members themselves are destroyed after the guard has
    // released the lock. The engine goes before the view it was made for, and the desktop is
    // replaced while the server still runs.
    ~SwirlentOnViewTest() override {
        const std::lock_guard main(Platform::MainLock::Get());
        engine.reset();
        view.reset();
        Platform::Desktop::Replace(nullptr);
    }

    // The offset repeats the origin of the rectangle in the constructor; the two must change
    // together.
    static void ExpectPixel(int x, int y, std::uint32_t colour) {
        EXPECT_TRUE(TestSupport::ShowsOnScreen({40 + x, 30 + y}, colour)) << x << ' ' << y;
    }

    TestSupport::XServer server;
    TestSupport::IdleClient client;
    std::unique_ptr<Platform::View> view;
    std::unique_ptr<SwirlentOnView> engine;
};

TEST_F(SwirlentOnViewTest, ShowsBackgroundAndLayers) {
    std::unique_lock main(Platform::MainLock::Get());
    EXPECT_EQ(InitializeSwirlentOnView(*view, nullptr), nullptr); // there is no graphics card here
    // With true as the third argument the same view gets an engine even without a card.
    engine = InitializeSwirlentOnView(*view, nullptr, true);
    ASSERT_TRUE(engine);
    engine->UpdateBackground(MakePixels(100, 60, 0xFF102030));
    // The patch covers columns 20 to 29 and rows 5 to 14, so (25,10) lies inside and (30,10) is
    // the first column beside it.
    engine->UpdatePartialBackground({MakePixels(10, 10, 0xFF405060), {20, 5}});
    main.unlock();
    ExpectPixel(25, 10, 0xFF405060);
    ExpectPixel(30, 10, 0xFF102030);
    ExpectPixel(0, 59, 0xFF102030);

    // Scrolled by five columns: the sixth, half-transparent white, comes first, and the first five last.
    main.lock();
    // Colours are premultiplied: over 0x102030 the half-transparent column adds 0x80 to about half
    // of each channel, which gives 0x88, 0x90 and 0x98.
    const auto getColour = [](int x, int) { return x == 5 ? 0x80808080 : x < 5 ? 0xFF0000FF : 0xFF00FF00; };
    auto overlay = engine->CreateOverlay();
    overlay->Update({.content = MakePixels(20, 10, getColour), .position = {{50, 40}}});
    // No regions, only a new origin: column x of the layer now shows column (x + 5) % 20 of its
    // content. The last one, 19, shows column 4 and is therefore blue.
    overlay->PartialUpdate({{}, UI::Point{5, 0}});
    main.unlock();
    ExpectPixel(50, 40, 0xFF889098);
    ExpectPixel(51, 49, 0xFF00FF00);
    ExpectPixel(69, 40, 0xFF0000FF);

    main.lock();
    // Destroying the overlay is what takes its layer off the screen.
    overlay = nullptr;
    main.unlock();
    ExpectPixel(51, 40, 0xFF102030);
}

TEST_F(SwirlentOnViewTest, FollowsItsViewAndOutlivesIt) {
    std::unique_lock main(Platform::MainLock::Get());
    engine = InitializeSwirlentOnView(*view, nullptr, true);
    // The view grows after the engine was made, and UpdateView has to come before the larger
    // background. The pixel at (149,89) lies outside the former 100x60.
    view->SetRect({40, 30, 150, 90});
    engine->UpdateView();
    engine->UpdateBackground(MakePixels(150, 90, 0xFF102030));
    main.unlock();
    ExpectPixel(149, 89, 0xFF102030);
    ExpectPixel(0, 0, 0xFF102030);
    // The view goes in the sixth round and 15 more updates follow without it. Nothing is compared:
    // the engine only has to survive them, and the unlocked pause lets other threads run in
    // between.
    for (int i = 0; i < 20; ++i) {
        main.lock();
        if (i == 5)
            view.reset();
        engine->UpdateBackground(MakePixels(150, 90, 0xFF000000));
        main.unlock();
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
}

// A frame of everything that has layers.
class Scene {
public:
    explicit Scene(UI::Frame& sceneFrame) : frame(sceneFrame) { frame.backgroundColor = 0xFF305070; }

    // Has to be called on both scenes alike, or their pictures can't be compared afterwards.
    void ChangeAll() {
        overlay.SetWindowRect(25, 12, 50, 30);
        overlay.mark.colour = 0xFF8000;
        // Rectangles are left, right, top, bottom, with both ends included. Only columns 5 to 30
        // and rows 5 to 20 are invalidated, although the colour has changed for the whole mark.
        overlay.mark.Invalidate({5, 30, 5, 20});
        frame.InvalidateRect(nullptr, {20, 39, 10, 29}, true);
        hidden.Hide();
        below.SetLayerValue(-1);
    }

private:
    struct Mark : UI::Window {
        explicit Mark(UI::Window* overlay) : Window(overlay->GetFrame(), overlay, "Mark") {
            SetWindowRect(0, 0, 50, 30);
        }

        void Draw(UI::DrawContext& context) override {
            // Half transparent and two pixels short of each edge, so the picture also shows what
            // lies below and in which order the layers are stacked.
            context.DrawRoundRect({2, 47, 2, 27}, 12, UI::ShapeStyle::Filled, colour, 128);
            context.DrawLine({0, 0}, {49, 29}, 0xFFFFFF, true, 200, 3);
        }

        std::uint32_t colour = 0x40FF40;
    };

    struct Overlay : UI::OverlayWindow {
        Overlay(UI::Frame& sceneFrame, int x, int y) : OverlayWindow(&sceneFrame, nullptr, "Overlay") {
            SetWindowRect(x, y, 50, 30);
        }

        Mark& mark = *new Mark(this);
    };

    // The same picture in every frame.
    struct Animation : UI::SmoothAnimationWindow {
        explicit Animation(UI::Frame& sceneFrame) : SmoothAnimationWindow(&sceneFrame, nullptr, "Animation") {
            SetWindowRect(60, 30, 30, 20);
        }

        // Ignores the time, since the two engines don't draw their frames at the same moment. The
        // shape fills all 30 columns but only 5 to 24 are reported as updated, which puts partial
        // updates to the test as well.
        FrameUpdate DrawAnimationFrame(UI::OffscreenMemoryDrawContext& context, float,
                                       SkipFrameHint) override {
            context.Clear();
            context.DrawRoundRect({0, 29, 0, 19}, 9, UI::ShapeStyle::Filled, 0xFF00FF, 100);
            FrameUpdate update;
            update.regions.push_back({{5, 0}, {20, 20}, {5, 0}});
            return update;
        }
    };

    // Must stay the first member: the initializers below use it, and members are initialized in
    // the order of their declaration.
    UI::Frame& frame;
    Overlay overlay{frame, 5, 5}, hidden{frame, 40, 3}, below{frame, 15, 25};
    Animation animation{frame};
};

class SameSceneTest : public SwirlentOnViewTest {
protected:
    // The scene's windows belong to the host's frame and the host was opened with the engine, so
    // they go in this order, before the base class resets the engine and the view.
    ~SameSceneTest() override {
        const std::lock_guard main(Platform::MainLock::Get());
        scene.reset();
        host.reset();
    }

    // Row by row, in the same order as the picture it is compared with. The caller holds the main
    // lock.
    std::vector<std::uint32_t> GetScreen() const {
        std::vector<std::uint32_t> picture;
        for (int y = 0; y < 60; ++y)
            for (int x = 0; x < 100; ++x)
                picture.push_back(Platform::Desktop::Get()->GetPixel({40 + x, 30 + y}).value_or(0));
        return picture;
    }

    // Gives the largest distance in any colour channel and leaves out alpha: 0xFF102030 and
    // 0xFF102233 differ by 3. The second picture must be at least as long as the first.
    static int GetDifference(const std::vector<std::uint32_t>& a, const std::vector<std::uint32_t>& b) {
        int most = 0;
        for (std::size_t i = 0; i < a.size(); ++i)
            for (const int shift : {0, 8, 16})
                most = std::max(most, std::abs(static_cast<int>(a[i] >> shift & 0xFF) -
                                               static_cast<int>(b[i] >> shift & 0xFF)));
        return most;
    }

    // Waits for what the other engine's thread still has to do.
    void ExpectOnScreen(const std::vector<std::uint32_t>& picture) {
        // Starts at the largest possible difference so that the loop runs at least once. It gives
        // up after 20 tries, about a second, and sleeps without the lock so that other threads can
        // take it.
        int difference = 255;
        for (int i = 0; i < 20 && difference > 3; ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(50));
            const std::lock_guard main(Platform::MainLock::Get());
            host->Paint();
            difference = GetDifference(GetScreen(), picture);
        }
        EXPECT_LE(difference, 3);
    }

    const std::shared_ptr<UI::Canvas> canvas = std::make_shared<UI::Canvas>(
        "Test", 0, 0, String(), "UI/Layout", false, UI::FontCacheOptions{.enabled = false, .cacheFile{}});
    std::unique_ptr<UI::MemoryHostWindow> host;
    std::unique_ptr<Scene> scene;
};

TEST_F(SameSceneTest, LooksTheSameWithBothEngines) {
    std::unique_lock main(Platform::MainLock::Get());
    auto* const plainHost = new UI::MemoryHostWindow(canvas.get(), {100, 60});
    UI::Native::SwirlentFallbackImpl plainEngine(plainHost->GetContext(), *plainHost, 30);
    // Declared after the engine and so destroyed before it, because the host was opened with that
    // engine.
    const std::unique_ptr<UI::MemoryHostWindow> plainOwner(plainHost);
    plainHost->Open(&plainEngine);
    Scene plainScene(*plainHost->GetFrame());

    engine = InitializeSwirlentOnView(*view, nullptr, true);
    host = std::make_unique<UI::MemoryHostWindow>(canvas.get(), UI::Size{100, 60});
    host->Open(engine.get());
    scene = std::make_unique<Scene>(*host->GetFrame());

    // Ticks twice because an animation gets an empty picture first and draws its own only after
    // that.
    const auto getPlainPicture = [&] {
        plainHost->Paint();
        plainEngine.Tick();
        plainEngine.Tick();
        return plainHost->GetPicture();
    };
    const auto first = getPlainPicture();
    main.unlock();
    ExpectOnScreen(first);

    main.lock();
    scene->ChangeAll();
    plainScene.ChangeAll();
    const auto second = getPlainPicture();
    // Makes sure that the change can be seen at all; otherwise a screen that still showed the
    // first picture would pass the second comparison.
    EXPECT_GT(GetDifference(first, second), 50);
    main.unlock();
    ExpectOnScreen(second);
    // Taken again so that the plain scene, its host and its engine are destroyed under the lock,
    // which was declared first and is released last.
    main.lock();
}

struct Triangle : UI::CustomOpenGLWindowBase {
    explicit Triangle(UI::Frame& sceneFrame) : CustomOpenGLWindowBase(&sceneFrame, nullptr, "Triangle") {
        SetWindowRect(20, 10, 40, 30);
    }

    // The function captures nothing, so it doesn't depend on the window that returned it. It
    // returns void, which ASSERT_TRUE needs.
    DrawFunction GetDrawFunction() override {
        return [](UI::Size size, float) {
            GL::Functions gl;
            ASSERT_TRUE(gl.Load(Platform::GLView::FindFunction));
            gl.Color4f(1, 0, 0, 1);
            gl.Begin(GL_TRIANGLES);
            gl.Vertex2f(0, 0); // bottom left
            gl.Vertex2f(static_cast<float>(size.m_xWidth), 0);
            gl.Vertex2f(0, static_cast<float>(size.m_yHeight));
            gl.End();
        };
    }
};

TEST_F(SameSceneTest, LetsWindowsDrawWithOpenGL) {
    std::unique_lock main(Platform::MainLock::Get());
    engine = InitializeSwirlentOnView(*view, nullptr, true);
    host = std::make_unique<UI::MemoryHostWindow>(canvas.get(), UI::Size{100, 60});
    auto triangle = std::make_unique<Triangle>(*host->GetFrame());
    // The triangle was created before the host had an engine and must be picked up on opening.
    host->Open(engine.get());
    host->Paint();
    main.unlock();
    // In the 40x30 window at (20,10) this is (2,27), close to the bottom left corner and inside
    // the triangle. The next point is (37,2), beyond the slanted edge.
    ExpectPixel(22, 37, 0xFFFF0000);
    ExpectPixel(57, 12, 0xFF000000);
    main.lock();
    // Moving the window has to move its drawing along and clear the old place, without another
    // call of Paint here.
    triangle->SetWindowRect(50, 10, 40, 30);
    main.unlock();
    ExpectPixel(22, 37, 0xFF000000);
    ExpectPixel(52, 37, 0xFFFF0000);
    main.lock();
    triangle = nullptr;
    main.unlock();
    ExpectPixel(52, 37, 0xFF000000);
}

} // namespace

} // namespace Swirlent
