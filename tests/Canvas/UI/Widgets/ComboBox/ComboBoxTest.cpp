/*
 * Tests a combo box and its popup list by calling their mouse and key handlers directly, on a fake
 * host window with made-up displays and a clock moved by hand. The fixture writes the box's
 * signals into one string in the order they arrive, and TakeEvents empties it, so silence can be
 * checked as well as order. The box opens the list in a host window of its own, and choices made
 * there come back as the box's selection and, when bound, as the parameter's value.
 */
#include "Canvas/UI/Widgets/ComboBox/ComboBox.h"

#include "Canvas/UI/KeyCode.h"
#include "Canvas/UI/Widgets/ComboBox/ComboBoxPopup.h"
#include "Canvas/UI/Widgets/Scrolling/ScrollBar.h"
#include "Canvas/UI/Widgets/Scrolling/ScrollView.h"
#include "Canvas/UI/Widgets/Texts/Text.h"
#include "Canvas/UI/Widgets/WidgetFixture.h"
#include "Controller/EnumParamMemory.h"
#include "Platform/Base/Clock.h"

#include <gmock/gmock.h>

namespace {

using namespace UI;
using testing::ElementsAre;

class ComboBoxTest : public WidgetFixture {
protected:
    ComboBoxTest() {
        host.Create(nullptr, "", Rect::At(100, 100, 300, 200), false, true, {}, false);
        box = std::make_unique<ComboBox>(host.GetFrame(), nullptr, "Box");
        // With the host at 100, 100 the box begins at 200, 120 on the screen, the base for the
        // list positions expected below.
        box->SetWindowRect(100, 20, 80, 20);
        box->SetItems({"Hall", "Chamber", "Plate"});
        box->SelectionChanged.Connect(*canvas, [this] { events += "changed "; });
        box->IndexSelected.Connect(*canvas,
                                   [this](unsigned index) { events += std::to_string(index) + " "; });
        box->SelectionCommitted.Connect(*canvas, [this] { events += "committed "; });
        box->GetUndoSignal().Connect(*canvas, [this](const String& text) { events += text.GetBytes(); });
    }

    ComboBoxPopup& GetList() const { return *box->GetPopup(); }

    // Takes the newest host window, which is the list's once the box has opened it.
    FakeHostWindow& GetListWindow() const { return *platform.hostWindows.back(); }

    std::string TakeEvents() { return std::exchange(events, ""); }

    // Points are in the box; the list begins 21 points below the top of the box.
    void Drag(Point to) {
        // The box gets the point in its own coordinates and the platform the same place on the
        // screen. {10, 65} becomes {210, 185}, which is 44 below the top of the list at 141 and so
        // in row 2, as rows are 20 high.
        platform.mouse = to + box->GetPosition() + host.GetPosition();
        box->OnMouseMove(to, InputFlag::LeftButton);
    }

    void OpenByClick() {
        // A press right after the list has closed does not open it again, so some time has to pass
        // first.
        clock.Advance(1000);
        box->OnMouseDown({5, 5}, 0);
        box->OnMouseUp({5, 5}, 0);
    }

