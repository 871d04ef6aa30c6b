/*
 * Runs menus on a desktop in memory and checks what keys, mouse and time lead to, and how a long
 * menu fits the monitor. Open starts a new session in place of the last one. Input goes straight
 * to the session, which then tells whether it is done and which item was picked.
 */
#include "Platform/Window/MenuSession.h"

#include "Platform/Base/Clock.h"
#include "Platform/Window/MemoryView.h"

#include <gtest/gtest.h>
#include <support/PictureFile.h>

namespace Platform {
namespace {

using Kind = Input::Kind;

struct Client : ViewClient {
    Pixels Paint(std::span<const Rect>) override { return {}; }

    bool OnInput(const Input&) override { return true; }

    void OnResized(Size) override {}

    void OnChanged(Change) override {}
};

class MenuSessionTest : public testing::Test {
protected:
    ~MenuSessionTest() override {
        // The session was built on the view and the desktop, and the view on the desktop, so they
        // go in reverse order. Left to the members' own destruction, the first two would outlive
        // the desktop.
        session.reset();
        view.reset();
        Desktop::Replace(nullptr);
    }

    void Open(const Menu& items, Point at = {100, 100}) {
        // The session gets the fixture's own copy, which is declared before it and so outlives it.
        menu = items;
        desktop.MoveMouse(at);
        session.emplace(desktop, *view, at, menu);
    }

    void Press(std::initializer_list<char16_t> keys) {
        for (const char16_t key : keys)
            session->OnInput({.kind = Kind::KeyDown, .character = key});
    }

    // A point of the item, on the screen.
    Point GetPlace(std::size_t level, std::size_t item) const {
        // Asked anew at each call, as scrolling moves the items.
        const Rect rect = session->GetLevels()[level]->GetItemRect(item);
        return {rect.x + 20, rect.y + rect.height / 2};
    }

    MemoryDesktop& desktop = MemoryDesktop::Install();
    Client client;
    std::unique_ptr<View> view = desktop.OpenWindow({.rect = {0, 0, 400, 400}}, client);
    Menu menu;
    std::optional<MenuSession> session;
    const Menu sample{{.label = "Cut", .id = 1, .enabled = false},
                      {.label = "Copy", .id = 2},
                      {.separator = true},
                      {.label = "More", .submenu = {{.label = "Left", .id = 3}, {.label = "Right", .id = 4}}},
                      {.label = "Paste", .id = 5}};
};

TEST_F(MenuSessionTest, TellsScreenReadersWhereTheUserIs) {
    Open(sample);
    EXPECT_FALSE(session->Describe());
    // With nothing chosen yet, Up starts from the end: first "Paste", then "More".
    Press({KeyCharacters::Up, KeyCharacters::Up});
    EXPECT_EQ(session->Describe()->name, "More");
    EXPECT_EQ(session->Describe()->isExpanded, false);
    Press({KeyCharacters::Right});
    EXPECT_EQ(session->Describe()->name, "Left");
}

TEST_F(MenuSessionTest, IsDrivenByKeys) {
    using namespace KeyCharacters;

    // Down skips the disabled "Cut" and lands on "Copy", 2. Right enters the submenu at its first
    // item and Left returns to "More", from where Down leads to "Paste", 5. A letter goes to the
    // item that starts with it, and Escape ends the session without a pick.
    const struct {
        std::vector<char16_t> keys;
        std::optional<unsigned> picked;
    } cases[] = {{{Down, Return}, 2},
                 {{Up, Enter}, 5},
                 {{Up, Up, Right, Down, ' '}, 4},
                 {{Up, Up, Right, Left, Down, Return}, 5},
                 {{'p', Return}, 5},
                 {{Down, Escape}, std::nullopt}};

    for (const auto& test : cases) {
        Open(sample);
        for (const char16_t key : test.keys)
            Press({key});
        EXPECT_TRUE(session->IsDone());
        EXPECT_EQ(session->GetPicked(), test.picked);
    }
}

TEST_F(MenuSessionTest, IsDrivenByTheMouse) {
    const auto send = [&](Kind kind, Point at) { session->OnInput({.kind = kind, .at = at}); };
    // The release of the press that opened the menu picks nothing.
    Open(sample);
    send(Kind::Up, {100, 100});
    EXPECT_FALSE(session->IsDone());
    // "Cut" is disabled, so clicking it neither picks nor closes.
    send(Kind::Down, GetPlace(0, 0));
    send(Kind::Up, GetPlace(0, 0));
    EXPECT_FALSE(session->IsDone());
    send(Kind::Down, GetPlace(0, 1));
    send(Kind::Up, GetPlace(0, 1));
    EXPECT_EQ(session->GetPicked(), 2u);

    Open(sample);
    // A press outside the menu, which opened at (100, 100), closes it without a pick.
    send(Kind::Down, {50, 50});
    EXPECT_TRUE(session->IsDone());
    EXPECT_FALSE(session->GetPicked());

    // Held down from the opening on, over an item whose submenu opens after a while.
    Clock::Manual clock;
    // Opened while the manual clock exists, so that the delay passes only when the test advances
    // it.
    Open(sample);
    send(Kind::Move, GetPlace(0, 3));
    session->OnTick();
    EXPECT_EQ(session->GetLevels().size(), 1u);
    clock.Advance(500);
    session->OnTick();
    ASSERT_EQ(session->GetLevels().size(), 2u);
    send(Kind::Move, GetPlace(1, 1));
    // No press was sent before this release. The mouse has moved since the opening, so it counts
    // as the end of a drag and picks.
    send(Kind::Up, GetPlace(1, 1));
    EXPECT_EQ(session->GetPicked(), 4u);
}

TEST_F(MenuSessionTest, FitsOnTheMonitor) {
    // The second rectangle is the part that menus may use, y from 30 to 330. Forty items don't
    // fit, so the menu takes the full 300, and it moves left from x = 790 to end at 800.
    desktop.SetMonitors({{{0, 0, 800, 600}, {0, 30, 800, 300}}});
    desktop.SetScale(2);
    Menu items;
    for (unsigned id = 0; id < 40; ++id)
        items.push_back({.label = "Item " + std::to_string(id), .id = id, .checked = id == 37});
    items[20].label = "Favourite";
    Open(items, {790, 250});
    const Rect rect = session->GetLevels()[0]->GetRect();
    EXPECT_EQ(rect.x + rect.width, 800);
    EXPECT_EQ(rect.y, 30);
    EXPECT_EQ(rect.height, 300);
    Press({KeyCharacters::Up, KeyCharacters::Up});
    // Up twice reaches item 38, which was below the visible part, so the menu must have scrolled.
    // The letter then brings it back to item 20.
    EXPECT_TRUE(rect.Contains(GetPlace(0, 38)));
    Press({'f'});
    EXPECT_TRUE(rect.Contains(GetPlace(0, 20)));
    // The menu's view was opened last. Its picture is written out to be looked at, and no check
    // depends on it.
    const auto& picture = desktop.GetViews().back()->GetPicture();
    TestSupport::WritePicture("long-menu",
                              {picture.pixels.data(), picture.width, picture.height, picture.width});
}

} // namespace
} // namespace Platform
