/*
 * Checks a pop-up button that puts a combo box into a Kelvane view. The fixture builds a canvas
 * with a font, a fake host and a window around both; Show puts the button into that window and
 * reads the items back. Data goes both ways: a controller's value moves the box's selection, and a
 * pick in the box goes to the controller's callback or parameter. The last test also opens the
 * list and checks pixels of both windows.
 */
#include "Kelvane/PopUpButton.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/FakeWindowSystem.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/InputMessages.h"
#include "Canvas/UI/Text/DefaultFont.h"
#include "Canvas/UI/Text/Font.h"
#include "Canvas/UI/Widgets/ComboBox/ComboBoxPopup.h"
#include "Controller/EnumParamMemory.h"
#include "Fennick/ComboBox.h"
#include "Kelvane/Window.h"
#include "Platform/Base/Clock.h"
#include "VyxBase/Util/ResourceRegistry.h"
#include "support/PictureFile.h"
#include "support/ProjectFolder.h"

#include <gmock/gmock.h>

namespace Kelvane {

namespace {

using testing::ElementsAre;
using P = PopUpButtonProperties::Controller;

// What a product shows as selected.
class Selection final : public ::Controller::ValueReporter<std::optional<int>> {
public:
    Connectable<const std::optional<int>&>& GetValueSignal() override { return changed; }

    std::optional<int> GetValue() const override { return value; }

    void Set(std::optional<int> newValue) {
        // Stored before the signal goes out, so a listener that calls GetValue gets the new value.
        value = newValue;
        changed(value);
    }

private:
    Signal<const std::optional<int>&> changed;
    std::optional<int> value;
};

class PopUpButtonTest : public testing::Test {
protected:
    PopUpButtonTest() {
        Util::ResourceRegistry::Instance().SetOverrideFolder(String(TestSupport::GetResourcesFolder()));
        UI::FontDescription description;
        description.path = String(TestSupport::GetResourcesFolder() + "/UI/fonts/Roboto-Regular.ttf");
        description.size = 12;
        description.antialias = description.rendererKind = 1;
        canvas->SetFont(0, std::make_shared<UI::Font>(canvas.get(), description));
        host->Create(nullptr, "", UI::Rect::At(0, 0, 200, 60), false, true, {}, false);
        window = std::make_shared<Window>(canvas, host);
        // The fixed place, 150 by 28 at (20, 15), is what the list and pixel positions in
        // DrawsButtonAndList are worked out from.
        button->GetFlex().SetFlexPosition(FlexPosition::Absolute);
        button->GetFlex().SetPosition(FlexEdge::Left, 20);
        button->GetFlex().SetPosition(FlexEdge::Top, 15);
        button->GetFlex().SetWidth(150);
        button->GetFlex().SetHeight(28);
    }

    // The registry is shared by the whole process, so the folder would otherwise stay set for
    // later tests.
    ~PopUpButtonTest() override { Util::ResourceRegistry::Instance().SetOverrideFolder(""); }

    // The texts of the items, and which one is selected.
    std::string Show() {
        // The first call puts the button into the window; later ones just read the box.
        if (!button->GetParent())
            window->GetContentView()->AddChild(button);
        const auto* box = button->GetComboBox();
        std::string shown;
        for (const String& item : box->GetItems())
            shown += item.GetBytes() + " ";
        return shown + (box->GetSelectedIndex() ? std::to_string(*box->GetSelectedIndex()) : "-");
    }