    Platform::Clock::Manual clock;
    FakeHostWindow host{canvas.get(), "Host", nullptr, nullptr};
    // Declared after host, so the box is destroyed before the frame it lives in. Some tests reset
    // it earlier.
    std::unique_ptr<ComboBox> box;
    std::string events;
};

TEST_F(ComboBoxTest, TellsTheUsersChoicesOnly) {
    box->SetSelectedIndex(2);
    // There are three items, so 7 is out of range and the selection stays at 2.
    box->SetSelectedIndex(7);
    EXPECT_EQ(box->GetSelectedIndex(), 2u);
    EXPECT_EQ(TakeEvents(), "");
    box->SetProperty<String>("UndoPrefix", "Mode");
    // Down from the last item goes round to the first, and Up from there back to the last. Unlike
    // SetSelectedIndex, the keys count as the user's choice and are reported.
    box->OnKeyDown(KeyCode::Down, 0, false);
    EXPECT_EQ(TakeEvents(), "changed 0 committed Mode: Hall");
    box->OnKeyDown(KeyCode::Up, 0, false);
    EXPECT_EQ(TakeEvents(), "changed 2 committed Mode: Plate");
    EXPECT_FALSE(box->OnKeyDown(KeyCode::Return, 0, false));

    box->SetItems({"Hall large", "Hall", "Plate"});
    EXPECT_FALSE(box->GetSelectedIndex());
    // An item equal to the text, ignoring case, wins over an earlier one that merely contains it.
    // Without such an item a part is enough, as "LATE" finds "Plate".
    EXPECT_TRUE(box->SelectItemByText("hall"));
    EXPECT_EQ(box->GetSelectedIndex(), 1u);
    EXPECT_TRUE(box->SelectItemByText("LATE"));
    EXPECT_FALSE(box->SelectItemByText("room"));
    TakeEvents();
    box->SetDefaultIndex(1);
    box->SelectDefault();
    // The default is already selected, so the second call adds nothing to the events.
    box->SelectDefault();
    EXPECT_EQ(TakeEvents(), "changed 1 committed Mode: Hall");
}

TEST_F(ComboBoxTest, FollowsItsParameter) {
    // The values run from 2 to 5 and the indices from 0, so index = value - 2: setting 4 selects
    // index 2, and selecting index 3 sets 5.
    Controller::EnumParamMemory size(3, {2, 5}, {"Small", "Medium", "Large", "Huge"});
    Controller::EnumParamMemory other(0, {"A", "B", "C", "D", "E"});
    box->SetController(&size);
    EXPECT_THAT(box->GetItems(), ElementsAre("Small", "Medium", "Large", "Huge"));
    size.Set(4);
    EXPECT_EQ(box->GetSelectedIndex(), 2u);
    // Changes from the parameter's side are followed silently.
    EXPECT_EQ(TakeEvents(), "");
    box->Select(3);
    EXPECT_EQ(size.GetValue(), 5u);
    box->SelectDefault();
    EXPECT_EQ(size.GetValue(), 3u);
    size.SetDefault(2);
    box->SelectDefault();
    EXPECT_EQ(size.GetValue(), 2u);

    box->SetController(&other);
    size.Set(4); // no longer followed
    // A new default from the old parameter must not reach the box either, which the SelectDefault
    // below checks.
    size.SetDefault(5);
    EXPECT_EQ(box->GetSelectedIndex(), 0u);
    box->SelectDefault();
    EXPECT_EQ(box->GetSelectedIndex(), 0u);
    box->SetController(nullptr);
    // Unbinding takes away the items that came from the parameter.
    EXPECT_THAT(box->GetItems(), ElementsAre());
}

TEST_F(ComboBoxTest, OpensItsListBelowAndChoosesByClickOrDrag) {
    OpenByClick();
    ASSERT_TRUE(box->IsPopupOpen());
    EXPECT_TRUE(GetListWindow().IsVisible());
    EXPECT_TRUE(box->suppressToolTip);
    // The list starts 21 below the box's top, 120 + 21 = 141, is as wide as the box, and has 3
    // rows of 20.
    EXPECT_EQ(GetListWindow().GetWindowRect(), Rect::At(200, 141, 80, 60));
    // The list chooses on the press, without waiting for the release. y = 25 is in row 1.
    GetList().OnMouseDown({5, 25}, 0);
    EXPECT_EQ(TakeEvents(), "changed 1 committed ");
    EXPECT_FALSE(GetListWindow().IsVisible());
    EXPECT_FALSE(box->suppressToolTip);

    clock.Advance(1000);
    box->OnMouseDown({5, 5}, 0);
    // Such a small move within the box still counts as a click, so the release leaves the list
    // open.
    Drag({6, 5});
    box->OnMouseUp({6, 5}, 0);
    EXPECT_TRUE(box->IsPopupOpen());
    box->OnMouseDown({5, 5}, 0); // closes it
    EXPECT_FALSE(box->IsPopupOpen());
    box->OnMouseUp({5, 5}, 0);
    EXPECT_EQ(TakeEvents(), "");

    clock.Advance(1000);
    box->OnMouseDown({5, 5}, 0);
    Drag({10, 65});
    EXPECT_EQ(GetList().GetHighlight(), 2u);
    box->OnMouseUp({10, 65}, 0);
    EXPECT_EQ(TakeEvents(), "changed 2 committed ");
    EXPECT_FALSE(box->IsPopupOpen());
}

TEST_F(ComboBoxTest, OpensItsListOnTheScreen) {
    // The bounds are left, right, top and bottom, with the last pixel included.
    platform.displays = {{0, 999, 0, 999}, {1000, 1999, 0, 499}};
    const auto open = [this](int x, int y) {
        host.SetWindowRect(x, y, 300, 200);
        OpenByClick();
        const Rect place = GetListWindow().GetWindowRect();
        // Closed here, because the next click would otherwise close the list and not open it.
        GetList().Close();
        return place;
    };
    EXPECT_EQ(open(800, 0), Rect::At(900, 41, 80, 60));
    // The box begins at 950, and a list 80 wide would reach 1030, so it moves left to end at 1000.
    EXPECT_EQ(open(850, 0), Rect::At(920, 41, 80, 60));
    // Below the box the list would span 971 to 1031, past the display's end, so it goes above: 951
    // - 60 = 891.
    EXPECT_EQ(open(0, 930), Rect::At(100, 891, 80, 60));
    EXPECT_EQ(open(1200, 465), Rect::At(1300, 426, 80, 60)); // the list would begin below the display
}

TEST_F(ComboBoxTest, ClosesWhenItsKeysOrItemsGo) {
    OpenByClick();
    GetListWindow().ResignedKey();
    EXPECT_FALSE(box->IsPopupOpen());
    box->OnMouseDown({5, 5}, 0); // the press that took the keyboard focus
    EXPECT_FALSE(box->IsPopupOpen());
    OpenByClick();
    box->SetItems({"Hall", "Chamber", "Plate"});
    // Setting equal items again keeps the list open, and different ones close it.
    EXPECT_TRUE(box->IsPopupOpen());
    box->SetItems({"Other"});
    EXPECT_FALSE(box->IsPopupOpen());
    OpenByClick();
    host.DetachNativeWindow();
    EXPECT_FALSE(box->IsPopupOpen());
    host.Create(nullptr, "", Rect::At(100, 100, 300, 200), false, true, {}, false);
    OpenByClick();
    EXPECT_TRUE(box->IsPopupOpen());
    // Destroys the box while its list is still open.
    box.reset();
}

TEST_F(ComboBoxTest, SelectsOnHoverUntilItIsDismissed) {
    box->SetSelectedIndex(2);
    box->SetProperty<bool>("Select On Hover", true);
    const auto hover = [this] {
        OpenByClick();
        platform.mouse = host.GetPosition() + box->GetPosition() + Point{20, 20};
        GetList().OnMouseMove({5, 5}, 0);
        EXPECT_EQ(box->GetSelectedIndex(), 0u);
    };
    hover();
    GetListWindow().ResignedKey();
    // Hovering has already selected and reported item 0. Losing the keyboard focus takes that
    // back, and the return to 2 is reported like any other change.
    EXPECT_EQ(box->GetSelectedIndex(), 2u);
    EXPECT_EQ(TakeEvents(), "changed 0 committed changed 2 committed ");
    hover();
    GetList().OnKeyDown(KeyCode::Escape, 0, false);
    // Escape closes the list but keeps the hovered choice, unlike the loss of focus above.
    EXPECT_EQ(box->GetSelectedIndex(), 0u);

    box->OnKeyDown(KeyCode::Enter, 0, false);
    EXPECT_TRUE(box->IsPopupOpen());
    GetList().OnKeyDown(KeyCode::Up, 0, false);
    // Up from item 0 goes round to the last of the three.
    EXPECT_EQ(GetList().GetHighlight(), 2u);
    GetList().OnKeyDown(KeyCode::Up, 0, false);
    EXPECT_EQ(GetList().GetHighlight(), 1u);
    GetList().OnKeyDown(KeyCode::Down, 0, false);
    GetList().OnKeyDown(KeyCode::Return, 0, false);
    EXPECT_EQ(box->GetSelectedIndex(), 2u);
    EXPECT_FALSE(box->IsPopupOpen());

    // The drag ends beside the list, or the box leaves its frame while the mouse is over the list.
    const auto dragThroughFirst = [this] {
        clock.Advance(1000);
        box->OnMouseDown({5, 5}, 0);
        // 25 in the box is 4 below the top of the list, so this is its first row.
        Drag({10, 25});
        EXPECT_EQ(box->GetSelectedIndex(), 0u);
    };
    dragThroughFirst();
    // The height would fit row 1, but x is past the list's width of 80, so the release chooses
    // nothing and the hovered item is given up.
    Drag({300, 45});
    box->OnMouseUp({300, 45}, 0);
    EXPECT_EQ(box->GetSelectedIndex(), 2u);
    EXPECT_FALSE(box->IsPopupOpen());
    dragThroughFirst();
    box->SetParent(nullptr, nullptr);
    EXPECT_EQ(box->GetSelectedIndex(), 2u);
    EXPECT_FALSE(box->IsPopupOpen());
    box->SetParent(nullptr, host.GetFrame());

    // As a screen reader does it.
    OpenByClick();
    GetList().ChooseItem(1);
    GetList().Close();
    // An item chosen outright survives the closing, even with selection on hover turned on.
    EXPECT_EQ(box->GetSelectedIndex(), 1u);
}

TEST_F(ComboBoxTest, ScrollsToWhatTheKeysChoose) {
    box->SetItems(std::vector<String>(20, "Hall"));
    OpenByClick();
    GetList().OnKeyDown(KeyCode::Down, 0, false);
    GetList().OnKeyDown(KeyCode::Up, 0, false); // to the last one
    // Twenty rows of 20 make 400, and 150 of them are visible, so showing the last row means
    // scrolling to 250.
    EXPECT_EQ(box->GetPopupScrollView()->GetScrollPosition().m_y, 20 * 20 - 150);
}

TEST_F(ComboBoxTest, ShowsItsLabelOnlyWithItself) {
    box->Hide();
    // The label gets its text while the box is hidden and must not appear before it.
    box->SetProperty<String>("Label Text", "Mode");
    EXPECT_FALSE(box->GetLabel()->IsVisible());
    box->Show();
    EXPECT_TRUE(box->GetLabel()->IsVisible());
}

TEST_F(ComboBoxTest, SurvivesSlotsThatDeleteIt) {
    OpenByClick();
    // Deletes the box, and its list with it, while the list is still inside OnMouseDown. Neither
    // may use its members once the signal has been emitted.
    box->IndexSelected.Connect(*canvas, [this](unsigned) { box.reset(); });
    GetList().OnMouseDown({5, 25}, 0);
    EXPECT_EQ(box, nullptr);
}

TEST_F(ComboBoxTest, DrawsBoxAndList) {
    auto shown = std::make_unique<ComboBox>(host.GetFrame(), nullptr, "Shown", "Mode");
    shown->SetWindowRect(60, 60, 90, 20);
    shown->itemColors = {0xFFE0503C, 0xFF3C9DE0, 0xFF50C878};
    std::vector<String> items = {"Hall", "Chamber", "Plate"};
    // Makes nine items, 180 high, which is more than the list shows at once, so the scroll bar has
    // to appear.
    for (int i = 0; i < 6; ++i)
        items.push_back(String("Room %1").Arg(String::FromInt(i)));
    shown->SetItems(items);
    shown->SetSelectedIndex(1);
    shown->OnMouseDown({5, 5}, 0);
    // The label ends 4 to the left of the box, which begins at 60.
    EXPECT_EQ(shown->GetLabel()->GetRect().right, 56);
    EXPECT_TRUE(shown->GetPopupScrollView()->GetVerticalBar()->IsVisible());
    Frame& list = *GetListWindow().GetFrame();
    list.contentReady = true;
    // Draws the whole list at once, so that the pixel buffer is filled before it is read.
    list.RenderNow(Rect::At({}, list.GetSize()));
    const auto buffer = GetListWindow().GetDrawContext()->GetPixelBuffer();
    // A pixel near the top left corner falls in the first row and must have that item's colour.
    EXPECT_EQ(buffer->GetRow(8)[8], shown->itemColors[0]);
    TestSupport::WritePicture(
        "combolist", {buffer->GetPixels(), buffer->GetWidth(), buffer->GetHeight(), buffer->GetStride()});
}

} // namespace
