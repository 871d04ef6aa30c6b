/*
 * Checks a tree of five entries: Window holds Panel, which holds Gain and Mix, and Menu stands
 * beside Window. GetShown writes the visible rows as one string with a star before selected ones,
 * and the selection signal is logged by name in events. Branches start closed, so most tests call
 * OpenAll first.
 */
#include "Canvas/UI/Widgets/Lists/TreeList.h"

#include "Canvas/UI/Widgets/Scrolling/ScrollView.h"
#include "Canvas/UI/Widgets/WidgetFixture.h"

namespace {

using namespace UI;

class TreeListTest : public WidgetFixture {
protected:
    TreeListTest() {
        list.SetWindowRect(0, 0, 300, 90);
        Add("Window");
        Add("Panel", "Window");
        Add("Gain", "Panel");
        Add("Mix", "Panel");
        Add("Menu");
        list.Update();
        list.SelectionChanged.Connect(list, [this](const std::vector<unsigned>& ids) {
            events += "(";
            for (const unsigned id : ids)
                events += names.at(id - 1) + " ";
            events += ")";
        });
    }

    // The parent must have been added before, or windows.at throws. Ids have to count up from 1 in
    // step with names, because the selection slot looks a name up at id - 1.
    void Add(const std::string& name, const std::string& parent = {}) {
        names.push_back(name);
        auto& window = windows[name] = std::make_unique<Window>(nullptr, nullptr, String(name));
        const auto id = list.AddItem(String(name), window->GetDesignInterface(),
                                     parent.empty() ? nullptr : windows.at(parent)->GetDesignInterface());
        EXPECT_EQ(id, names.size());
    }

    std::string GetShown() {
        std::string shown;
        for (const auto& node : list.GetVisibleNodes())
            shown += (node->selected ? "*" : "") + node->text.GetBytes() + " ";
        return shown;
    }

    // Reaches visible rows only; a name inside a closed branch is passed over silently. The x of
    // 200 keeps clear of the spot near 16 that opens a branch.
    void Click(const std::string& name, unsigned modifiers = 0) {
        platform.modifiers = modifiers;
        for (const auto& node : list.GetVisibleNodes())
            if (node->text.GetBytes() == name)
                node->row->OnMouseDown({200, 5}, 0);
    }

    // Expanding works on the selection, so Window and Panel are selected for it and released
    // again. Selecting from code emits no signal, so events stays empty.
    void OpenAll() {
        list.SetSelection({1, 2});
        list.SetSelectedExpanded(true);
        list.SetSelection({});
    }

    std::vector<std::string> names;
    std::map<std::string, std::unique_ptr<Window>> windows;
    std::string events;
    TreeList& list = *new TreeList(frame.get(), nullptr, "Tree");
};

TEST_F(TreeListTest, OpensBranches) {
    EXPECT_EQ(GetShown(), "Window Menu ");
    list.GetVisibleNodes()[0]->row->OnMouseDown({16, 9}, 0);
    EXPECT_EQ(GetShown(), "Window Panel Menu ");
    OpenAll();
    EXPECT_EQ(GetShown(), "Window Panel Gain Mix Menu ");
    Click("Gain");
    DrawPictures("tree-list", {300, 90});
    // Removing Panel takes Gain and Mix along, so the next line finds no parent for Lost and gets
    // no id.
    list.RemoveItem(2);
    EXPECT_EQ(GetShown(), "Window Menu ");
    EXPECT_FALSE(list.AddItem("Lost", nullptr, windows["Gain"]->GetDesignInterface()));
    list.Clear();
    EXPECT_EQ(GetShown(), "");
    // Add expects id 6 here: Clear doesn't start the numbering again.
    Add("New");
}

TEST_F(TreeListTest, SelectsWithTheMouseAndByStep) {
    OpenAll();
    Click("Panel");
    Click("Mix", InputFlag::Shift);
    // The range still starts at Panel, the last entry clicked without Shift, so Gain and Mix drop
    // out.
    Click("Window", InputFlag::Shift);
    EXPECT_EQ(GetShown(), "*Window *Panel Gain Mix Menu ");
    Click("Panel", InputFlag::Command);
    EXPECT_EQ(std::exchange(events, ""), "(Panel )(Panel Gain Mix )(Window Panel )(Window )");
    list.MoveSelection(true);
    list.MoveSelection(false);
    list.MoveSelection(false);
    // At the top there is nowhere further to go, yet the selection is announced again.
    EXPECT_EQ(events, "(Panel )(Window )(Window )");
}

TEST_F(TreeListTest, ShowsWhatIsSearchedFor) {
    OpenAll();
    // Case and the leading space don't count. Parents of a match are shown too, and so are the
    // children, as the search for pan shows.
    list.SetFilterText(" GAIN");
    EXPECT_EQ(GetShown(), "Window Panel Gain ");
    list.SetFilterText("pan");
    EXPECT_EQ(GetShown(), "Window Panel Gain Mix ");
    list.SetFilterText("");
    windows["Mix"]->AddProperty<int>("Steps", "Int", 5);
    list.SetPropertyNameFilter("Steps");
    EXPECT_EQ(GetShown(), "Window Panel Mix ");
    list.SetPropertyValueFilter(true, "5");
    EXPECT_EQ(GetShown(), "Window Panel Mix ");
    list.SetPropertyValueFilter(true, "6");
    EXPECT_EQ(GetShown(), "");
    // Without a property name, the value filter left at 6 no longer hides anything.
    list.SetPropertyNameFilter("");
    list.SetSelection({4});
    list.showsSelectionOnly = true;
    EXPECT_EQ(GetShown(), "Window Panel *Mix ");
}

TEST_F(TreeListTest, ScrollsToWhatIsSelected) {
    list.SetWindowRect(0, 0, 300, 54); // at most three of the five rows
    OpenAll();
    const auto getTop = [this] {
        list.ScrollToSelection();
        return dynamic_cast<ScrollView&>(*list.GetChildren().front()).GetScrollPosition().m_y;
    };
    Click("Window");
    list.SetSelection({1, 5});
    EXPECT_EQ(getTop(), 0);
    list.SetSelection({5});
    const int atEnd = getTop();
    // Five rows of 18 make 90, which is 36 more than the 54 in view.
    EXPECT_GE(atEnd, 36);
    list.SetSelection({1, 5});
    Click("Menu", InputFlag::Command);
    // Window is still selected, but the view stays with the entry clicked last.
    EXPECT_EQ(getTop(), atEnd) << "left the entry that the user has just deselected";
    list.MoveSelection(true);
    EXPECT_LT(getTop(), atEnd);
    Click("Window");
    Click("Menu", InputFlag::Command);
    Click("Menu", InputFlag::Command);
    EXPECT_EQ(getTop(), atEnd);
    // With Menu gone, the view falls back to the selected Window.
    list.RemoveItem(5);
    EXPECT_EQ(getTop(), 0);
}

} // namespace
