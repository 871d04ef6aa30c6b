/*
 * Drives the design tools of a canvas against a fake window system: a fake host window holds one
 * frame with two plain windows, and live design is switched on for it. The tests change the
 * selection through the frame's Design, or type and click in the tool windows, and then read back
 * what the DesignAid and its tools show. A change of liveDesignRequested takes effect with a Tick
 * of the frame, so each switch is followed by one. The tool windows are frames of the same canvas
 * and are found by the name of their root window.
 */
#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Design/Design.h"
#include "Canvas/UI/Design/DesignAidTools.h"
#include "Canvas/UI/FakeWindowSystem.h"
#include "Canvas/UI/Graphics/DIBits.h"
#include "Canvas/UI/OverlayWindow.h"
#include "Canvas/UI/OverlayWindowData.h"
#include "Canvas/UI/Swirlent/SwirlentImpl.h"
#include "Canvas/UI/Widgets/Buttons/CheckBox.h"
#include "Canvas/UI/Widgets/Buttons/SimplePushButton.h"
#include "Canvas/UI/Widgets/ComboBox/ComboBox.h"
#include "Canvas/UI/Widgets/Entry/SimpleEdit.h"
#include "Canvas/UI/Widgets/Texts/Text.h"
#include "Canvas/UI/WindowDesignInterface.h"
#include "Canvas/UI/WindowFactory.h"
#include "Platform/Base/RunLoop.h"
#include "VyxBase/Util/ConfigFile.h"
#include "support/PictureFile.h"

#include <gmock/gmock.h>

namespace UI {

namespace {

using testing::ElementsAre;
using Tool = DesignAid::Tool;

// Builds the designed frame afresh for each test. Tests that give the host a new frame use neither
// frame nor design afterwards, since both belong to the old one.
class DesignToolsTest : public testing::Test {
protected:
    DesignToolsTest() {
        canvas->GetSettings()->SetBool("RuntimeDesignEnable", true);
        // Gives the layout code a class it can create by name. The parent arrives as a design
        // interface that need not belong to a window; the cast then yields null and the button
        // becomes a top-level window.
        canvas->GetWindowFactory().Register(
            "Button",
            [](Frame* owner, Fennick::DesignInterface* parent, const String& name) {
                auto* known = dynamic_cast<WindowDesignInterface*>(parent);
                return (new SimplePushButton(owner, known ? known->GetWindow() : nullptr, name, "Press"))
                    ->GetDesignInterface();
            },
            typeid(SimplePushButton));
        // The host gets its engine before Create, so the frame has one from the start; the panel's
        // animation switches depend on it.
        host.engine = &engine;
        host.Create(nullptr, "", Rect::At(0, 0, 300, 200), false, true, {}, false);
        host.Show(false);
        // First covers x from 10 to 39 and Second from 50 to 79, both at y 20. The geometry checks
        // below build on these numbers.
        for (const auto& [name, left] : {std::pair("First", 10), std::pair("Second", 50)})
            (new Window(&frame, nullptr, name))->SetWindowRect(left, 20, 30, 30);
        design = static_cast<Design*>(frame.GetDesign());
        // Reads RuntimeDesignEnable, set above, before live design is requested; the Tick then
        // makes the request take effect.
        design->ReadSettings();
        canvas->liveDesignRequested = true;
        frame.Tick();
    }

    // The settings outlast the canvas, so the switch has to be taken back or a later canvas of the
    // same name would find it.
    ~DesignToolsTest() override { canvas->GetSettings()->Remove("RuntimeDesignEnable"); }

    DesignAid& GetAid() const { return *canvas->GetDesignAid(); }

    // Throws when no frame has such a root window, so a test has to show a tool before it looks
    // into it. Frames without a root window are passed over.
    Frame& GetToolFrame(const char* name) const {
        for (Frame* known : canvas->GetFrames())
            if (known->GetRootWindow() && known->GetRootWindow()->GetName() == name)
                return *known;
        throw std::runtime_error(name);
    }