    // The system and the clock are declared first, so they are built before the canvas and the
    // windows and outlive them.
    FakeWindowSystem system;
    Platform::Clock::Manual clock;
    const std::shared_ptr<UI::Canvas> canvas =
        std::make_shared<UI::Canvas>("Test", 0, 0, String(), "UI/Layout", false, UI::FontCacheOptions{});
    const std::shared_ptr<FakeHostWindow> host =
        std::make_shared<FakeHostWindow>(canvas.get(), "Host", nullptr, nullptr);
    std::shared_ptr<Window> window;
    const std::shared_ptr<PopUpButton> button = MakeView<PopUpButton>();
};

TEST_F(PopUpButtonTest, ReportsPicksAndShowsWhatTheProductSays) {
    const auto selection = std::make_shared<Selection>();
    std::vector<int> picked;
    SetProperty<P>(*button,
                   CustomPopUpButtonController{.selectedIndex = selection,
                                               .onSelect = [&](int index) { picked.push_back(index); },
                                               .items = {"Hall", "Room", "Plate"},
                                               .defaultIndex = 1});
    EXPECT_EQ(button->GetFocusViewInDirection(false), nullptr);
    // The reporter holds no value yet, so nothing is selected; the default index doesn't fill in
    // for it.
    EXPECT_EQ(Show(), "Hall Room Plate -");
    selection->Set(2);
    EXPECT_EQ(Show(), "Hall Room Plate 2");
    // Three items allow 0 to 2. An index outside that shows no selection, not the nearest item or
    // the last valid one.
    selection->Set(5);
    selection->Set(-3);
    EXPECT_EQ(Show(), "Hall Room Plate -");
    selection->Set(0);
    button->GetComboBox()->Select(2);
    button->GetComboBox()->SelectDefault();
    // What the product set through Set isn't reported as a pick. SelectDefault is, with the
    // default index 1.
    EXPECT_THAT(picked, ElementsAre(2, 1));

    ::Controller::EnumParamMemory mode(1, {"A", "B"});
    SetProperty<P>(*button, &mode);
    EXPECT_EQ(Show(), "A B 1");
    selection->Set(0);
    // The new controller has replaced the first: the pick goes to mode, and picked stays at two
    // entries.
    button->GetComboBox()->Select(0);
    EXPECT_EQ(mode.GetValue(), 0u);
    EXPECT_EQ(picked.size(), 2u);
    SetProperty<P>(*button, std::nullopt);
    EXPECT_EQ(Show(), "-");
}

TEST_F(PopUpButtonTest, ChoosesWhereADragEnds) {
    ::Controller::EnumParamMemory mode(0, {"A", "B", "C"});
    SetProperty<P>(*button, &mode);
    Show();
    auto& box = *button->GetComboBox();
    box.SetWindowRect(0, 0, 150, 28);
    clock.Advance(1000);
    box.OnMouseDown({5, 5}, 0);
    EXPECT_EQ(host->GetFrame()->GetCaptureWindow(), &box);
    // With items 28 high from about y 28 on, (90 - 28) / 28 is 2.2, so the point lies in the item
    // with index 2, C.
    const UI::Point last{10, 90}; // in the list, which begins at the box's lower edge
    system.mouse = last + box.GetPosition();
    box.OnMouseMove(last, UI::InputFlag::LeftButton);
    EXPECT_TRUE(box.OnMouseUp(last, 0));
    EXPECT_EQ(mode.GetValue(), 2u);
    // The drag ended with the first release, so a second one isn't handled.
    EXPECT_FALSE(box.OnMouseUp(last, 0));
}

TEST_F(PopUpButtonTest, HandsItsLookToTheBox) {
    SetProperty<PopUpButtonProperties::BorderColor>(*button, Color{1, 0.5f, 0, 1});
    Show();
    auto& box = *button->GetComboBox();
    // The colour reaches the box as ARGB bytes: 0.5 * 255 is 127.5, rounded to 0x80.
    EXPECT_EQ(box.GetProperty<unsigned>("Border Color"), 0xFFFF8000);
    EXPECT_EQ(box.textMargin, 8);
    EXPECT_EQ(box.GetStyle().imageTextMargin, 5);
    EXPECT_EQ(box.GetStyle().fillColor, 0xFF222222);
    SetProperty<PopUpButtonProperties::LeftMargin>(*button, 3);
    SetProperty<PopUpButtonProperties::DrawButtonBorder>(*button, false);
    EXPECT_EQ(box.textMargin, 3);
    EXPECT_FALSE(box.drawsBorder);
    EXPECT_NE(button->GetFocusViewInDirection(false), nullptr);
}

TEST_F(PopUpButtonTest, DrawsButtonAndList) {
    const auto selection = std::make_shared<Selection>();
    selection->Set(1);
    SetProperty<P>(*button, CustomPopUpButtonController{.selectedIndex = selection,
                                                        .onSelect = [](int) {},
                                                        .items = {"Large Hall", "Chamber", "Plate", "Room"}});
    SetProperty<PopUpButtonProperties::BorderColor>(*button, Color::FromRGB(0x4A4F57));
    Show();
    auto& box = *button->GetComboBox();
    box.itemDividers[1] = true;
    box.itemEnabled[3] = false;
    host->GetFrame()->contentReady = true;
    host->GetFrame()->RenderNow({0, 199, 0, 59});
    EXPECT_EQ(box.GetWidth(), 150);
    clock.Advance(1000);
    box.OnMouseDown({5, 5}, 0);
    // The press has opened the list in a host window of its own, the latest one made.
    auto* list = system.hostWindows.back();
    // The list is as wide as the button and starts at 15 + 28 - 1 = 42, so it covers the button's
    // bottom row. Its height is that of four items of 28.
    EXPECT_EQ(list->GetWindowRect(), UI::Rect::At(20, 42, 150, 4 * 28));
    list->GetFrame()->RenderNow(UI::Rect::At({}, list->GetFrame()->GetSize()));
    for (auto* shown : {host.get(), list}) {
        const auto buffer = shown->GetDrawContext()->GetPixelBuffer();
        TestSupport::WritePicture(
            shown == list ? "popuplist" : "popupbutton",
            {buffer->GetPixels(), buffer->GetWidth(), buffer->GetHeight(), buffer->GetStride()});
        // Divider 1 lies below the second item, at 2 * 28 = 56, and the button's top edge is at
        // 15. Both are drawn in the border colour.
        const int line = shown == list ? 56 : 15; // the list's divider, and the button's border
        EXPECT_EQ(buffer->GetRow(line)[20] & 0xFFFFFF, 0x4A4F57u);
    }
}

} // namespace

} // namespace Kelvane
