#include "Canvas/UI/Widgets/ComboBox/ComboBox.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/FakeWindowSystem.h"
#include "Canvas/UI/Text/Font.h"
#include "Canvas/UI/Widgets/ComboBox/ComboBoxPopup.h"
#include "Canvas/UI/Widgets/Scrolling/ScrollBar.h"
#include "Canvas/UI/Widgets/Scrolling/ScrollView.h"
#include "Canvas/UI/Widgets/Texts/Text.h"
#include "Controller/EnumParamMemory.h"
#include "Platform/Base/Clock.h"
#include "support/PictureFile.h"
#include "support/ProjectFolder.h"

#include <gmock/gmock.h>

namespace {

using namespace UI;
using testing::ElementsAre;

constexpr unsigned returnKey = 13, escapeKey = 27, upKey = 38, downKey = 40, enterKey = 4096;

class ComboBoxTest : public testing::Test {
protected:
    ComboBoxTest() {
        FontDescription description;
        description.path = String(TestSupport::GetResourcesFolder() + "/UI/fonts/Roboto-Regular.ttf");
        description.size = 12;
        description.antialias = description.rendererKind = 1;
        canvas->SetFont(0, std::make_shared<Font>(canvas.get(), description));
        host.Create(nullptr, "", Rect::At(100, 100, 300, 200), false, true, {}, false);
        box = std::make_unique<ComboBox>(host.GetFrame(), nullptr, "Box");
        box->SetWindowRect(100, 20, 80, 20);
        box->SetItems({"Hall", "Chamber", "Plate"});
        box->SelectionChanged.Connect(*canvas, [this] { events += "changed "; });
        box->IndexSelected.Connect(*canvas,
                                   [this](unsigned index) { events += std::to_string(index) + " "; });
        box->SelectionCommitted.Connect(*canvas, [this] { events += "committed "; });
        box->GetUndoSignal().Connect(*canvas, [this](const String& text) { events += text.GetBytes(); });
    }

    ComboBoxPopup& GetList() const { return *box->GetPopup(); }

    FakeHostWindow& GetListWindow() const { return *system.hostWindows.back(); }

    std::string TakeEvents() { return std::exchange(events, ""); }

    // The list lies 21 points below the box; the mouse counts in the box.
    void Drag(Point to) {
        system.mouse = to + box->GetPosition() + host.GetPosition();
        box->OnMouseMove(to, InputFlag::LeftButton);
    }

    void OpenByClick() {
        clock.Advance(1000);
        box->OnMouseDown({5, 5}, 0);
        box->OnMouseUp({5, 5}, 0);
    }

