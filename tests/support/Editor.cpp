/*
 * Builds a canvas with a frame in a host window on a desktop in memory, and lets a test move its
 * time and read its pictures. The constructor installs the desktop before the canvas and window
 * that use it, and the destructor removes them in reverse. Time passes only through Advance(),
 * which moves the clock first and then ticks the canvas and the animation engine.
 */
#include "support/Editor.h"

#include "Canvas/UI/Native/Desktop/PlatformSupportNative.h"
#include "Canvas/UI/Native/SwirlentFallbackImpl.h"
#include "Platform/Base/RunLoop.h"
#include "support/PictureFile.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <stdexcept>

namespace TestSupport {

namespace {

constexpr std::int64_t tickInterval = 33;

// Makes a new factory, since another test may have left none.
UI::Native::PlatformSupportFactoryImpl& GetPlatform() {
    UI::Native::SetPlatformSupportFactory(std::make_unique<UI::Native::PlatformSupportFactoryNative>());
    return UI::Native::GetPlatformSupportFactory();
}

} // namespace

Editor::Editor(UI::Size size, float scale)
    : desktop(Platform::MemoryDesktop::Install()),
      canvas(std::make_shared<UI::Canvas>("Test", 0, 0, String(), "UI/Layout", false,
                                          UI::FontCacheOptions{.enabled = false, .cacheFile{}})),
      hostWindow(GetPlatform().CreateHostWindow(canvas.get(), "Editor")) {
    desktop.SetScale(scale);
    hostWindow->SetSmoothAnimationMode(UI::Native::SmoothAnimationMode::Timer);
    int host = 0;
    hostWindow->Create(&host, "Editor", UI::Rect::At({}, size), false, true, {}, false);
    GetFrame().contentReady = true;
}

Editor::~Editor() {
    // An answer left over means that a question the test prepared for was never asked.
    EXPECT_FALSE(desktop.HasAnswersLeft());
    // The window was created with a plain pointer to the canvas, so it goes first. After Close()
    // this does nothing.
    hostWindow.reset();
    canvas.reset(); // it may have windows of its own
    Platform::Desktop::Replace(nullptr);
}

Platform::MemoryView& Editor::GetView() {
    for (auto* const view : desktop.GetViews())
        if (view->IsInHost())
            return *view;
    throw std::logic_error("The editor has no view");
}

void Editor::Advance(std::int64_t milliseconds) {
    // The last step is shorter if need be: 100 ms become 33, 33, 33 and 1, so four ticks. After
    // Close() there is no frame to ask for an engine, and only the canvas ticks.
    for (; milliseconds > 0; milliseconds -= tickInterval) {
        clock.Advance(std::min(milliseconds, tickInterval));
        canvas->Tick();
        // The engine's own timer follows real time.
        if (auto* const engine =
                hostWindow ? dynamic_cast<UI::Native::SwirlentFallbackImpl*>(GetFrame().GetSwirlent())
                           : nullptr)
            engine->Tick();
    }
}

const Platform::MemoryView::Picture& Editor::GetPicture(const std::string& name) {
    constexpr int mostPasses = 5; // the first one lays views out, which makes work for the next
    // The loop draws at most four times and stops early once nothing is invalid; the call after it
    // is the fifth pass.
    for (int pass = 1; pass < mostPasses && GetView().IsInvalid(); ++pass)
        GetView().GetPicture();
    const auto& picture = GetView().GetPicture();
    if (!name.empty())
        WritePicture(name, {picture.pixels.data(), picture.width, picture.height, picture.width});
    return picture;
}

} // namespace TestSupport
