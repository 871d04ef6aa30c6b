/*
 * Uses the preset browser as a user would, with real preset files in a temporary home, and checks
 * its caption, its buttons, its questions and its alerts. The fixture puts the popup into a window
 * and connects it to the loaded preset of a running plug-in. Tests find buttons by name and click
 * them, while handlers set on the fake window system play the user's part in dialogs. Alerts don't
 * come at once but wait for a step of the run loop, which the tests make themselves.
 */
#include "Product/Views/PresetBrowser/HierarchyBrowserPopup.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Design/Design.h"
#include "Canvas/UI/FakeWindowSystem.h"
#include "Canvas/UI/Frame.h"
#include "Controller/StringParamConfigFile.h"
#include "Kelvane/Button.h"
#include "Kelvane/Label.h"
#include "Kelvane/ViewFactory.h"
#include "Kelvane/ViewPicture.h"
#include "Kelvane/Window.h"
#include "Platform/Base/MainLock.h"
#include "Platform/Base/RunLoop.h"
#include "PluginCore/FakeHost.h"
#include "Product/Context/OrvelReverbContext.h"
#include "VyxBase/Util/Folder.h"
#include "VyxBase/Util/ResourceRegistry.h"
#include "support/ReadOnlyFolder.h"
#include "support/TemporaryFolder.h"
#include "support/TemporaryHome.h"

#include <gmock/gmock.h>

#include <fstream>

namespace OrvelReverb {

namespace {

namespace Properties = HierarchyBrowserPopupProperties;
using Kelvane::Button;
using Kelvane::View;
using testing::AllOf, testing::HasSubstr, testing::Not;

// Uses the presets of a real instance.
class HierarchyBrowserPopupTest : public testing::Test {
protected:
    HierarchyBrowserPopupTest() {
        // Must come before the plug-in starts, so that no test sees the presets of another.
        std::filesystem::remove_all(TestSupport::GetTemporaryHome() / "Documents");
        host.Call(5, TestSupport::FakeHost::ui);
        // Taken once the plug-in is running and held for the whole test, as everything below
        // touches its values and views.
        lock.emplace(Platform::MainLock::Get());
        canvas = std::make_shared<UI::Canvas>("Test", 0, 0, String(), "UI/Layout", false,
                                              UI::FontCacheOptions{.enabled = false, .cacheFile{}});
        Util::ResourceRegistry::Instance().LocateResourceArchive(FilePath::AsFolderPath(REVERB_BUNDLE));
        Kelvane::PropertyTypes::InstallInto(canvas->GetPropertySerializer());
        const Kelvane::ViewFactory views(canvas->GetWindowFactory());
        window = std::make_shared<Kelvane::Window>(canvas, nullptr, Kelvane::Window::Options(),
                                                   Kelvane::Rect{0, 0, 400, 460});
        popup = Kelvane::MakeView<HierarchyBrowserPopup>();
        popup->GetFlex().SetHeight(30);
        popup->GetFlex().SetMargin(Kelvane::FlexEdge::Left, 100);
        window->GetContentView()->AddChild(popup);
        Kelvane::SetProperty<Properties::UnloadedCaption>(*popup, "Presets");
        Kelvane::SetProperty<Properties::RootFolderName>(*popup, "Presets");
        // This is what joins the popup to the plug-in: the delegate is found from the value that
        // stands for the loaded preset.
        Kelvane::SetProperty<Properties::Delegate>(
            *popup, HierarchyBrowserPopupDelegatePropertyType::Find(GetValues().ValueForKey("loadedPreset")));
        LayOut();
    }

    Controller::KeyValueCodingMap& GetValues() {
        return static_cast<OrvelReverbContext&>(host.GetPlugin().GetContext()).GetValues();
    }

    // Includes what lies on top of everything.
    std::vector<View*> GetRoots() {
        // Climbs from the modal pane to the topmost view above it. The order of the result
        // matters: others take the window's content at 0 and the overlay at 1.
        View* overlay = &popup->GetModalPane();
        while (overlay->GetParent())
            overlay = overlay->GetParent();
        return {window->GetContentView().get(), overlay};
    }

    void LayOut() {
        for (View* root : GetRoots())
            Kelvane::VisitHierarchy(*root, [](View& each) { each.LayoutIfNeeded(); });
    }

    // Finds a button by its text, or the start of its tool tip.
    std::shared_ptr<Button> Find(const std::string& name) {
        // Null if there is no such button. A later match replaces an earlier one, and the overlay
        // is searched last. This matters for "Delete", which is also the beginning of "Deletes":
        // the button of the warning has to win over the one in the toolbar.
        std::shared_ptr<Button> found;
        for (View* root : GetRoots())
            Kelvane::VisitHierarchy(*root, [&](View& view) {
                const auto button = std::dynamic_pointer_cast<Button>(view.shared_from_this());
                if (button && (Kelvane::GetProperty<Kelvane::ButtonProperties::Text>(*button) == name ||
                               button->GetBoundParameterName().starts_with(name)))
                    found = button;
            });
        return found;
    }