    // Searches depth first. A child with the right name but another type gives null at once,
    // without a look at its later siblings, so a wrong T looks the same as a missing window.
    template <typename T>
    static T* Find(const Window& parent, const String& name) {
        for (Window* child : parent.GetChildren()) {
            if (child->GetName() == name)
                return dynamic_cast<T*>(child);
            if (T* found = Find<T>(*child, name))
                return found;
        }
        return nullptr;
    }

    template <typename T>
    T* Find(const char* tool, const char* name) const {
        return Find<T>(*GetToolFrame(tool).GetRootWindow(), name);
    }

    // Answers the inline edit from a handler instead of a keyboard. The handler must be in place
    // before BeginInlineEdit, which asks the window system for the text; returning true accepts
    // it. It stays installed until the next call replaces it.
    void Type(SimpleEdit& edit, const char* text) {
        system.editText = [text](String& edited) {
            edited = text;
            return true;
        };
        edit.BeginInlineEdit();
    }

    // Replaces the whole selection. Only top-level windows of the designed frame can be named, and
    // each name must exist, as the result of the lookup is used unchecked.
    void Select(std::initializer_list<const char*> names) {
        DesignItems items;
        for (const char* name : names)
            items.push_back(frame.FindTopLevelWindowByName(name)->GetDesignInterface());
        design->SetSelection(items);
    }

    // Set WRITE_PICTURES to look at the tool.
    void WritePicture(const char* tool) {
        Frame& shown = GetToolFrame(tool);
        OffscreenMemoryDrawContext context("Picture");
        // The tool is drawn at scale 2, so the picture has twice as many pixels each way as the
        // frame has points. The background comes first because the windows are painted over it.
        const Size size = shown.GetSize();
        context.SetSize(size, 2);
        context.DrawRect(Rect::At({}, size), ShapeStyle::Filled, shown.backgroundColor.value_or(0), 255);
        for (Window* window : shown.GetTopLevelWindows())
            if (window && window->IsVisible())
                Window::DrawChild(context, *window);
        const auto picture = context.CreateCompatibleBitmap();
        TestSupport::WritePicture(tool,
                                  {picture->pixels.get(), picture->width, picture->height, picture->stride});
    }