    FakeWindowSystem system;
    Platform::Clock::Manual clock;
    const std::shared_ptr<Canvas> canvas =
        std::make_shared<Canvas>("Test", 0, 0, String(), "UI/Layout", false, FontCacheOptions{});
    FakeHostWindow host{canvas.get(), "Host", nullptr, nullptr};
    std::unique_ptr<ComboBox> box;
    std::string events;
};

TEST_F(ComboBoxTest, TellsTheUsersChoicesOnly) {
    box->SetSelectedIndex(2);
    box->SetSelectedIndex(7);
    EXPECT_EQ(box->GetSelectedIndex(), 2u);
    EXPECT_EQ(TakeEvents(), "");
    box->SetProperty<String>("UndoPrefix", "Mode");
    box->OnKeyDown(downKey, 0, false);
    EXPECT_EQ(TakeEvents(), "changed 0 committed Mode: Hall");
    box->OnKeyDown(upKey, 0, false);
    EXPECT_EQ(TakeEvents(), "changed 2 committed Mode: Plate");
    EXPECT_FALSE(box->OnKeyDown(returnKey, 0, false));

    box->SetItems({"Hall large", "Hall", "Plate"});
    EXPECT_FALSE(box->GetSelectedIndex());
    EXPECT_TRUE(box->SelectItemByText("hall"));
    EXPECT_EQ(box->GetSelectedIndex(), 1u);
    EXPECT_TRUE(box->SelectItemByText("LATE"));
    EXPECT_FALSE(box->SelectItemByText("room"));
    TakeEvents();
    box->SetDefaultIndex(1);
    box->SelectDefault();
    box->SelectDefault();
    EXPECT_EQ(TakeEvents(), "changed 1 committed Mode: Hall");
}

TEST_F(ComboBoxTest, FollowsItsParameter) {
    Controller::EnumParamMemory size(3, {2, 5}, {"Small", "Medium", "Large", "Huge"});
    Controller::EnumParamMemory other(0, {"A", "B"});
    box->SetController(&size);
    EXPECT_THAT(box->GetItems(), ElementsAre("Small", "Medium", "Large", "Huge"));
    size.Set(4);
    EXPECT_EQ(box->GetSelectedIndex(), 2u);
    EXPECT_EQ(TakeEvents(), "");
    box->Select(3);
    EXPECT_EQ(size.GetValue(), 5u);
    box->SelectDefault();
    EXPECT_EQ(size.GetValue(), 3u);
    size.SetDefault(2);
    box->SelectDefault();
    EXPECT_EQ(size.GetValue(), 2u);

    box->SetController(&other);
    size.Set(4); // no longer heard
    size.SetDefault(5);
    EXPECT_EQ(box->GetSelectedIndex(), 0u);
    box->SelectDefault();
    EXPECT_EQ(box->GetSelectedIndex(), 0u);
    box->SetController(nullptr);
    EXPECT_THAT(box->GetItems(), ElementsAre());
}

TEST_F(ComboBoxTest, OpensItsListBelowAndChoosesByClickOrDrag) {
    OpenByClick();
    ASSERT_TRUE(box->IsPopupOpen());
    EXPECT_TRUE(GetListWindow().IsVisible());
    EXPECT_TRUE(box->suppressToolTip);
    EXPECT_EQ(GetListWindow().GetWindowRect(), Rect::At(200, 141, 80, 60));
    GetList().OnMouseDown({5, 25}, 0);
    EXPECT_EQ(TakeEvents(), "changed 1 committed ");
    EXPECT_FALSE(GetListWindow().IsVisible());
    EXPECT_FALSE(box->suppressToolTip);

    clock.Advance(1000);
    box->OnMouseDown({5, 5}, 0);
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

TEST_F(ComboBoxTest, ClosesWhenItsKeysOrItemsGo) {
    OpenByClick();
    GetListWindow().ResignedKey();
    EXPECT_FALSE(box->IsPopupOpen());
    box->OnMouseDown({5, 5}, 0); // the press that took the keys
    EXPECT_FALSE(box->IsPopupOpen());
    OpenByClick();
    box->SetItems({"Hall", "Chamber", "Plate"});
    EXPECT_TRUE(box->IsPopupOpen());
    box->SetItems({"Other"});
    EXPECT_FALSE(box->IsPopupOpen());
    OpenByClick();
    host.DetachNativeWindow();
    EXPECT_FALSE(box->IsPopupOpen());
    host.Create(nullptr, "", Rect::At(100, 100, 300, 200), false, true, {}, false);
    OpenByClick();
    EXPECT_TRUE(box->IsPopupOpen());
    box.reset();
}

TEST_F(ComboBoxTest, SelectsOnHoverUntilItIsDismissed) {
    box->SetSelectedIndex(2);
    box->SetProperty<bool>("Select On Hover", true);
    const auto hover = [this] {
        OpenByClick();
        system.mouse = host.GetPosition() + box->GetPosition() + Point{20, 20};
        GetList().OnMouseMove({5, 5}, 0);
        EXPECT_EQ(box->GetSelectedIndex(), 0u);
    };
    hover();
    GetListWindow().ResignedKey();
    EXPECT_EQ(box->GetSelectedIndex(), 2u);
    EXPECT_EQ(TakeEvents(), "changed 0 committed changed 2 committed ");
    hover();
    GetList().OnKeyDown(escapeKey, 0, false);
    EXPECT_EQ(box->GetSelectedIndex(), 0u);

    box->OnKeyDown(enterKey, 0, false);
    GetList().OnKeyDown(upKey, 0, false);
    EXPECT_EQ(GetList().GetHighlight(), 2u);
    GetList().OnKeyDown(returnKey, 0, false);
    EXPECT_EQ(box->GetSelectedIndex(), 2u);
    EXPECT_FALSE(box->IsPopupOpen());
}

TEST_F(ComboBoxTest, SurvivesSlotsThatDeleteIt) {
    OpenByClick();
    box->IndexSelected.Connect(*canvas, [this](unsigned) { box.reset(); });
    GetList().OnMouseDown({5, 25}, 0);
    EXPECT_EQ(box, nullptr);
}

TEST_F(ComboBoxTest, DrawsBoxAndList) {
    auto shown = std::make_unique<ComboBox>(host.GetFrame(), nullptr, "Shown", "Mode");
    shown->SetWindowRect(60, 60, 90, 20);
    shown->itemColors = {0xFFE0503C, 0xFF3C9DE0, 0xFF50C878};
    std::vector<String> items = {"Hall", "Chamber", "Plate"};
    for (int i = 0; i < 6; ++i)
        items.push_back(String("Room %1").Arg(String::FromInt(i)));
    shown->SetItems(items);
    shown->SetSelectedIndex(1);
    shown->OnMouseDown({5, 5}, 0);
    EXPECT_EQ(shown->GetLabel()->GetRect().right, 56);
    EXPECT_TRUE(shown->GetPopupScrollView()->GetVerticalBar()->IsVisible());
    for (auto* window : {&host, &GetListWindow()}) {
        window->GetFrame()->contentReady = true;
        window->GetFrame()->RenderNow(Rect::At({}, window->GetFrame()->GetSize()));
        const auto buffer = window->GetDrawContext()->GetPixelBuffer();
        TestSupport::WritePicture(
            window == &host ? "combobox" : "combolist",
            {buffer->GetPixels(), buffer->GetWidth(), buffer->GetHeight(), buffer->GetStride()});
    }
}

} // namespace