    void Click(const std::string& name) {
        // Holds the button during the click, which may remove it from the window. If the assertion
        // fails, only this function ends and the test goes on.
        const auto button = Find(name);
        ASSERT_TRUE(button && button->IsEnabled()) << name;
        Click(button->GetDrawnButton());
    }

    // In the browser's list.
    void ClickRow(const std::string& name) {
        Kelvane::Primitive::Button* row = nullptr;
        // Searches the modal pane alone, as the popup's caption may show the same name.
        Kelvane::VisitHierarchy(popup->GetModalPane(), [&](View& view) {
            auto* const button = dynamic_cast<Kelvane::Primitive::Button*>(&view);
            if (button && button->GetLabel().GetText() == name)
                row = button;
        });
        ASSERT_TRUE(row) << name;
        Click(*row);
    }

    static void Click(Kelvane::Primitive::Button& drawn) {
        // Goes straight to the button, without a search for what lies under the mouse, so it also
        // works where something covers it. Down and up at the same position make a click.
        const Kelvane::MouseInput press({.position = drawn.GetOriginInWindow()}, {});
        drawn.MouseDown(press);
        drawn.MouseUp(press);
    }

    // Counts on the caption's button being the first child of the popup.
    std::string GetCaption() {
        const auto caption = Kelvane::GetProperty<Kelvane::ButtonProperties::Text>(
            static_cast<Button&>(*popup->GetChildren()[0]));
        return caption.value_or("none");
    }

    std::shared_ptr<Kelvane::Label> GetQuestion() {
        return Kelvane::FindDescendantWithIdentifier<Kelvane::Label>(*GetRoots()[1], "Question");
    }

    // The toolbar's enabled buttons.
    std::string GetActions() {
        // The names come in the order of this list, each followed by a space. All four buttons
        // must exist, even while they are disabled.
        std::string names;
        for (const char* name : {"Deletes", "Update", "Rename", "New"})
            if (Find(name)->IsEnabled())
                names += std::string(name) + " ";
        return names;
    }

    void SaveAs(const std::string& name) {
        // Stays in place after the call, so it holds its own copy of the name and answers later
        // dialogs, too. The name has no extension, yet the file on disk gets ".preset".
        system.chooseFile = [name](const UI::Native::SaveFileDialogOptions& options) {
            EXPECT_EQ(options.defaultName, "New Preset.preset");
            EXPECT_TRUE(Util::Folder::Exists(options.folder));
            return FilePath::Combine(options.folder, String(name));
        };
        Click("New");
    }

    void ChangeSound() {
        // Adds to the current value, so that a second change differs from the first as well.
        auto& size = *GetValues().GetFloatParam("dsp.Reverb.ReverbTailOneReverbSize");
        size.Set(size.GetValue() + 1);
    }

