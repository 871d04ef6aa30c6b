/*
 * Operates the palette editor through its list, buttons and colour dialog and checks the canvas's
 * palette, the saved settings and the clipboard. The palette is filled before the editor is made,
 * because that state is what the editor's resets return to. Changes reach the palette at once,
 * while windows are refreshed later from the run loop, which here advances only when a test steps
 * it.
 */
#include "Canvas/UI/Design/PaletteEditor.h"

#include "Canvas/UI/Design/PaletteStore.h"
#include "Canvas/UI/Widgets/Buttons/CheckBox.h"
#include "Canvas/UI/Widgets/Buttons/SimplePushButton.h"
#include "Canvas/UI/Widgets/Entry/SimpleEdit.h"
#include "Canvas/UI/Widgets/Lists/ListBox.h"
#include "Canvas/UI/Widgets/Texts/Text.h"
#include "Canvas/UI/Widgets/WidgetFixture.h"
#include "Platform/Base/RunLoop.h"
#include "VyxBase/Util/Clipboard.h"
#include "VyxBase/Util/ConfigFile.h"

#include <thread>

namespace UI {

namespace {

using namespace std::chrono_literals;

// Pixels are ARGB with the alpha in the top byte.
constexpr std::uint32_t red = 0xFFFF0000, blue = 0xFF0000FF, green = 0xFF00FF00;

// Counts the calls by which a window is told to take up a changed palette.
class CountingWindow final : public Window {
public:
    using Window::Window;

    void ApplyAppearance() override { ++refreshCount; }

    int refreshCount = 0;
};

class PaletteEditorTest : public WidgetFixture {
protected:
    PaletteEditorTest() {
        // Saved entries outlive a canvas, so they are removed before the editor is made and again
        // at the end; otherwise one test's colours would show up in another.
        PaletteStore::Remove(*canvas->GetSettings());
        // Button and Edge share one colour, and "a" differs from them by its alpha alone. Ground
        // is both a colour and an alpha, which tests that a name is listed once.
        palette.colors = {{"Button", red}, {"Edge", red}, {"Ground", blue}, {"a", 0x80FF0000}};
        palette.alphas = {{"Ground", 7}, {"Shade", 200}};
        palette.switches = {{"Flat", true}};
        palette.integers = {{"Margin", 4}};
        frame->SetFrameRectFromHost(Rect::At(0, 0, 410, 400));
        editor = new PaletteEditor(*frame, canvas->GetSettings());
        editor->SetWindowRect(0, 0, 410, 400);
        list = Find<ListBox>("Color ListBox");
    }

    ~PaletteEditorTest() override { PaletteStore::Remove(*canvas->GetSettings()); }

    template <typename T>
    T* Find(const char* name) const {
        for (Window* child : editor->GetChildren())
            if (child->GetName() == name)
                return dynamic_cast<T*>(child);
        return nullptr;
    }

    SimplePushButton& GetButton(const char* name) const { return *Find<SimplePushButton>(name); }

    void Click(const char* button) const { GetButton(button).SimulateClick(); }

    // The name must be in the list at the moment: a search that hides it leaves nothing to
    // dereference.
    ListBoxItem& GetRow(const char* name) const { return *list->GetRows().at(*list->FindItemByText(name)); }

    void Select(const char* name) const { list->ClickItem(*list->FindItemByText(name)); }

    Names GetNames(bool onlySelected = false) const {
        Names names;
        for (const auto& row : list->GetRows())
            if (row->selected || !onlySelected)
                names.push_back(row->text.GetBytes());
        return names;
    }

    // The picker of the colour dialog, which this opens.
    ColorPicker& GetPicker() const {
        // Every call clicks the button again, so it must be enabled, which takes a selected
        // colour. While the dialog is open a further click does not lose the colours that
        // cancelling restores.
        Click("Color Set PushButton");
        for (Frame* shown : canvas->GetFrames())
            if (auto* picker = dynamic_cast<ColorPicker*>(shown->GetRootWindow()))
                return *picker;
        throw std::logic_error("No colour picker");
    }

