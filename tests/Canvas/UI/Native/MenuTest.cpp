/*
 * Builds a menu bar with a submenu and checks which command number runs which item, before and
 * after items are removed.
 */
#include "Canvas/UI/Native/Menu.h"

#include <gtest/gtest.h>

namespace UI::Native {
namespace {

TEST(Menu, NumbersItsItemsAndRunsThemByThat) {
    Menu bar;
    Tracker tracker;
    std::string run;
    const auto add = [&](PopupMenu& menu, const char* name, const MenuItemOptions& options = {}) {
        menu.AddItem(name, options).Connect(tracker, [&run, name] { run += name; });
    };
    const auto file = std::make_shared<PopupMenu>(), recent = std::make_shared<PopupMenu>(),
               edit = std::make_shared<PopupMenu>(), context = std::make_shared<PopupMenu>();
    add(*recent, "one");
    add(*context, "own", {.id = 98});
    // The menus join the bar while still empty, so items added later must be numbered too.
    bar.AddMenu(file, true);
    bar.AddMenu(edit, true);
    bar.AddMenu(context, false); // keeps its numbers
    add(*edit, "undo");
    file->AddSeparator();
    add(*file, "recent", {.submenu = recent});
    add(*file, "quit");
    // Numbers run through the menus in order, a submenu right after its item: recent 1, one 2,
    // quit 3, undo 4. The separator gets none, and id 98 answers to 99.
    for (const unsigned id : {1, 2, 3, 4, 99})
        EXPECT_TRUE(bar.HandleCommand(id));
    EXPECT_EQ(run, "recentonequitundoown");
    EXPECT_FALSE(bar.HandleCommand(5));
    EXPECT_EQ(bar.GetMenu(2), context);
    EXPECT_EQ(bar.GetMenu(3), nullptr);

    // The remaining items move up: undo goes from 4 to 1.
    file->RemoveAllItems();
    run.clear();
    bar.HandleCommand(1);
    EXPECT_EQ(run, "undo");
}

} // namespace
} // namespace UI::Native
