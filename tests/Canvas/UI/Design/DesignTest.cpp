/*
 * Operates the layout designer as a user would, with mouse and key messages to a frame, and reads
 * the outcome from window rectangles, the selection and the aid's message. TestTools registers
 * itself as the source of designers and aids, so the real Design works with an aid that merely
 * records. The fixture allows design in the settings, has them read, requests live design and
 * ticks the frame. After that, input goes to the designer, and a later change of request or
 * settings again needs a tick to show.
 */
#include "Canvas/UI/Design/Design.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Design/DesignAid.h"
#include "Canvas/UI/FakeWindowSystem.h"
#include "Canvas/UI/Graphics/DIBits.h"
#include "Canvas/UI/Graphics/MemoryDrawContext.h"
#include "Canvas/UI/Image.h"
#include "Canvas/UI/Window.h"
#include "Platform/Base/RunLoop.h"
#include "VyxBase/Util/ConfigFile.h"
#include "VyxBase/Util/ResourceRegistry.h"
#include "support/PictureFile.h"
#include "support/RealtimeGuard.h"
#include "support/TemporaryFolder.h"

#include <gmock/gmock.h>

#include <filesystem>

namespace UI {

namespace {

using testing::ElementsAre;

// Keeps only the latest message, so a test has to read it before the next action replaces it.
class RecordingAid final : public DesignAid {
public:
    using DesignAid::DesignAid;

    void ShowMessage(const String& text) override { message = text.GetBytes(); }

    void ShowTool(Tool tool) override { shown.insert(tool); }

    void HideTool(Tool tool) override { shown.erase(tool); }

    bool IsToolShown(Tool tool) const override { return shown.contains(tool); }

    std::string message;
    std::set<Tool> shown;
};

class TestTools final : public DesignTools {
public:
    TestTools() { Register(this); }

    ~TestTools() override { Register(former); }

    std::unique_ptr<FrameDesign> CreateFrameDesign(Frame& frame) override {
        return std::make_unique<Design>(frame);
    }

    std::shared_ptr<DesignAid> CreateDesignAid(Frame& host) override {
        // Keeps the frame that hosts the aid from being designed itself.
        host.SetDesignSuppressed(true);
        return std::make_shared<RecordingAid>(*host.GetCanvas());
    }

    Window* CreatePaletteEditor(Frame&, std::shared_ptr<Util::ConfigFile>) override { return nullptr; }

private:
    // Initialized before the constructor body registers this object, so it holds the tools
    // registered earlier. The destructor puts them back.
    DesignTools* const former = Get();
};

struct Plain final : Window {
    Plain(Frame* windowFrame, Window* windowParent, const char* windowName, const Rect& place)
        : Window(windowFrame, windowParent, windowName) {
        SetWindowRect(place.left, place.top, place.GetWidth(), place.GetHeight());
    }
};

class DesignTest : public testing::Test {
protected:
    DesignTest() {
        canvas->GetSettings()->SetBool("RuntimeDesignEnable", true);
        host.Create(nullptr, "", Rect::At(0, 0, 300, 200), false, true, {}, false);
        host.Show(false);
        // The cast holds because CreateFrameDesign above makes a Design for the frame.
        design = static_cast<Design*>(frame.GetDesign());
        design->ReadSettings();
        // The request takes effect in the tick that follows, which also brings the aid that GetAid
        // relies on.
        canvas->liveDesignRequested = true;
        frame.Tick();
    }

    // Removed so that the permission does not stay behind in the settings.
    ~DesignTest() override { canvas->GetSettings()->Remove("RuntimeDesignEnable"); }

    RecordingAid& GetAid() const { return static_cast<RecordingAid&>(*canvas->GetDesignAid()); }

    Rect At(const Window* window) const { return window->GetFrameRect(); }

    // Leaves the modifiers set after the press, unlike Drag and Type. A test that presses with a
    // modifier has to clear them itself.
    void Press(Point point, unsigned modifiers = 0) {
        system.modifiers = modifiers;
        system.mouse = point;
        frame.deliverMouseMessageToPoint(MouseMessage::LeftDown, point, 0);
    }