    Platform::RunLoop::Manual loop;
    Palette& palette = canvas->GetPalette();
    PaletteEditor* editor;
    ListBox* list;
};

} // namespace

TEST_F(PaletteEditorTest, ListsEachNameOnce) {
    // The order is by character code, so the lower-case "a" follows all the capitals.
    EXPECT_EQ(GetNames(), (Names{"Button", "Edge", "Flat", "Ground", "Margin", "Shade", "a"}));
    EXPECT_EQ(GetRow("Ground").swatchColor, blue);
    // The search ignores case and looks anywhere in a name: "A" finds Flat and Margin but not
    // Button, Edge or Ground.
    Find<SimpleEdit>("Search Edit")->SetText("A");
    EXPECT_EQ(GetNames(), (Names{"Flat", "Margin", "Shade", "a"}));
    Find<SimpleEdit>("Search Edit")->SetText("");
    Select("Edge");
    DrawPictures("PaletteEditor", {410, 400}, 0xFFBBBBBB);
}

TEST_F(PaletteEditorTest, SelectsIdenticalColors) {
    const auto& count = *Find<Text>("Num Colors Label");
    Select("Edge");
    // Button comes along because its colour is the same; "a" does not, as its alpha is 0x80 and
    // not 0xFF.
    EXPECT_EQ(GetNames(true), (Names{"Button", "Edge"}));
    EXPECT_EQ(count.GetText(), "2 colors selected");
    // Shade has only an alpha, so there is no colour to count or to set, yet it can be reset.
    Select("Shade");
    EXPECT_EQ(count.GetText(), "");
    EXPECT_FALSE(GetButton("Color Set PushButton").IsEnabled());
    EXPECT_TRUE(GetButton("Color Reset PushButton").IsEnabled());
    Find<CheckBox>("Auto-Select Similar CheckBox")->SetChecked(false);
    Select("Edge");
    EXPECT_EQ(GetNames(true), Names{"Edge"});
}

TEST_F(PaletteEditorTest, ChangesTheSelectedColorsByTheDialog) {
    Select("Edge");
    GetPicker();
    // Selecting alone changes nothing, although it sets the picker.
    list->GetRows()[*list->FindItemByText("Ground")]->selected = true;
    // The row was marked directly, without a click, so the signal has to be sent by hand for the
    // editor to notice.
    list->SelectionChanged.Emit(0);
    EXPECT_EQ(palette.colors["Edge"], red);
    EXPECT_EQ(palette.colors["Ground"], blue);

    GetPicker().SetColor(green, true);
    EXPECT_EQ(palette.colors["Edge"], green);
    EXPECT_EQ(palette.colors["Ground"], green);
    EXPECT_EQ(palette.colors["a"], 0x80FF0000);
    // Cancelling gives each colour its own earlier value back, red for Edge and blue for Ground,
    // including the one that was selected after the dialog had opened.
    GetPicker().cancelled.Emit();
    EXPECT_EQ(palette.colors["Edge"], red);
    EXPECT_EQ(GetRow("Ground").swatchColor, blue);

    GetPicker().SetColor(green, true);
    GetPicker().accepted.Emit();
    // Once accepted, the green is final and a later cancel no longer takes it back.
    GetPicker().cancelled.Emit();
    EXPECT_EQ(palette.colors["Ground"], green);
    Click("Color Reset PushButton");
    EXPECT_EQ(palette.colors["Ground"], blue);
}

TEST_F(PaletteEditorTest, SavesLoadsAndResets) {
    Select("Ground");
    GetPicker().SetColor(green, true);
    palette.integers["Margin"] = 1 << 30;
    Click("Save PushButton");
    GetPicker().SetColor(red, true);
    palette.alphas["Shade"] = 1;
    Click("Load PushButton");
    EXPECT_EQ(GetRow("Ground").swatchColor, green);
    // Loading also ends the change in progress. Otherwise this cancel would put back the colour
    // from before the dialog over the loaded one.
    GetPicker().cancelled.Emit();
    EXPECT_EQ(palette.colors["Ground"], green);
    EXPECT_EQ(palette.alphas["Shade"], 200);
    EXPECT_EQ(palette.integers["Margin"], 1 << 30);
    palette.integers["Margin"] = 5;
    Click("Reset PushButton");
    EXPECT_EQ(palette.colors["Ground"], blue);
    // The saved entries are gone, but the switch itself remains in the settings.
    EXPECT_TRUE(canvas->GetSettings()->GetValueNames("Palette") ==
                std::vector<String>{"CustomPaletteEnable"});
}

TEST_F(PaletteEditorTest, FindsSavedEntriesAtTheNextStart) {
    Click("Save PushButton");
    // Has the same name as the fixture's canvas and so finds the same settings, as a new start of
    // the program would.
    const auto next = std::make_shared<Canvas>("Test", 0, 0, String(), "UI/Layout", false,
                                               FontCacheOptions{.enabled = false, .cacheFile{}});
    Frame first(next.get(), Point(), Rect());
    EXPECT_EQ(next->GetPalette().colors["Ground"], blue);
    next->GetPalette().colors["Ground"] = red;
    // Only the first frame of a canvas loads the palette. Loading again here would overwrite the
    // red with the saved blue.
    Frame second(next.get(), Point(), Rect());
    EXPECT_EQ(next->GetPalette().colors["Ground"], red);
}

TEST_F(PaletteEditorTest, RefreshesWindowsSoonAfterAChange) {
    const auto other = MakeFrame();
    auto* window = new CountingWindow(other.get(), nullptr, "Window");
    // Lets refreshes that are already due run first, so that they don't count below.
    loop.Step();
    const int before = window->refreshCount;
    Select("Ground");
    for (const std::uint32_t color : {red, green, blue})
        GetPicker().SetColor(color, true);
    // Three changes in a row cause no refresh yet, and after the delay they cause one together
    // instead of three.
    EXPECT_EQ(window->refreshCount, before);
    std::this_thread::sleep_for(250ms);
    loop.Step();
    EXPECT_EQ(window->refreshCount, before + 1);
}

TEST_F(PaletteEditorTest, ExportsCodeWithThreeKeysHeld) {
    Util::Clipboard::Set("before");
    // Without the three keys a secondary click must leave the clipboard as it is.
    GetButton("Save PushButton").GetSecondaryClickedSignal().Emit();
    EXPECT_EQ(Util::Clipboard::GetString(), "before");
    platform.modifiers = InputFlag::Control | InputFlag::Shift | InputFlag::Option;
    GetButton("Save PushButton").GetSecondaryClickedSignal().Emit();
    EXPECT_TRUE(Util::Clipboard::GetString().Find("SetInt( \"Margin\", 4 );"));
}

TEST_F(PaletteEditorTest, FindsColorsOfTheScreen) {
    // The only blue pixel is one to the right of the mouse, and it must still be found.
    platform.screenColor = [](Point point) { return point == Point{51, 50} ? blue : 0xFF123456; };
    const Point button = GetButton("Color Find PushButton").GetFrameRect().GetPosition() + Point{5, 5};
    Send(MouseMessage::LeftDown, button, InputFlag::LeftButton);
    // The editor and not the button takes the capture, so it gets the moves outside the button
    // until the release.
    EXPECT_EQ(frame->GetCaptureWindow(), editor);
    platform.mouse = {50, 50};
    Send(MouseMessage::Move, {50, 50}, InputFlag::LeftButton);
    EXPECT_EQ(GetNames(true), Names{"Ground"});
    EXPECT_EQ(Find<Text>("Eyedropper Color Text")->GetText(), "0x0000FF");
    Send(MouseMessage::LeftUp, {50, 50});
    EXPECT_EQ(frame->GetCaptureWindow(), nullptr);
    EXPECT_TRUE(GetButton("Color Set PushButton").IsEnabled());
    EXPECT_FALSE(editor->OnMouseMove({50, 50}, 0));
}

TEST_F(PaletteEditorTest, GrabsColorsOfTheScreen) {
    platform.screenColor = [](Point) { return green; };
    // No other entry has the colour of "a", so the grab changes it alone and Edge keeps its red.
    // The new value is opaque, as the alpha is replaced too.
    Select("a");
    const Point button = GetButton("Color Grab PushButton").GetFrameRect().GetPosition() + Point{5, 5};
    Drag({button, {50, 50}});
    EXPECT_EQ(palette.colors["a"], green);
    EXPECT_EQ(palette.colors["Edge"], red);
    EXPECT_FALSE(GetButton("Color Grab PushButton").IsPressed());
}

} // namespace UI
