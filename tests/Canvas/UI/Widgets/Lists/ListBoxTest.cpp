/*
 * Checks selection, scrolling and row contents of a list box. The fixture fills a list with a
 * hundred numbered rows and has its signals write into one string, events, so the tests also see
 * the order in which different signals arrive. Input goes straight to the list's handlers, while
 * modifier keys are read from platform.modifiers. TakeEvents empties the string between steps.
 */
#include "Canvas/UI/Widgets/Lists/ListBox.h"

#include "Canvas/UI/KeyCode.h"
#include "Canvas/UI/Widgets/Scrolling/ScrollView.h"
#include "Canvas/UI/Widgets/WidgetFixture.h"
#include "Controller/BoolParamMemory.h"
#include "Controller/FloatParamMemory.h"

namespace {

using namespace UI;

class ListBoxTest : public WidgetFixture {
protected:
    ListBoxTest() {
        list.SetWindowRect(0, 0, 100, 72);
        list.Fill([this] {
            for (int i = 0; i < 100; ++i)
                list.InsertItem(String::FromInt(i));
        });
        list.SelectionChanged.Connect(list, [this](const std::optional<unsigned>& index) {
            // 999 stands for no selection; the rows filled in here end at 99.
            events += std::to_string(index.value_or(999)) + " ";
        });
        list.KeyStepped.Connect(list, [this](int step) { events += "by " + std::to_string(step) + " "; });
        list.ItemActivated.Connect(list, [this](unsigned index) { events += "!" + std::to_string(index); });
        list.ItemWheeled.Connect(list, [this](unsigned index, float notches) {
            events += std::to_string(index) + "~" + std::to_string(static_cast<int>(notches));
        });
    }

    void Click(unsigned row, unsigned modifiers = 0) {
        // Set on each click, so a modifier from an earlier click doesn't linger.
        platform.modifiers = modifiers;
        list.ClickItem(row);
    }

    std::vector<unsigned> GetSelected() const {
        std::vector<unsigned> selected;
        for (unsigned i = 0; i < list.GetRows().size(); ++i)
            if (list.GetRows()[i]->selected)
                selected.push_back(i);
        return selected;
    }

    std::string TakeEvents() { return std::exchange(events, ""); }

    std::string events;
    ListBox& list = *new ListBox(frame.get(), nullptr, "List");
};

using Rows = std::vector<unsigned>;

TEST_F(ListBoxTest, SelectsRowsByMouse) {
    Click(2);
    Click(2);
    EXPECT_EQ(TakeEvents(), "2 ");
    Click(1, InputFlag::Command);
    EXPECT_EQ(GetSelected(), Rows{1});
    list.selectsSeveral = true;
    Click(3, InputFlag::Command);
    EXPECT_EQ(GetSelected(), (Rows{1, 3}));
    // Shift selects from the row clicked last, 3, up to 0, which takes in row 2 as well.
    Click(0, InputFlag::Shift);
    EXPECT_EQ(GetSelected(), (Rows{0, 1, 2, 3}));
    Click(3, InputFlag::Command);
    EXPECT_EQ(GetSelected(), (Rows{0, 1, 2}));
    // Deselecting a row by Command-click still makes it the current one, and SelectionChanged
    // reports it.
    EXPECT_EQ(list.GetSelection(), 3u);
    EXPECT_EQ(TakeEvents(), "1 3 0 3 ");

    list.OnDoubleClick({5, 40}, 0);
    list.announcesItemWheel = true;
    constexpr unsigned both = InputFlag::Control | InputFlag::Shift;
    EXPECT_TRUE(list.OnScrollSteps({5, 5}, -240, both));
    EXPECT_TRUE(list.OnScrollSteps({5, 20}, -240, both));
    // Two events run together: !2 from the double click, as 40 / 18 falls in row 2, and 1~-2 from
    // the wheel over row 1. The turn over row 0 is taken but adds nothing.
    EXPECT_EQ(TakeEvents(), "!21~-2");
}

TEST_F(ListBoxTest, SelectsRowsByKey) {
    const auto press = [this](unsigned key) { return list.OnKeyDown(key, 0, false); };
    press(KeyCode::Down);
    press(KeyCode::Up);
    press(KeyCode::PageDown);
    // Up has no effect on row 0 and emits nothing. PageDown moves by the 72 / 18 = 4 rows in view.
    EXPECT_EQ(TakeEvents(), "0 by 1 4 by 4 ");
    // Row 4 ends at 5 * 18 = 90, which is 18 below the 72 in view.
    EXPECT_EQ(list.GetScrollView().GetScrollPosition().m_y, 18);
    EXPECT_TRUE(list.GetRows()[4]->IsVisible());
    EXPECT_FALSE(press(65));
    list.selectsSeveral = true;
    platform.modifiers = InputFlag::Shift;
    press(KeyCode::Down);
    EXPECT_EQ(GetSelected(), (Rows{4, 5}));
    list.readOnly = true;
    // A read-only list keeps its selection, but the key still scrolls.
    press(KeyCode::Home);
    EXPECT_EQ(list.GetSelection(), 5u);
    EXPECT_EQ(list.GetScrollView().GetScrollPosition().m_y, 0);
}

TEST_F(ListBoxTest, KeepsItsSelectionAmongNewRows) {
    list.SetSelectedIndex(1);
    list.InsertItem("new", 1);
    EXPECT_EQ(list.GetSelection(), 2u);
    EXPECT_EQ(list.FindItemByText("new"), 1u);
    list.SetProperty<int>("Cell Height", 0);
    // A cell height of 0 counts as 1, so 101 rows make 101 pixels.
    EXPECT_EQ(list.GetScrollView().GetContentSize().m_yHeight, 101);
    list.Clear();
    EXPECT_EQ(list.GetSelection(), std::nullopt);
    EXPECT_TRUE(list.GetScrollView().GetItems().empty());
    // Selecting, inserting and clearing from code emit no SelectionChanged.
    EXPECT_EQ(events, "");
}

TEST_F(ListBoxTest, MayBeDeletedByASlot) {
    // After this slot has run, list is a dangling reference, so the test may look only at events.
    list.SelectionChanged.Connect(*canvas, [this](const std::optional<unsigned>&) { delete &list; });
    list.OnMouseDown({5, 20}, 0);
    EXPECT_EQ(events, "1 ");
}

TEST_F(ListBoxTest, WritesNumbersAndColoursBehindItsTexts) {
    ListBoxItem& row = *list.InsertItem("Red");
    row.number = -3;
    row.swatchColor = 0x80FF0000;
    // The alpha is spelled out only if it isn't 0xFF.
    EXPECT_EQ(row.GetWholeText(), "Red: -3: 0xFF0000 (alpha: 0x80)");
    row.swatchColor = 0xFF00FF00;
    EXPECT_EQ(row.GetWholeText(), "Red: -3: 0x00FF00");

    list.SetWindowRect(0, 0, 200, 80);
    list.SetProperty<unsigned>("Color", 0xFF303030);
    // Rows 0 to 99 come from the fixture, so Red is 100, Switch 101 and Number 102. Scrolling to
    // the last brings all three into the picture.
    list.SetSelectedIndex(100);
    list.InsertItem("Switch")->AttachCheckBox(std::make_shared<Controller::BoolParamMemory>(true));
    list.InsertItem("Number")->AttachScrubText(
        std::make_shared<Controller::FloatParamMemory>("", 7, value_range<float>{0, 10}));
    list.EnsureItemVisible(102);
    DrawPictures("list-box", {200, 80});
}

} // namespace
