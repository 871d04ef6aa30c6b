/*
 * Checks the menus, text fields, message boxes and file panels that wait for the user. A test
 * queues an answer with the in-memory desktop, often a function that also inspects what would be
 * shown, and then asks its question. The desktop uses the answer at that moment, and the outcome
 * comes back through return values, signals, callbacks or output pointers. Run posts a question to
 * the run loop; one test asks outside of it on purpose.
 */
#include "Canvas/UI/FocusIndicatorBase.h"
#include "Canvas/UI/Native/FileDialogs.h"
#include "Canvas/UI/Native/MessageBox.h"
#include "Canvas/UI/Native/PlatformSupport.h"
#include "Canvas/UI/Window.h"
#include "Platform/Base/RunLoop.h"
#include "support/Editor.h"

#include <gtest/gtest.h>

#include <functional>
#include <string>
#include <vector>

namespace UI::Native {
namespace {

using Names = std::vector<std::string>;

class QuestionsTest : public testing::Test {
protected:
    // Questions are asked by the run loop's items.
    void Run(const std::function<void()>& question) {
        // Shows that the posted item really ran, and afterwards that it used up the queued
        // answers. Answers therefore have to be queued before the call or during the question.
        bool answered = false;
        Platform::RunLoop::Get().Post([&] {
            question();
            answered = true;
        });
        editor.RunEvents();
        EXPECT_TRUE(answered);
        EXPECT_FALSE(editor.GetDesktop().HasAnswersLeft());
    }

    void* GetNativeView() { return editor.GetHostWindow().GetNativeView(); }