    FakeWindowSystem system;
    Platform::RunLoop::Manual loop;
    // Members are destroyed from the bottom up, so the host and its frame go before the engine and
    // the canvas that they point to.
    const std::shared_ptr<Canvas> canvas =
        std::make_shared<Canvas>("Test", 0, 0, String(), "UI/Layout", false, FontCacheOptions{});
    Swirlent::SwirlentImpl engine{[](auto, float) { return nullptr; }, [] { return 0.; }, 60};
    FakeHostWindow host{canvas.get(), "Host", nullptr, nullptr};
    Frame& frame = *host.GetFrame();
    Design* design = nullptr;
};

TEST_F(DesignToolsTest, LeaveTheMouseToTheDesign) {
    struct Button final : Window {
        using Window::Window;

        void OnMouseEnter(Point, unsigned) override { isEntered = true; }

        bool isEntered = false;
    };

    auto* const button = new Button(&frame, nullptr, "Button");
    button->SetWindowRect(0, 0, 20, 20);
    // The button asks for mouse moves, so the missing OnMouseEnter can only come from live design,
    // which keeps the hover to itself. Once design is off, the same point reaches the button.
    button->wantsMouseMoves = true;
    frame.UpdateHover({5, 5});
    EXPECT_FALSE(button->isEntered);
    canvas->liveDesignRequested = false;
    frame.Tick();
    frame.UpdateHover({5, 5});
    EXPECT_TRUE(button->isEntered);
}

TEST_F(DesignToolsTest, ThePanelShowsAndEditsTheSelection) {
    const auto getText = [this](const char* name) {
        return Find<SimpleEdit>("DesignAid", name)->GetText().GetBytes();
    };
    const auto& status = *Find<Text>("DesignAid", "Window Name Text");
    EXPECT_TRUE(GetAid().IsToolShown(Tool::Aid));
    EXPECT_EQ(status.GetText(), "No selection");
    Select({"First"});
    EXPECT_EQ(status.GetText(), "First");
    EXPECT_EQ(getText("Geometry Edit X"), "10");
    // The address is shown as 0x and 16 hex digits, which makes 18 characters with 64-bit
    // pointers.
    EXPECT_EQ(getText("Window ptr Edit").size(), 18u);
    Select({"First", "Second"});
    EXPECT_EQ(status.GetText(), "2 windows selected");
    // X belongs to the selection as a whole. Its left edge is that of First, 10, so typing 100
    // moves both windows by 90 and Second goes from 50 to 140.
    Type(*Find<SimpleEdit>("DesignAid", "Geometry Edit X"), "100");
    EXPECT_EQ(frame.FindTopLevelWindowByName("Second")->GetRect(), Rect::At(140, 20, 30, 30));
    // The largest int must not overflow when it is added to a position; the width is cut to the
    // 300 of the frame.
    Type(*Find<SimpleEdit>("DesignAid", "Geometry Edit Width"), "2147483647");
    EXPECT_EQ(getText("Geometry Edit Width"), "300");
    Find<CheckBox>("DesignAid", "Hide Window CheckBox")->SetChecked(true);
    WritePicture("DesignAid");

    canvas->liveDesignRequested = false;
    frame.Tick();
    EXPECT_FALSE(GetAid().IsToolShown(Tool::Aid));
    EXPECT_EQ(status.GetText(), "No live design frame is active");
}

TEST_F(DesignToolsTest, ThePanelSwitchesWhatTheAnimationEngineShows) {
    auto& box = *Find<CheckBox>("DesignAid", "Smooth FPS Hotdraw Checkbox");
    box.SimulateClick();
    EXPECT_TRUE(engine.GetDebugOptions().flashUpdates);
    EXPECT_FALSE(engine.GetDebugOptions().showStatistics);
    // The box shows the state of the designed frame's engine. Without an engine it is off and
    // disabled; back at the first frame it is checked again, because the option is still set
    // there.
    GetAid().SetDesignFrame(canvas->GetOffscreenFrame()); // without an engine
    EXPECT_FALSE(box.IsEnabled() || box.IsChecked());
    GetAid().SetDesignFrame(&frame);
    EXPECT_TRUE(box.IsEnabled() && box.IsChecked());
}

TEST_F(DesignToolsTest, TakesTheLoupesKeyOnlyWhileItIsShown) {
    const auto& freeze = *Find<CheckBox>("DesignAid", "Freeze CheckBox");
    // With design off the panel is hidden, and the key must be left to the frame. ShowTool brings
    // the panel back without live design, and the same key then freezes the loupe.
    canvas->liveDesignRequested = false;
    frame.Tick();
    system.modifiers = InputFlag::Option;
    frame.deliverKeyMessage(false, 'F', 0, 0, false);
    EXPECT_FALSE(freeze.IsChecked());
    GetAid().ShowTool(Tool::Aid);
    frame.deliverKeyMessage(false, 'F', 0, 0, false);
    EXPECT_TRUE(freeze.IsChecked());
}

TEST_F(DesignToolsTest, SaysWhyAGuideImageIsMissing) {
    std::string message;
    // Stands in for the person at the message box: it keeps the text and presses the button with
    // index 0.
    system.pressButton = [&message](const String& text, const auto&) {
        message = text.GetBytes();
        return 0;
    };
    Type(*Find<SimpleEdit>("DesignAid", "GuideImage Path Edit"), "/missing.png");
    EXPECT_EQ(message, "The image /missing.png does not exist.");
    // The path exists but is a directory, and the next one is a file that holds no image. Only the
    // start of the message is compared, as the reason in brackets depends on what failed.
    Type(*Find<SimpleEdit>("DesignAid", "GuideImage Path Edit"), "/tmp");
    EXPECT_THAT(message, testing::StartsWith("The image /tmp failed to load. ("));
    Type(*Find<SimpleEdit>("DesignAid", "GuideImage Path Edit"), "/etc/os-release");
    EXPECT_THAT(message, testing::StartsWith("The image /etc/os-release failed to load. ("));
}

TEST_F(DesignToolsTest, PlacementEndsWithItsFrame) {
    GetAid().ShowTool(Tool::WindowMaker);
    auto& create = *Find<SimplePushButton>("WindowMaker", "Create Button");
    auto& name = *Find<SimpleEdit>("WindowMaker", "Window Name Edit");
    Type(name, "New");
    // Starts placing a window in the first frame, which locks the name until the placement ends.
    create.SimulateClick();
    EXPECT_FALSE(name.IsEnabled());
    // Another frame of the canvas is designed now.
    FakeHostWindow otherHost{canvas.get(), "Other", nullptr, nullptr};
    otherHost.Create(nullptr, "", Rect::At(0, 0, 300, 200), false, true, {}, false);
    otherHost.Show(false);
    Frame& other = *otherHost.GetFrame();
    auto* const window = new Window(&other, nullptr, "Else");
    window->SetWindowRect(0, 0, 10, 10);
    other.Tick();
    // Selecting in the other frame makes it the designed one, so the aid no longer follows the
    // frame in which the placement is pending.
    static_cast<Design*>(other.GetDesign())->SetSelection({window->GetDesignInterface()});
    EXPECT_EQ(GetAid().GetDesignFrame(), &other);
    // Replacing the first frame must end its placement and unlock the name, even though the aid
    // shows another frame by now.
    host.SetFrame(std::make_unique<Frame>(canvas.get(), Point(), Rect::At(0, 0, 100, 100)));
    EXPECT_TRUE(name.IsEnabled());
}

TEST_F(DesignToolsTest, TellsOfNoParentOnceAFrameIsGone) {
    GetAid().ShowTool(Tool::WindowMaker);
    Type(*Find<SimpleEdit>("WindowMaker", "Window Name Edit"), "New");
    Select({"First"});
    // First is selected at this point and serves as the parent, so the tool refers to a window
    // that goes away with the frame.
    Find<SimplePushButton>("WindowMaker", "Create Button")->SimulateClick();
    host.SetFrame(std::make_unique<Frame>(canvas.get(), Point(), Rect::At(0, 0, 100, 100)));
    EXPECT_EQ(Find<Text>("WindowMaker", "Parent Text")->GetText(),
              "No parent (select a window to use it as a parent)");
}

// The engine puts its layers over all that the frame draws.
TEST_F(DesignToolsTest, MarksWhatLiesOnALayer) {
    auto* const layer = new OverlayWindow(&frame, nullptr, "Layer");
    layer->SetWindowRect(100, 100, 50, 50);
    frame.contentReady = true;
    frame.RenderInvalidRegions(true);
    Select({"Layer"});
    // The second pass draws the selection mark, as the layer was not yet selected in the first.
    frame.RenderInvalidRegions(true);
    const auto pixels = frame.FindOverlayRegistration(layer)->overlayContext.GetPixelBuffer();
    ASSERT_TRUE(pixels);
    // These are the layer's own pixels, counted from its corner and not from the frame's: {1, 1}
    // lies on the opaque yellow mark, while {10, 10} within it stays clear.
    EXPECT_EQ(pixels->GetRow(1)[1], 0xFFFFFF00);
    EXPECT_EQ(pixels->GetRow(10)[10], 0u);
}

TEST_F(DesignToolsTest, TheWindowTreeFollowsTheDesign) {
    GetAid().ShowTool(Tool::WindowTree);
    Select({"Second"});
    // False moves up the tree, from Second to the row of First.
    GetAid().SelectAdjacentRow(false);
    ASSERT_EQ(design->GetSelection().size(), 1u);
    EXPECT_EQ(design->GetSelection()[0]->GetName(), "First");
    // Deletes a window while it is selected; the selection must drop it instead of keeping a stale
    // pointer.
    delete frame.FindTopLevelWindowByName("First");
    frame.Tick();
    EXPECT_THAT(design->GetSelection(), ElementsAre());
    Select({"Second"});
    WritePicture("WindowTree");
}

TEST_F(DesignToolsTest, TheWindowMakerPlacesWhatWasChosen) {
    GetAid().ShowTool(Tool::WindowMaker);
    auto& create = *Find<SimplePushButton>("WindowMaker", "Create Button");
    EXPECT_FALSE(create.IsEnabled());
    Type(*Find<SimpleEdit>("WindowMaker", "Window Name Edit"), "New");
    EXPECT_TRUE(create.IsEnabled());
    WritePicture("WindowMaker");
    // Presses and releases the button itself, which leaves the design waiting for a place. Create
    // is disabled meanwhile, so a second placement cannot start.
    create.OnMouseDown({5, 5}, 0);
    create.OnMouseUp({5, 5}, 0);
    EXPECT_EQ(design->GetPendingCommand(), Design::Command::Place);
    EXPECT_FALSE(create.IsEnabled());
    // The press in the frame ends the command and sets the corner of the new window to that very
    // point.
    frame.deliverMouseMessageToPoint(MouseMessage::LeftDown, {120, 80}, 0);
    const Window* made = frame.FindTopLevelWindowByName("New");
    ASSERT_TRUE(made);
    EXPECT_EQ(made->GetPosition(), (Point{120, 80}));
    EXPECT_TRUE(made->createdByLayout);
    EXPECT_FALSE(design->GetPendingCommand());
}

TEST_F(DesignToolsTest, ThePropertyEditorComesBack) {
    frame.deliverKeyMessage(false, 'E', 0, 0, false);
    EXPECT_TRUE(GetAid().IsToolShown(Tool::PropertyEditor));
    Select({"First"});
    WritePicture("PropertyEditor");
    canvas->liveDesignRequested = false;
    frame.Tick();
    EXPECT_FALSE(GetAid().IsToolShown(Tool::PropertyEditor));
    // The editor returns by itself, since switching design off only hides it and leaves the wish
    // to see it in place.
    canvas->liveDesignRequested = true;
    frame.Tick();
    EXPECT_TRUE(GetAid().IsToolShown(Tool::PropertyEditor));
    // Closing the window by hand counts as the user's choice, so it also clears the remembered
    // visibility.
    GetToolFrame("PropertyEditor").hostWindow->CloseRequested.Emit();
    EXPECT_FALSE(GetAid().IsToolShown(Tool::PropertyEditor));
    EXPECT_FALSE(GetAid().propertyEditorVisible.GetValue());
}

TEST_F(DesignToolsTest, ThePropertyEditorActsOnTheChosenWindow) {
    GetAid().ShowTool(Tool::PropertyEditor);
    // Both windows are called Inner and differ only in their parents, so the caption has to tell
    // the parents apart.
    DesignItems inner;
    for (const char* name : {"First", "Second"})
        inner.push_back(
            (new Window(&frame, frame.FindTopLevelWindowByName(name), "Inner"))->GetDesignInterface());
    design->SetSelection(inner);
    auto& parent = *Find<SimplePushButton>("PropertyEditor", "Parent Text");
    EXPECT_EQ(parent.GetCaptionText(), "Multiple parents");
    // Entry 2 is the second selected window, so the single windows start at entry 1. The parent
    // button then acts on that window alone, and clicking it selects Second.
    Find<ComboBox>("PropertyEditor", "Selected Windows ComboBox")->Select(2);
    EXPECT_EQ(parent.GetCaptionText(), "Select Parent: Second");
    parent.SimulateClick();
    EXPECT_THAT(design->GetSelection(), ElementsAre(inner[1]->GetParent()));
}

// The tools show windows of a frame that may be closed before them.
TEST_F(DesignToolsTest, ToolsOutliveTheDesignedFrame) {
    GetAid().ShowTool(Tool::WindowTree);
    GetAid().ShowTool(Tool::WindowMaker);
    GetAid().ShowTool(Tool::PropertyEditor);
    Select({"First", "Second"});
    // All tools are open with two windows selected when the frame goes, so each of them has to let
    // go of its pointers.
    host.SetFrame(std::make_unique<Frame>(canvas.get(), Point(), Rect::At(0, 0, 100, 100)));
    EXPECT_EQ(GetAid().GetDesignFrame(), nullptr);
    EXPECT_THAT(GetAid().selectedWindows, ElementsAre());
    EXPECT_EQ(Find<Text>("DesignAid", "Window Name Text")->GetText(), "No live design frame is active");
}

} // namespace

} // namespace UI
