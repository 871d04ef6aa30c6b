/*
 * Runs the layer engine on a view of a test X server and reads the results back from the screen.
 * Tests change the engine under the main lock, release it and then poll until a pixel has the
 * expected colour. The view's client paints nothing, so the colours checked come from what the
 * tests hand to the engine.
 */
#include "Canvas/UI/Native/SwirlentOnView.h"

#include "Canvas/UI/Graphics/PixelBuffer.h"
#include "Canvas/UI/Swirlent/LayerPixels.h"
#include "Platform/Base/MainLock.h"
#include "Platform/Window/Desktop.h"
#include "support/XServer.h"

#include <gtest/gtest.h>

#include <chrono>
#include <functional>
#include <mutex>
#include <thread>

namespace Swirlent {

namespace {

// Answers every call with nothing: no pixels, no input taken, no reaction to changes.
struct Client final : Platform::ViewClient {
    Platform::Pixels Paint(std::span<const Platform::Rect>) override { return {}; }

    bool OnInput(const Platform::Input&) override { return false; }

    void OnResized(Platform::Size) override {}

    void OnChanged(Platform::Change) override {}
};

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
    SwirlentOnViewTest() {
        const std::lock_guard main(Platform::MainLock::Get());
        // The client is passed on to the window and must outlive it, hence its place before the
        // view among the members.
        view = Platform::Desktop::Get()->OpenWindow({.rect = {40, 30, 100, 60}, .borderless = true}, client);
        view->Show(true);
    }

    // The engine is reset before its view, and both under the lock, which would already be
    // released if this were left to the members' own destruction.
    ~SwirlentOnViewTest() override {
        const std::lock_guard main(Platform::MainLock::Get());
        engine.reset();
        view.reset();
        Platform::Desktop::Replace(nullptr);
    }

    // What the screen shows there, once it has become that.
    void ExpectPixel(int x, int y, std::uint32_t colour) {
        std::uint32_t found = 0;
        // Looks every 5 ms for up to 2.5 seconds and stops as soon as the colour is there. The
        // lock is held only for the look itself; callers release theirs first, so that other
        // threads can take it during the sleep.
        for (int i = 0; i < 500 && found != colour; ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
            const std::lock_guard main(Platform::MainLock::Get());
            found = Platform::Desktop::Get()->GetPixel({40 + x, 30 + y}).value_or(0);
        }
        EXPECT_EQ(found, colour) << x << ' ' << y;
    }

    TestSupport::XServer server;
    Client client;
    std::unique_ptr<Platform::View> view;
    std::unique_ptr<SwirlentOnView> engine;
};

TEST_F(SwirlentOnViewTest, ShowsBackgroundAndLayers) {
    std::unique_lock main(Platform::MainLock::Get());
    EXPECT_EQ(InitializeSwirlentOnView(*view, nullptr), nullptr); // here is no graphics card
    engine = InitializeSwirlentOnView(*view, nullptr, true);
    ASSERT_TRUE(engine);
    engine->UpdateBackground(MakePixels(100, 60, 0xFF102030));
    // Replaces only columns 20 to 29 and rows 5 to 14; the pixel at (30,10) proves that the rest
    // stays.
    engine->UpdatePartialBackground({MakePixels(10, 10, 0xFF405060), {20, 5}});
    main.unlock();
    ExpectPixel(25, 10, 0xFF405060);
    ExpectPixel(30, 10, 0xFF102030);
    ExpectPixel(0, 59, 0xFF102030);

    // Begins with its sixth column, half of white, and ends with the five before.
    main.lock();
    // The value is premultiplied: 0x80 plus about half of 0x10, 0x20 and 0x30 gives the 0x889098
    // expected on screen.
    const auto getColour = [](int x, int) { return x == 5 ? 0x80808080 : x < 5 ? 0xFF0000FF : 0xFF00FF00; };
    auto overlay = engine->CreateOverlay();
    overlay->Update({.content = MakePixels(20, 10, getColour), .position = {{50, 40}}});
    // Moves the origin without new pixels. Screen column 51 then shows content column 6, and
    // column 69 wraps around to content column 4.
    overlay->PartialUpdate({{}, UI::Point{5, 0}});
    main.unlock();
    ExpectPixel(50, 40, 0xFF889098);
    ExpectPixel(51, 49, 0xFF00FF00);
    ExpectPixel(69, 40, 0xFF0000FF);

    main.lock();
    // The layer disappears with its object, and the background must come back beneath it.
    overlay = nullptr;
    main.unlock();
    ExpectPixel(51, 40, 0xFF102030);
}

TEST_F(SwirlentOnViewTest, FollowsItsViewAndOutlivesIt) {
    std::unique_lock main(Platform::MainLock::Get());
    engine = InitializeSwirlentOnView(*view, nullptr, true);
    view->SetRect({40, 30, 150, 90});
    // Tells the engine of the new size before it gets a background of that size; the corner at
    // (149,89) exists only in the larger view.
    engine->UpdateView();
    engine->UpdateBackground(MakePixels(150, 90, 0xFF102030));
    main.unlock();
    ExpectPixel(149, 89, 0xFF102030);
    ExpectPixel(0, 0, 0xFF102030);
    // Five updates come before the view is destroyed and 15 after. The engine must accept them
    // without a view; no pixel is checked here.
    for (int i = 0; i < 20; ++i) {
        main.lock();
        if (i == 5)
            view.reset();
        engine->UpdateBackground(MakePixels(150, 90, 0xFF000000));
        main.unlock();
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
}

} // namespace

} // namespace Swirlent