    // One press, one move and one release, with the modifiers held throughout. The fake system's
    // mouse position is kept in step with the points in the messages.
    void Drag(Point from, Point to, unsigned modifiers = 0) {
        Press(from, modifiers);
        system.mouse = to;
        frame.deliverMouseMessageToPoint(MouseMessage::Move, to, InputFlag::LeftButton);
        frame.deliverMouseMessageToPoint(MouseMessage::LeftUp, to, 0);
        system.modifiers = 0;
    }

    void Click(Point point, unsigned modifiers = 0) { Drag(point, point, modifiers); }

    void Type(std::initializer_list<unsigned> keys, unsigned modifiers = 0) {
        system.modifiers = modifiers;
        for (const unsigned key : keys)
            frame.deliverKeyMessage(false, key, 0, 0, false);
        system.modifiers = 0;
    }

    std::vector<std::string> GetSelected() const {
        std::vector<std::string> names;
        for (DesignItem* item : design->GetSelection())
            names.push_back(item->GetName().GetBytes());
        return names;
    }

    FakeWindowSystem system;
    Platform::RunLoop::Manual loop;
    // Comes before the canvas and the host so that the tools are registered when the frame is
    // created and still exist when it goes.
    const TestTools tools;
    const std::shared_ptr<Canvas> canvas =
        std::make_shared<Canvas>("Test", 0, 0, String(), "UI/Layout", false, FontCacheOptions{});
    FakeHostWindow host{canvas.get(), "Host", nullptr, nullptr};
    Frame& frame = *host.GetFrame();
    Window* const first = new Plain(&frame, nullptr, "First", Rect::At(10, 10, 40, 20));
    Window* const second = new Plain(&frame, nullptr, "Second", Rect::At(100, 50, 30, 30));
    Design* design = nullptr;
};

TEST_F(DesignTest, IsActiveOnlyWhereItIsAllowedAndWanted) {
    EXPECT_TRUE(frame.IsDesignActive());
    EXPECT_EQ(GetAid().message, "No windows selected");
    EXPECT_TRUE(GetAid().IsToolShown(DesignAid::Tool::Aid));
    const FakeHostWindow& mark = *system.hostWindows.front(); // just below the frame
    EXPECT_EQ(mark.GetTitle(), "Dynamic Layout");
    EXPECT_EQ(mark.GetWindowRect(), Rect::At(0, 200, 1, 1));
    EXPECT_TRUE(mark.IsVisible());
    // Selects a window so that the check further down can show that switching off clears the
    // selection.
    Click({20, 20});
    const std::size_t frameCount = canvas->GetFrames().size();
    canvas->liveDesignRequested = false;
    frame.Tick();
    EXPECT_FALSE(frame.IsDesignActive());
    EXPECT_THAT(GetSelected(), ElementsAre());
    EXPECT_FALSE(GetAid().IsToolShown(DesignAid::Tool::Aid));
    EXPECT_EQ(canvas->GetFrames().size(), frameCount - 1);
    // A tick with design switched off must do nothing that the guard objects to.
    const TestSupport::RealtimeGuard guard(true);
    frame.Tick();
    EXPECT_EQ(guard.Violation(), nullptr);

    // Forcing replaces the request, which is still false at this point.
    GetAid().forced.Set(true);
    frame.Tick();
    EXPECT_TRUE(frame.IsDesignActive());
    // Suppression works at once in both directions, without a tick.
    frame.SetDesignSuppressed(true);
    EXPECT_FALSE(frame.IsDesignActive());
    frame.SetDesignSuppressed(false);
    // A changed setting counts only once the designer has read it again and the frame has ticked.
    // Design is still forced here, so the checks show that either setting overrules that.
    const auto isActiveWith = [this](const char* setting, bool value) {
        canvas->GetSettings()->SetBool(setting, value);
        design->ReadSettings();
        frame.Tick();
        return frame.IsDesignActive();
    };
    EXPECT_FALSE(isActiveWith("RuntimeDesignEnable", false));
    EXPECT_TRUE(isActiveWith("RuntimeDesignEnable", true));
    EXPECT_FALSE(isActiveWith("PreventRuntimeDesign", true));
    EXPECT_TRUE(isActiveWith("PreventRuntimeDesign", false));
    host.Hide();
    frame.Tick();
    EXPECT_FALSE(frame.IsDesignActive());
}

TEST_F(DesignTest, SelectsMovesAndResizesWithTheMouse) {
    Click({20, 20});
    EXPECT_EQ(GetAid().message, "First [10,10 40x20]");
    // Shift adds to the selection, and the message gives the common bounds: from 10 to 130 across
    // and from 10 to 80 down, so 120x70.
    Click({110, 60}, InputFlag::Shift);
    EXPECT_THAT(GetSelected(), ElementsAre("First", "Second"));
    EXPECT_EQ(GetAid().message, "2 windows [10,10 120x70]");
    // With Shift a drag follows only its longer direction. The pointer goes 10 across and 3 down,
    // and both windows move by 10 across alone.
    Drag({20, 20}, {30, 23}, InputFlag::Shift);
    EXPECT_EQ(At(first), Rect::At(20, 10, 40, 20));
    EXPECT_EQ(At(second), Rect::At(110, 50, 30, 30));
    Click({250, 150});
    EXPECT_THAT(GetSelected(), ElementsAre());

    Click({30, 20});
    // The corner follows the pointer by 6 and 11, so 40x20 becomes 46x31.
    Drag({59, 29}, {65, 40}); // its lower right corner
    EXPECT_EQ(At(first), Rect::At(20, 10, 46, 31));
    // The right edge is at 66. The left one would land at 90 but stops at 65, which leaves a width
    // of 1.
    Drag({20, 25}, {90, 25}); // the left edge stops at the right one
    EXPECT_EQ(At(first), Rect::At(65, 10, 1, 31));
    // Two steps back undo the two resizes but not the move before them.
    Type({'Z', 'Z'}, InputFlag::Command);
    EXPECT_EQ(At(first), Rect::At(20, 10, 40, 20));
    // A move ends at the frame's border: 300 - 40 = 260.
    Drag({30, 20}, {900, 20});
    EXPECT_EQ(At(first), Rect::At(260, 10, 40, 20));

    // The band covers 120 to 200 across and Second reaches from 110 to 140, so touching a window
    // is enough. It may also be drawn from right to left.
    Drag({200, 20}, {120, 190}, InputFlag::Option); // a rubber band
    EXPECT_THAT(GetSelected(), ElementsAre("Second"));
}

TEST_F(DesignTest, SnapsToGuides) {
    system.mouse = {70, 5};
    // A double click near the top edge creates a vertical guide at that x and selects it.
    frame.deliverMouseMessageToPoint(MouseMessage::LeftDoubleClick, {70, 5}, 0);
    EXPECT_THAT(design->GetSelectedGuidePositions(Axis::X), ElementsAre(70));
    Click({250, 150});
    // The drag alone would put the left edge at 10 + 57 = 67. The guide at 70 is near enough to
    // pull it over.
    Drag({20, 20}, {77, 20});
    EXPECT_EQ(At(first), Rect::At(70, 10, 40, 20));
    // Grabbed one pixel beside its line, the guide still ends at the pointer's 98, though Second's
    // edge is close by at 100.
    Drag({71, 150}, {98, 150}); // the guide itself, which snaps to no window
    EXPECT_THAT(design->GetSelectedGuidePositions(Axis::X), ElementsAre(98));
    // An arrow key with Shift moves the guide by ten, and key 8 then deletes it.
    Type({39}, InputFlag::Shift);
    EXPECT_THAT(design->GetSelectedGuidePositions(Axis::X), ElementsAre(108));
    Type({8});
    EXPECT_THAT(design->GetSelectedGuidePositions(Axis::X), ElementsAre());
}

TEST_F(DesignTest, AlignsAndSpacesByKeys) {
    auto* const third = new Plain(&frame, nullptr, "Third", Rect::At(200, 120, 20, 20));
    Type({'A'});
    EXPECT_EQ(GetAid().message, "Select two or more windows to align them");
    for (const Point point : {Point{20, 20}, Point{110, 60}, Point{210, 130}})
        Click(point, InputFlag::Shift);
    // The first key chooses the operation and the second its kind. The gaps come out at 59: 10 +
    // 40 + 59 = 109 and 109 + 30 + 59 = 198.
    Type({'S', 'H'});
    EXPECT_EQ(GetAid().message, "Spaced windows evenly horizontally");
    EXPECT_EQ(At(second).left, 109);
    EXPECT_EQ(At(third).left, 198);
    Type({'A', 'T'});
    EXPECT_EQ(At(third), Rect::At(198, 10, 20, 20));
    // With Shift the first key leads to matching sizes: W gives Second the width of First, 40.
    Type({'A'}, InputFlag::Shift);
    Type({'W'});
    EXPECT_EQ(At(second), Rect::At(109, 10, 40, 30));
    // Answers the prompt for the distance; returning true accepts the text.
    system.editText = [](String& text) {
        text = "12";
        return true;
    };
    // A fixed gap of 12 is counted from First: 10 + 40 + 12 = 62, then 62 + 40 + 12 = 114.
    Type({'S', 'X'});
    EXPECT_EQ(GetAid().message, "Spaced windows horizontally by 12 pixels");
    EXPECT_EQ(At(second).left, 62);
    EXPECT_EQ(At(third).left, 114);
    Type({'A', 'Q'});
    EXPECT_EQ(GetAid().message, "Unknown key");
    // With Control an arrow key resizes instead of moving, here from 40 to 39.
    Type({37}, InputFlag::Control);
    EXPECT_EQ(At(first), Rect::At(10, 10, 39, 20));
    // Switches to the places the windows had at the start, and the same key switches back, so no
    // changes are lost.
    Type({'B'});
    EXPECT_EQ(At(second), Rect::At(100, 50, 30, 30));
    Type({'B'});
    EXPECT_EQ(At(second).left, 62);
}

TEST_F(DesignTest, WalksAndSearchesTheWindowTree) {
    // Its place is relative to Second, so it starts at 105,55 in the frame and the click at 107,57
    // hits it.
    auto* const inner = new Plain(&frame, second, "Play Button", Rect::At(5, 5, 10, 10));
    Click({107, 57});
    EXPECT_THAT(GetSelected(), ElementsAre("Play Button"));
    Type({'P'});
    EXPECT_THAT(GetSelected(), ElementsAre("Second"));
    Type({'C'});
    EXPECT_THAT(GetSelected(), ElementsAre("Play Button"));
    // From here the same click selects Second, the top-level window, instead of the child under
    // the pointer.
    Type({'1'});
    Click({107, 57});
    EXPECT_THAT(GetSelected(), ElementsAre("Second"));
    Type({'2'});
    Type({9}, InputFlag::Shift);
    EXPECT_THAT(GetSelected(), ElementsAre("First"));
    system.editText = [](String& text) {
        // The characters need only occur in this order, in either case, to find Play Button.
        text = "p bt";
        return true;
    };
    Type({'F'});
    EXPECT_THAT(GetSelected(), ElementsAre("Play Button"));
    EXPECT_EQ(GetAid().message, "Enter search text to find a window by name");

    Type({'R'});
    EXPECT_EQ(GetAid().message, "Select one or more dynamically created windows to allow reparenting");
    inner->createdByLayout = true;
    // The key only announces the change; the next press picks the new parent. It was refused
    // before because the window was not marked as created by a layout.
    Type({'R'});
    Press({20, 20});
    EXPECT_EQ(inner->GetParent(), first);
    EXPECT_EQ(GetAid().message, "Reparented Play Button");
    design->SaveSelectionLayout(true); // a button of the panel
    design->SetSelection({first->GetDesignInterface()});
    EXPECT_EQ(GetAid().message, "First [10,10 40x20]");
}

// Windows go at any time, whatever is going on with them.
TEST_F(DesignTest, ForgetsWindowsThatGo) {
    auto* const inner = new Plain(&frame, second, "Inner", Rect::At(5, 5, 10, 10));
    inner->createdByLayout = second->createdByLayout = true;
    Click({20, 20});
    Press({20, 20}, InputFlag::Command);
    // The window goes while the button is down on it, so the move and release below reach a drag
    // without its target.
    delete first;
    frame.deliverMouseMessageToPoint(MouseMessage::Move, {40, 40}, InputFlag::LeftButton);
    frame.deliverMouseMessageToPoint(MouseMessage::LeftUp, {40, 40}, 0);
    system.modifiers = 0;
    EXPECT_THAT(GetAid().selectedWindows, ElementsAre());
    // Undoing and comparing now meet a history whose window is gone. They have to get through
    // without touching it.
    Type({'Z'}, InputFlag::Command);
    Type({'B'}, InputFlag::Command);

    Click({107, 57});
    Click({120, 70}, InputFlag::Shift);
    EXPECT_THAT(GetSelected(), ElementsAre("Inner", "Second"));
    // Second is the parent of Inner, so both the selection and its parent are deleted together,
    // and neither may be handled again after it has gone.
    Type({8});
    EXPECT_THAT(GetSelected(), ElementsAre());
    EXPECT_EQ(frame.FindTopLevelWindowByName("Second"), nullptr);
}

TEST_F(DesignTest, ReloadsOnlyLayoutsThatAreThere) {
    const TemporaryFolder folder;
    // Layouts are saved to and loaded from the temporary folder. The override is taken back at the
    // end, before the folder goes.
    Util::ResourceRegistry::Instance().SetOverrideFolder(String(folder.GetPath()));
    auto* const child = new Plain(&frame, first, "Child", Rect::At(0, 0, 5, 5));
    child->createdByLayout = true;
    frame.SetRootWindow(first);
    // There is no layout to load yet. The failure must leave the existing children in place
    // instead of clearing them first.
    Type({'L'}, InputFlag::Command);
    EXPECT_EQ(GetAid().message, "LoadLayout failed");
    EXPECT_THAT(first->GetChildren(), ElementsAre(child));
    Type({'S'}, InputFlag::Shift);
    EXPECT_EQ(GetAid().message, "SaveLayout failed - frame has no layout key");
    // The key supplies the file name, Main.layout. Once it has been saved, the same load command
    // succeeds.
    first->layoutKey = "Main";
    Type({'S'}, InputFlag::Shift);
    EXPECT_EQ(GetAid().message, "Saved layout to 'Main.layout'");
    Type({'L'}, InputFlag::Command);
    EXPECT_EQ(GetAid().message, "Loaded layout from Main.layout");
    Util::ResourceRegistry::Instance().SetOverrideFolder({});
}

TEST_F(DesignTest, TheGuideImageHasTheStoredOpacity) {
    // The opacity is changed while the aid has no frame, so the designer can learn of it only when
    // the frame is set again.
    GetAid().SetDesignFrame(nullptr);
    GetAid().guideImageOpacity.Set(100);
    GetAid().SetDesignFrame(&frame);
    design->SetGuideImage(std::make_shared<Image>(DIBits::Create({10, 10}, 0xFF2040C0)));
    OffscreenMemoryDrawContext context("Picture");
    context.SetSize({300, 200}, 1);
    design->DrawOverlay(context);
    // At 100 the image covers what is below it, so the pixel has exactly the colour the image was
    // filled with.
    EXPECT_EQ(context.CreateCompatibleBitmap()->GetRow(2)[2], 0xFF2040C0);
}

// Set WRITE_PICTURES to look at the result.
TEST_F(DesignTest, DrawsWhatIsSelected) {
    new Plain(&frame, nullptr, "Third", Rect::At(10, 120, 40, 30));
    second->createdByLayout = true;
    system.mouse = {200, 5};
    frame.deliverMouseMessageToPoint(MouseMessage::LeftDoubleClick, {200, 5}, 0);
    Click({20, 20}, InputFlag::Shift);
    Click({110, 60}, InputFlag::Shift);
    GetAid().SetOverlayGrids({{50, 50, 0xFF898989}}, 80);
    Type({219});
    frame.deliverMouseEntered();
    // Command is held while the pointer rests on Third, which is not selected, so the picture
    // includes that state too.
    system.modifiers = InputFlag::Command;
    system.mouse = {20, 130};
    frame.deliverMouseMessageToPoint(MouseMessage::Move, system.mouse, 0);
    // Drawn at both scales because the outline has to follow: the pixel at 15,9, just above
    // First's top edge at 10, becomes 30,18 at scale 2.
    for (const float scale : {1.f, 2.f}) {
        OffscreenMemoryDrawContext context("Picture");
        context.SetSize({300, 200}, scale);
        context.DrawRect({0, 299, 0, 199}, ShapeStyle::Filled, 0xFF303840, 255);
        design->DrawOverlay(context);
        const auto picture = context.CreateCompatibleBitmap();
        TestSupport::WritePicture("DesignOverlay@" + std::to_string(static_cast<int>(scale)),
                                  {picture->pixels.get(), picture->width, picture->height, picture->stride});
        const auto outline = static_cast<int>(9 * scale);
        EXPECT_EQ(picture->GetRow(outline)[static_cast<int>(15 * scale)], 0xFFFFFF00); // made by code
    }
}

} // namespace

} // namespace UI