    // Declared before the plug-in and the window, so it exists before anything can be posted to it
    // and outlives them.
    Platform::RunLoop::Manual loop;
    FakeWindowSystem system;
    TestSupport::FakeHost host;
    // Declared after the host and before the views, so the views go while the lock is held, and it
    // is released before the plug-in goes.
    std::optional<std::lock_guard<Platform::MainLock>> lock;
    std::shared_ptr<UI::Canvas> canvas;
    std::shared_ptr<Kelvane::Window> window;
    std::shared_ptr<HierarchyBrowserPopup> popup;
};

TEST_F(HierarchyBrowserPopupTest, SavesUpdatesAndRenames) {
    EXPECT_EQ(GetCaption(), "Presets");
    // Nothing is loaded yet, so there is nothing to delete, update or rename.
    EXPECT_EQ(GetActions(), "New ");
    // No handler is set yet, which counts as cancelling.
    Click("New"); // and the user cancels
    EXPECT_EQ(GetCaption(), "Presets");
    SaveAs("Hall");
    EXPECT_EQ(GetCaption(), "Hall");
    EXPECT_EQ(GetActions(), "Deletes Rename New ");
    ChangeSound();
    // The asterisk marks unsaved changes, and only then can the preset be updated.
    EXPECT_EQ(GetCaption(), "*Hall");
    EXPECT_EQ(GetActions(), "Deletes Update Rename New ");
    Click("Update");
    EXPECT_EQ(GetCaption(), "Hall");

    // The dialog hands over the current name to be edited in place; true accepts it.
    system.editText = [](String& name) {
        name = "Large " + name;
        return true;
    };
    Click("Rename");
    EXPECT_EQ(GetCaption(), "Large Hall");
}

TEST_F(HierarchyBrowserPopupTest, AsksBeforeItDeletes) {
    SaveAs("Hall");
    SaveAs("Room");
    // The caption now reads "Room", so this is the popup's own button.
    Click("Room"); // opens the pane
    LayOut();
    Kelvane::ViewPicture(*GetRoots()[0], 2).Write("preset-popup");
    Kelvane::ViewPicture(*GetRoots()[1], 2).Write("preset-pane");

    Click("Deletes");
    LayOut();
    Kelvane::ViewPicture(*GetRoots()[1], 2).Write("preset-warning");
    EXPECT_EQ(GetQuestion()->GetText(), "Delete \"Room\"?");
    Click("Cancel");
    EXPECT_EQ(Find("Cancel"), nullptr);
    EXPECT_EQ(GetCaption(), "Room");

    std::string alert;
    // Keeps the text of the alert and answers with the first button.
    system.pressButton = [&alert](const String& text, const auto&) {
        alert = text.GetBytes();
        return 0u;
    };
    Click("Deletes");
    // The question is about "Room", but now "Hall" is loaded. The question keeps its name, and the
    // answer must delete neither of the two.
    Click("Selects previous"); // as the host may, at any time
    EXPECT_EQ(GetCaption(), "Hall");
    EXPECT_EQ(GetQuestion()->GetText(), "Delete \"Room\"?");
    Click("Delete");
    EXPECT_EQ(Find("Cancel"), nullptr);
    EXPECT_EQ(GetCaption(), "Hall");
    // The alert was only waiting until now, so the text was still empty after the click.
    loop.Step();
    EXPECT_EQ(alert, "The preset \"Room\" couldn't be deleted.\nIt is no longer loaded.");

    Click("Deletes");
    EXPECT_EQ(GetQuestion()->GetText(), "Delete \"Hall\"?");
    Click("Delete");
    EXPECT_EQ(GetCaption(), "Presets");
    // Finds "Room", which shows that the refused deletion has left its file alone.
    Click("Selects next");
    EXPECT_EQ(GetCaption(), "Room");
    // Stepping past the last preset goes back to the first, which here is the same one.
    Click("Selects next"); // the only one
    EXPECT_EQ(GetCaption(), "Room");
}

TEST_F(HierarchyBrowserPopupTest, NamesAnyPresetThatItDeletes) {
    // The width that the question has to fit into.
    constexpr float room = 260;
    const std::string longName = std::string(80, 'J') + "洞"; // without its end it gets another font
    SaveAs("Room");
    Click("Room"); // opens the pane
    // Quotes, %1, braces and &amp; could each be taken for markup or a placeholder, and must
    // appear just as they are.
    for (const std::string& name : {std::string("\"Wet\" 100%1 {} &amp;"), std::string("洞窟"), longName}) {
        SaveAs(name);
        Click("Deletes");
        const std::string question = GetQuestion()->GetText();
        if (name == longName) {
            // A name that is too long loses its end to an ellipsis, but the quotation mark and the
            // question mark remain.
            const std::string start = "Delete \"JJJ", end = "…\"?";
            EXPECT_TRUE(question.starts_with(start) && question.ends_with(end)) << question;
            // Shortened no more than needed: the text fills at least 240 of the 260.
            EXPECT_GT(GetQuestion()->MeasureContent().width, room - 20);
        } else {
            EXPECT_EQ(question, "Delete \"" + name + "\"?");
        }
        EXPECT_LE(GetQuestion()->MeasureContent().width, room);
        LayOut();
        // The names can't all serve as file names, so their lengths in bytes do: 20, 6 and 83,
        // which keeps the pictures apart.
        Kelvane::ViewPicture(*GetRoots()[1], 2).Write("preset-warning-" + std::to_string(name.size()));
        Click("Cancel");
    }
}

TEST_F(HierarchyBrowserPopupTest, SavesTheLayoutOfItsQuestion) {
    const TemporaryFolder folder;
    canvas->GetResourceOverridePath().Set(String(folder.GetPath()));
    SaveAs("Hall");
    Click("Hall"); // opens the pane
    Click("Deletes");
    // From the label to the window behind it, which is what the layout editor can select and save.
    auto& question = GetQuestion()->GetBackingWindow();
    auto& design = static_cast<UI::Design&>(*question.GetFrame()->GetDesign());
    design.SetSelection({question.GetDesignInterface()});
    design.SaveSelectionLayout(true);
    std::ifstream file(folder / "UI/Layout/Layout_DeletePresetWarning.layout");
    const std::string layout{std::istreambuf_iterator<char>(file), {}};
    // The label itself belongs in the layout, but the name that it shows at the moment doesn't.
    ASSERT_THAT(layout, AllOf(HasSubstr("Question"), Not(HasSubstr("Hall"))));

    // Climbs to the window that the layout belongs to, the nearest one with a key. The loop relies
    // on there being one.
    UI::Window* warning = &question;
    while (warning->layoutKey.IsEmpty())
        warning = warning->GetParent();
    // Loads the layout just saved, which has no preset name in it. The question has to be filled
    // in again, and its buttons must still work.
    warning->ReloadLayout();
    EXPECT_EQ(GetQuestion()->GetText(), "Delete \"Hall\"?");
    Click("Delete");
    EXPECT_EQ(GetCaption(), "Presets");
    canvas->GetResourceOverridePath().Set("");
}

TEST_F(HierarchyBrowserPopupTest, StepsPastWhatOthersHaveDoneToTheFiles) {
    const auto folder = TestSupport::GetTemporaryHome() / "Documents/Quellmark/Halvern/Presets";
    SaveAs("Attic");
    SaveAs("Cave");
    // Written behind the browser's back. The stream is a temporary and closes at the end of the
    // statement, so the file is complete before the next click.
    std::ofstream(folder / "Barn.preset") << "damaged";
    // In order, these are Attic, Barn and Cave. Barn can't be loaded, so the step from Cave goes
    // on to Attic, and the step back passes it as well.
    Click("Selects previous");
    EXPECT_EQ(GetCaption(), "Attic");
    Click("Selects next");
    EXPECT_EQ(GetCaption(), "Cave");
    std::filesystem::remove(folder / "Cave.preset");
    // The loaded preset has lost its file, so the step starts from a name that is no longer there,
    // and still arrives at one that loads.
    Click("Selects next");
    EXPECT_EQ(GetCaption(), "Attic");
}

TEST_F(HierarchyBrowserPopupTest, SaysWhatCannotBeDone) {
    const auto folder = TestSupport::GetTemporaryHome() / "Documents/Quellmark/Halvern/Presets";
    SaveAs("Hall");
    SaveAs("Room");
    std::string alert;
    system.pressButton = [&alert](const String& text, const auto&) {
        // Appends, so that two alerts in place of one would show.
        alert += text.GetBytes();
        return 0u;
    };
    const auto getAlert = [&] {
        EXPECT_EQ(alert, ""); // not in the call, which may be the host's
        loop.Step();
        // Leaves an empty text behind for the next check.
        return std::exchange(alert, "");
    };
    // The name of the other preset, which must not be overwritten.
    system.editText = [](String& name) {
        name = "Hall";
        return true;
    };
    Click("Rename");
    EXPECT_EQ(getAlert(), "The preset \"Room\" couldn't be renamed.\nThere is another one of that name.");
    // Without a change, the update button would be disabled.
    ChangeSound();
    {
        // Lasts until the end of the block, as the lines after it write to the folder again.
        const ReadOnlyFolder readOnly(folder);
        Click("Update");
        EXPECT_EQ(getAlert(), "The preset \"Room\" couldn't be saved.\nPermission denied.");
        SaveAs("Cave");
        EXPECT_EQ(getAlert(), "The preset \"Cave\" couldn't be saved.\nPermission denied.");
        // The failed save of "Cave" has changed nothing: "Room" is still the loaded preset, with
        // its changes.
        Click("*Room"); // opens the pane
        Click("Deletes");
        Click("Delete");
        EXPECT_EQ(getAlert(), "The preset \"Room\" couldn't be deleted.\nPermission denied.");
    }
    EXPECT_EQ(GetCaption(), "*Room");
    std::ofstream(folder / "Hall.preset") << "damaged";
    // The pane is still open from above, so the row can be clicked. This preset was fine when
    // saved and is damaged only on disk.
    ClickRow("Hall");
    EXPECT_EQ(getAlert(), "The preset \"Hall\" couldn't be loaded.\nThe file is damaged.");
    // The %2 must come through the alert's text unchanged, even though that text is put together
    // from parts.
    SaveAs("Wet 100%2");
    system.editText = [](String& name) {
        name = "1/2";
        return true;
    };
    Click("Rename");
    EXPECT_EQ(getAlert(),
              "The preset \"Wet 100%2\" couldn't be renamed.\nA name can't contain / or \\, or be . or ..");
}

TEST_F(HierarchyBrowserPopupTest, EndsWhileTheUserAnswers) {
    SaveAs("Hall");
    // The dialog runs its own loop, in which the host may close the editor. Both references go
    // here, the parent's and the fixture's, so the code behind the dialog returns to a popup that
    // may be gone.
    system.chooseFile = [this](const UI::Native::SaveFileDialogOptions&) {
        popup->RemoveFromParent();
        popup.reset();
        // A real answer, not a cancellation, so that the code after the dialog has something to go
        // on with.
        return FilePath("/nowhere/x");
    };
    Click("New");
    // Shows that the dialog was indeed opened and the handler has run.
    EXPECT_EQ(popup, nullptr);
}

} // namespace

} // namespace OrvelReverb