    TestSupport::Editor editor;
};

TEST_F(QuestionsTest, MenusRunThePickedItem) {
    auto menu = std::make_unique<PopupMenu>();
    const auto submenu = std::make_shared<PopupMenu>();
    Tracker tracker;
    std::string picked;
    const auto log = [&](Signal<>& signal, const char* name) {
        signal.Connect(tracker, [&picked, name] { picked += name; });
    };
    // A single & is dropped from the shown label, a double one becomes one, and the key is shown
    // as Ctrl+X.
    log(menu->AddItem("&Cut", {.key = 'X', .modifiers = InputFlag::Command}), "cut");
    menu->AddSeparator();
    log(menu->AddItem("Save && Load", {.checked = true, .id = 40}), "save");
    menu->AddItem("More", {.submenu = submenu});
    log(submenu->AddItem("Deep"), "deep");
    log(submenu->AddItem("Deeper", {.id = 7}), "deeper");
    log(menu->AddItem("Last"), "last");
    // Positions count the separator too: Cut 0, separator 1, Save 2, More 3, Last 4.
    menu->SetItemEnabled(4, false);

    // Gives no value when the menu was dismissed, otherwise the number of the picked item.
    const auto popUp = [&] {
        std::optional<unsigned> answer;
        picked.clear();
        Run([&] {
            if (const auto result = menu->PopUp(GetNativeView(), {10, 10}))
                answer = *result;
        });
        return answer;
    };

    editor.GetDesktop().WillAnswer([&](const Platform::Menu& shown) -> std::optional<unsigned> {
        EXPECT_EQ(shown.size(), 5u);
        EXPECT_EQ(shown[0].label, "Cut");
        EXPECT_EQ(shown[0].keyText, "Ctrl+X");
        EXPECT_TRUE(shown[1].separator);
        EXPECT_EQ(shown[2].label, "Save & Load");
        EXPECT_TRUE(shown[2].checked);
        EXPECT_FALSE(shown[4].enabled);
        return shown[2].id;
    });
    EXPECT_EQ(popUp(), 40u);
    EXPECT_EQ(picked, "save");
    editor.GetDesktop().WillPick("Deeper");
    EXPECT_EQ(popUp(), 7u);
    EXPECT_EQ(picked, "deeper");
    editor.GetDesktop().WillPick("Cut");
    // Cut has no id, so the answer is its position, 0. The same rule gives 5 for the item added
    // below.
    EXPECT_EQ(popUp(), 0u);
    editor.GetDesktop().WillDismissMenu();
    EXPECT_EQ(popUp(), std::nullopt);
    EXPECT_EQ(picked, "");

    // The pick may be the end of the menu, and of the editor.
    menu->AddItem("Close").Connect(tracker, [&] {
        // Menu and editor are gone before PopUp returns, and it still has to deliver the answer.
        menu.reset();
        editor.Close();
    });
    editor.GetDesktop().WillPick("Close");
    EXPECT_EQ(popUp(), 5u);
}

TEST_F(QuestionsTest, TextFieldsEditInPlace) {
    String text = "12.5 dB";
    bool accepted = false;
    const auto edit = [&](checked_value<int> width, int alignment) {
        Run([&] {
            accepted = GetPlatformSupportFactory().EditTextInline(editor.GetFrame(), {50, 60}, text, width,
                                                                  {'%'}, alignment);
        });
    };
    editor.GetDesktop().WillAnswer([](const Platform::TextFieldSpec& field) -> std::optional<std::string> {
        EXPECT_EQ(field.text, "12.5 dB");
        EXPECT_EQ(field.centre, (Platform::Point{50, 60}));
        EXPECT_EQ(field.width, 100);
        EXPECT_EQ(field.refusedCharacters, "%");
        EXPECT_EQ(field.alignment, Platform::TextFieldSpec::Alignment::Centre);
        return "3";
    });
    // Without a width the field is 100 wide, and alignment 1 means centred.
    edit({}, 1);
    EXPECT_TRUE(accepted);
    EXPECT_EQ(text, "3");
    editor.GetDesktop().WillCancelText();
    // After a cancel the text keeps the 3 from before.
    edit(40, 3);
    EXPECT_FALSE(accepted);
    EXPECT_EQ(text, "3");
}

TEST_F(QuestionsTest, TextFieldsHideTheFocusRing) {
    Frame& frame = editor.GetFrame();
    auto* const control = new Window(&frame, nullptr, "control");
    editor.GetView().TakeKeys();
    frame.SetFocus(control);
    frame.ShowFocusRing();
    const Window& ring = frame.GetFocusIndicator()->GetWindow();
    const auto ask = [&] {
        String text;
        GetPlatformSupportFactory().EditTextInline(frame, {50, 60}, text);
    };
    // Expects the ring to show before the question, so a second call also proves that it came back
    // after the first.
    const auto edit = [&](const std::function<void()>& during) {
        EXPECT_TRUE(ring.IsVisible());
        editor.GetDesktop().WillAnswer([&](const Platform::TextFieldSpec&) {
            control->SetWindowRect(10, 10, 50, 20); // as when the host moves it
            EXPECT_FALSE(ring.IsVisible());
            during();
            return std::nullopt;
        });
        Run(ask);
    };
    edit([&] { // another field may open and close meanwhile
        editor.GetDesktop().WillCancelText();
        // The inner field ends while the outer one is still open, so the ring has to stay hidden
        // until the outer one ends too.
        ask();
        EXPECT_FALSE(ring.IsVisible());
    });
    // Comes last, as the editor is gone afterwards; nothing reads the ring once during() has
    // returned.
    edit([&] { editor.Close(); });
}

TEST_F(QuestionsTest, MessageBoxesAnswerWhatThePressedButtonMeans) {
    struct Case {
        // Of the fields, pressed is the label to press, answer is what ShowMessageBox returns, and
        // cancelled is what it stores if it was given a pointer.
        MessageBoxOptions options;
        Names buttons;
        std::string pressed;
        bool answer;
        bool cancelled;
    };

    bool cancelled = false;
    // A pointer for cancelled adds a Cancel button to Yes and No. Retry takes the place of OK when
    // both are asked for, and it stays first even if positiveFirst is false.
    const Case cases[] = {
        {{}, {"OK"}, "OK", true, false},
        {{.yesNo = true, .positiveFirst = false}, {"No", "Yes"}, "Yes", true, false},
        {{.yesNo = true, .positiveFirst = false}, {"No", "Yes"}, "No", false, false},
        {{.yesNo = true, .cancelled = &cancelled}, {"Yes", "Cancel", "No"}, "No", false, false},
        {{.yesNo = true, .cancelled = &cancelled}, {"Yes", "Cancel", "No"}, "Cancel", false, true},
        {{.okCancel = true, .positiveFirst = false, .cancelled = &cancelled},
         {"Cancel", "OK"},
         "OK",
         true,
         false},
        {{.okCancel = true, .positiveFirst = false, .cancelled = &cancelled},
         {"Cancel", "OK"},
         "Cancel",
         false,
         true},
        {{.okCancel = true, .retryCancel = true}, {"Retry", "Cancel"}, "Retry", true, false},
        {{.retryCancel = true, .positiveFirst = false}, {"Retry", "Cancel"}, "Cancel", false, false},
    };
    for (const auto& [options, buttons, pressed, answer, isCancelled] : cases) {
        // Starts with the opposite value, so the box has to write the right one, be it true or
        // false.
        cancelled = !isCancelled;
        editor.GetDesktop().WillAnswer([&](const Platform::AlertSpec& alert) -> std::optional<unsigned> {
            EXPECT_EQ(alert.text, "Really?");
            EXPECT_EQ(alert.style, Platform::AlertSpec::Style::Warning);
            EXPECT_EQ(alert.buttons, buttons);
            // The desktop's answer is the position of the button: Cancel in Yes, Cancel, No gives
            // 1.
            return std::ranges::find(alert.buttons, pressed) - alert.buttons.begin();
        });
        Run([&] { EXPECT_EQ(ShowMessageBox("Really?", MessageStyle::Warning, options), answer); });
        if (options.cancelled) {
            EXPECT_EQ(cancelled, isCancelled);
        }
    }
}

// In calls that mustn't wait, a message without a choice comes later.
TEST_F(QuestionsTest, MessagesOutsideOfTheRunLoopArePosted) {
    // Returns true at once although no answer is queued yet; the box is shown only when the events
    // run.
    EXPECT_TRUE(ShowMessageBox("Done", MessageStyle::Information));
    editor.GetDesktop().WillPress("OK");
    editor.RunEvents();
    EXPECT_FALSE(editor.GetDesktop().HasAnswersLeft());
}

TEST_F(QuestionsTest, SavePanelsChooseAmongFilterOrFormats) {
    FilePath chosen;
    editor.GetDesktop().WillAnswer(
        [](const Platform::FilePanelSpec& panel) -> std::optional<std::vector<std::string>> {
            EXPECT_EQ(panel.kind, Platform::FilePanelSpec::Kind::Save);
            EXPECT_EQ(panel.folder, "/presets/");
            EXPECT_EQ(panel.extensions, (Names{"preset", "txt"}));
            return Names{"/presets/mine.preset"};
        });
    // The filter is split at the semicolon, and the panel gets its parts without the leading *.
    // characters.
    Run([&] { chosen = ShowSaveFileDialog({.folder = FilePath("/presets/"), .filter = "*.preset;*.txt"}); });
    EXPECT_EQ(chosen.GetText(), "/presets/mine.preset");

    // Neither 0 nor 1, so the checks show that the format is set to 0 before the panel opens and
    // to 1 by the change.
    unsigned format = 9;
    int optionsShown = 0;
    editor.GetDesktop().WillAnswer(
        [&](const Platform::FilePanelSpec& panel) -> std::optional<std::vector<std::string>> {
            EXPECT_EQ(format, 0u);
            // With a format to choose, the panel gets formats and no extensions, though a filter
            // is given.
            EXPECT_TRUE(panel.extensions.empty());
            EXPECT_EQ(panel.formats.at(1).extension, "aif");
            panel.formatChanged(1);
            panel.optionsClicked();
            // No value stands for a cancelled panel: the path is null, but the changed format
            // remains.
            return {};
        });
    Run([&] {
        chosen = ShowSaveFileDialog(
            {.filter = "*.preset", .outputOptions = [&](void*) { ++optionsShown; }, .chosenFormat = &format});
    });
    EXPECT_TRUE(chosen.IsNull());
    EXPECT_EQ(format, 1u);
    EXPECT_EQ(optionsShown, 1);
}

TEST_F(QuestionsTest, OpenPanelsChooseFilesAndFolders) {
    std::vector<FilePath> all;
    std::string selected;
    bool ticked = true;
    editor.GetDesktop().WillAnswer(
        [](const Platform::FilePanelSpec& panel) -> std::optional<std::vector<std::string>> {
            EXPECT_TRUE(panel.multiple);
            EXPECT_EQ(panel.extensions, (Names{"png", ""})); // also files without an extension
            // Both callbacks run while the panel is open, before it has an answer.
            panel.selectionChanged("/a.png");
            panel.checkBoxes.at(0).clicked(false);
            return Names{"/a.png", "/b.png"};
        });
    Run([&] {
        const OpenFileDialogOptions options{
            .extensions = ".png\n",
            .checkBoxes = {{.label = "Mono", .ticked = true, .clicked = [&](bool now) { ticked = now; }}},
            .allSelected = &all,
            .selectionChanged = [&](const String& path) { selected = path.GetBytes(); }};
        // The first file is returned, and both are stored in all.
        EXPECT_EQ(ShowOpenFileDialog(options).GetText(), "/a.png");
    });
    EXPECT_EQ(all.size(), 2u);
    EXPECT_EQ(selected, "/a.png");
    EXPECT_FALSE(ticked);

    editor.GetDesktop().WillChooseFiles({"/pictures"});
    // The path of a folder gets a closing slash, which the desktop's answer lacks.
    Run([] { EXPECT_EQ(ChooseFolder(FilePath("/")).GetText(), "/pictures/"); });
    // Choosing nothing gives a null path rather than the folder the panel started in.
    editor.GetDesktop().WillChooseFiles({});
    Run([] { EXPECT_TRUE(ChooseFolder(FilePath("/")).IsNull()); });
}

} // namespace
} // namespace UI::Native
