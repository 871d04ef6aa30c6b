/*
 * Checks how the application ends and how files and commands from the desktop reach its main
 * window. The delegate takes the desktop's calls and passes them on to the current Application or
 * to the main window it has been given. The application is global, so the fixture sets one for
 * each test and removes it afterwards, with the main lock held throughout.
 */
#include "Canvas/UI/Native/Desktop/Application.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/FakeWindowSystem.h"
#include "Canvas/UI/Native/Desktop/ApplicationDelegate.h"
#include "Canvas/UI/Native/Desktop/ApplicationMainWindow.h"
#include "Platform/Base/MainLock.h"

#include <gmock/gmock.h>

#include <mutex>
#include <thread>

namespace {

using namespace UI::Native;
using testing::ElementsAre;

class ApplicationTest : public testing::Test {
protected:
    ApplicationTest() { Application::Set(std::make_unique<Application>()); }

    ~ApplicationTest() override { Application::Set(nullptr); }

    // Declared first, so the lock is taken before the canvas and the host are made and released
    // after they are gone.
    const std::lock_guard<Platform::MainLock> main{Platform::MainLock::Get()};
    const std::shared_ptr<UI::Canvas> canvas =
        std::make_shared<UI::Canvas>("Test", 0, 0, String(), "UI/Layout", false, UI::FontCacheOptions{});
    FakeHostWindow host{canvas.get(), "Main", nullptr, nullptr};
    ApplicationDelegate delegate;
};

TEST_F(ApplicationTest, EndsUnlessSomebodyObjects) {
    auto& application = *Application::Get();
    application.description = Application::Description{.terminatesAtOnce = true};
    // Objecting means calling CancelQuit while the signal is being sent. The connection is cut
    // below, so that the next attempt succeeds.
    auto objection =
        application.QuitRequested.Connect(application, [&application] { application.CancelQuit(); });
    delegate.Quit();
    EXPECT_FALSE(delegate.ShouldTerminate());
    EXPECT_TRUE(application.IsQuitCancelled());
    objection.Disconnect();

    std::thread program([&application] { application.Run(); });
    // This also has to make Run return on the other thread, or the join would never end.
    EXPECT_TRUE(delegate.ShouldTerminate());
    program.join();
    application.description.reset();
    EXPECT_FALSE(delegate.ShouldTerminate());

    application.SetMainHostWindow(&host);
    host.Closed(&host);
    application.Run(); // has been stopped already
    delegate.WillTerminate();
    EXPECT_EQ(Application::Get(), nullptr);
}

TEST_F(ApplicationTest, DeliversFilesAndCommandsToTheMainWindow) {
    delegate.OpenFiles({"a", "b"});
    delegate.OpenFiles({"c"});
    // There is no main window and so no menu yet; the command has to pass without effect.
    delegate.InvokeMenuCommand(1);
    ApplicationMainWindow window(host, "Window");
    std::vector<std::vector<String>> opened;
    window.FilesOpened.Connect(window, [&](const std::vector<String>& paths) { opened.push_back(paths); });
    delegate.SetMainWindow(&window);
    // Both early calls arrive as one list, a, b and c. The second delivery finds nothing left and
    // sends no empty list, and "d" needs no delivery, as the window is there.
    delegate.DeliverPendingFiles();
    delegate.DeliverPendingFiles();
    delegate.OpenFiles({"d"});
    EXPECT_THAT(opened, ElementsAre(ElementsAre("a", "b", "c"), ElementsAre("d")));

    int calls = 0;
    auto menu = std::make_shared<PopupMenu>();
    menu->AddItem("Open", {.id = 7u}).Connect(window, [&] { ++calls; });
    host.SetMenu(std::make_unique<Menu>());
    host.GetMenu()->AddMenu(menu, false);
    // Command 8 calls the item with the id 7: the two numbers are one apart.
    delegate.InvokeMenuCommand(8);
    EXPECT_EQ(calls, 1);
    EXPECT_TRUE(delegate.AreMenusEnabled());
}

} // namespace
