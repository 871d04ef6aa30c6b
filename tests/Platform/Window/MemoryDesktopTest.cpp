/*
 * Drives a desktop that exists only in memory and checks how it paints views, passes on input,
 * answers menus and dialogs from a script and hands over dropped files. The fixture installs the
 * desktop for each test, which then opens views for a client that records what it is told. Views
 * are cast to MemoryView to send them input or to read their picture.
 */
#include "Platform/Window/MemoryDesktop.h"

#include "Platform/Window/MemoryView.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace Platform {
namespace {

using Kind = Input::Kind;

// Fills itself with one colour and notes what it hears.
struct Client : ViewClient {
    std::vector<std::uint32_t> pixels = std::vector<std::uint32_t>(40 * 40, 0x00102030);
    std::vector<Rect> painted;
    std::vector<Kind> inputs;
    std::vector<Change> changes;
    std::function<void()> onInput;
    bool takesKeys = false;

    Pixels Paint(std::span<const Rect> dirty) override {
        painted.assign(dirty.begin(), dirty.end());
        return {pixels.data(), 40, 40, 40, 2};
    }

    bool OnInput(const Input& input) override {
        inputs.push_back(input.kind);
        // Runs after the kind is noted, so the record is complete even if the handler destroys the
        // view.
        if (onInput)
            onInput();
        return takesKeys;
    }

    void OnResized(Size) override {}

    void OnChanged(Change change) override { changes.push_back(change); }
};

class MemoryDesktopTest : public testing::Test {
protected:
    // The views are local to the tests, so they are gone before the desktop is taken away.
    ~MemoryDesktopTest() override { Desktop::Replace(nullptr); }

    MemoryDesktop& desktop = MemoryDesktop::Install();
};

TEST_F(MemoryDesktopTest, ShowsOnlyWhatIsInvalid) {
    desktop.SetScale(2);
    Client client;
    const auto view = desktop.OpenChild(1, {10, 10, 20, 20}, client);
    auto& memory = static_cast<MemoryView&>(*view);
    // The view is 20 points wide at scale 2, so (39, 39) is its last pixel. The client's colour
    // has no alpha, but the picture shows it opaque.
    EXPECT_EQ(memory.GetPicture().GetPixel(39, 39), 0xFF102030);

    std::ranges::fill(client.pixels, 0xFFFFFFFF);
    view->Invalidate({2, 2, 4, 4});
    view->Invalidate({6, 2, 4, 4});
    const auto& picture = memory.GetPicture();
    // The two areas touch at x = 6 and reach the client as one, painted only when the picture is
    // asked for.
    EXPECT_EQ(client.painted, (std::vector{Rect{2, 2, 8, 4}}));
    // At scale 2 the area covers pixels 4 to 19 across and 4 to 11 down. (3, 4) lies just outside
    // and keeps the old colour, though the client has changed all its pixels.
    EXPECT_EQ(picture.GetPixel(3, 4), 0xFF102030);
    EXPECT_EQ(picture.GetPixel(19, 11), 0xFFFFFFFF);
    // Adds up the host at (200, 100), the child at (10, 10) in it and a point 5 further in, which
    // lies in the repainted area.
    EXPECT_EQ(desktop.GetPixel({200 + 10 + 5, 100 + 10 + 5}), 0xFFFFFFFF);
}

TEST_F(MemoryDesktopTest, FollowsMouseAndKeysFromViewToView) {
    Client first, second;
    const auto left = desktop.OpenWindow({.rect = {0, 0, 20, 20}}, first);
    const auto right = desktop.OpenWindow({.rect = {20, 0, 20, 20}}, second);
    left->Show(true);
    right->Show(true);
    static_cast<MemoryView&>(*left).Drag({5, 5}, {30, 5});
    // The drag ends over the right window, but the view that was pressed gets all of it, up to the
    // release.
    EXPECT_EQ(first.inputs,
              (std::vector{Kind::Enter, Kind::Move, Kind::Down, Kind::Move, Kind::Move, Kind::Up}));
    // With no button held, the mouse now belongs to the view under it.
    desktop.MoveMouse({30, 5});
    EXPECT_EQ(first.inputs.back(), Kind::Leave);
    EXPECT_EQ(second.inputs, (std::vector{Kind::Enter, Kind::Move}));
    EXPECT_EQ(desktop.FindView({30, 5}), right.get());

    right->TakeKeys();
    EXPECT_EQ(first.changes, (std::vector{Change::GainedKeys, Change::LostKeys}));
    EXPECT_TRUE(right->HasKeys());
    static_cast<MemoryView&>(*right).Press('a');
    // The client takes no keys, so both the press and the release go on to the host.
    EXPECT_EQ(static_cast<MemoryView&>(*right).GetHostKeys().size(), 2u);
}

TEST_F(MemoryDesktopTest, TellsOnlyTheDraggedViewThatTheMouseLeavesAndComesBack) {
    Client first, second;
    const auto left = desktop.OpenWindow({.rect = {0, 0, 20, 20}}, first);
    const auto right = desktop.OpenWindow({.rect = {20, 0, 20, 20}}, second);
    left->Show(true);
    right->Show(true);
    desktop.MoveMouse({5, 5});
    static_cast<MemoryView&>(*left).Send({.kind = Kind::Down, .at = {5, 5}, .clicks = 1});
    // Forgets the press, so that the list holds only what the moves below cause.
    first.inputs.clear();
    for (const int x : {30, 35, 5})
        desktop.MoveMouse({x, 5}, InputFlags::LeftButton);
    // 30 gives Leave and Move, 35 only Move, and 5 gives Enter and Move. The view hears of
    // crossing its edge once, not at each step outside.
    EXPECT_EQ(first.inputs, (std::vector{Kind::Leave, Kind::Move, Kind::Move, Kind::Enter, Kind::Move}));
    EXPECT_TRUE(second.inputs.empty());
}

TEST_F(MemoryDesktopTest, AViewMayDieInItsOwnInput) {
    Client client;
    auto view = desktop.OpenWindow({.rect = {0, 0, 20, 20}}, client);
    view->Show(true);
    // The view is destroyed at its first input, Enter, while Drag is still running on it. Nothing
    // more may be sent after that.
    client.onInput = [&] { view.reset(); };
    static_cast<MemoryView&>(*view).Drag({5, 5}, {30, 5});
    EXPECT_EQ(client.inputs, (std::vector{Kind::Enter}));
    EXPECT_TRUE(desktop.GetViews().empty());
}

TEST_F(MemoryDesktopTest, AnswersFromTheScriptAndFailsWithoutOne) {
    std::vector<std::string> failures;
    desktop.SetFailure([&](const std::string& failure) { failures.push_back(failure); });
    Client client;
    const auto view = desktop.OpenWindow({}, client);
    const Menu menu{{.label = "File", .submenu = {{.label = "Save", .id = 7}}},
                    {.label = "Undo", .id = 8, .enabled = false}};
    // Answers are set before the questions. "Save" is found by its label inside the submenu, and
    // "No" yields its index among the buttons, 1.
    desktop.WillPick("Save");
    desktop.WillPress("No");
    EXPECT_EQ(desktop.AskMenu(*view, {}, menu), 7u);
    EXPECT_EQ(desktop.AskAlert(nullptr, {.text = "Sure?", .buttons = {"Yes", "No"}}), 1u);
    EXPECT_TRUE(failures.empty());

    desktop.WillPick("Undo");
    EXPECT_FALSE(desktop.AskMenu(*view, {}, menu));
    EXPECT_FALSE(desktop.AskFiles(nullptr, {.title = "Open"}));
    desktop.WillChooseFiles({"/a"});
    EXPECT_FALSE(desktop.AskText(*view, {.text = "12"}));
    // One failure each for a disabled item, for a question without an answer and for an answer of
    // the wrong kind.
    EXPECT_EQ(failures.size(), 3u);
}

TEST_F(MemoryDesktopTest, TheKeyThatEndsATextFieldIsNotReleasedInTheView) {
    Client client;
    const auto view = desktop.OpenWindow({}, client);
    auto& memory = static_cast<MemoryView&>(*view);
    const Input release{.kind = Kind::KeyUp, .character = KeyCharacters::Escape};
    desktop.WillCancelText();
    EXPECT_FALSE(desktop.AskText(*view, {}));
    // The field was left with Escape, whose release would reach the view as a key it never saw
    // pressed. Only this one release is swallowed.
    memory.Send(release);
    EXPECT_TRUE(client.inputs.empty());
    memory.Send(release);
    EXPECT_EQ(client.inputs, (std::vector{Kind::KeyUp}));

    desktop.WillCancelText();
    EXPECT_FALSE(desktop.AskText(*view, {}));
    // A new press ends the waiting for the old release, so this time both halves arrive.
    memory.Press(KeyCharacters::Escape);
    EXPECT_EQ(client.inputs, (std::vector{Kind::KeyUp, Kind::KeyDown, Kind::KeyUp}));
}

TEST_F(MemoryDesktopTest, ReadsDroppedFiles) {
    struct Target : Client, DropTarget {
        std::vector<std::string> files;

        DropTarget* GetDropTarget() override { return this; }

        // Accepts whatever the source offers, so that the drop goes ahead.
        std::uint32_t OnDragOver(Point, const DraggedData& data) override { return data.GetOperations(); }

        void OnDragLeft() override {}

        bool OnDropped(Point, const DraggedData& data) override {
            files = data.GetFiles();
            return true;
        }
    } target;

    const auto view = desktop.OpenWindow({}, target);
    // Escapes are decoded and the host name is dropped, while "%zz" is no valid escape and stays
    // as it is. The web address, the empty line and the path with a zero byte are left out.
    const std::string list = "file:///a%20b/c%25.wav\r\nhttp://x/y\r\nfile://host/d%zz\n\r\nfile:///e%00f\n";
    EXPECT_TRUE(static_cast<MemoryView&>(*view).Drop({}, {{fileListType, {list.begin(), list.end()}}}));
    EXPECT_EQ(target.files, (std::vector<std::string>{"/a b/c%.wav", "/d%zz"}));
}

} // namespace
} // namespace Platform
