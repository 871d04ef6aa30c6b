/*
 * Checks the editable field: how typed text becomes a number, what opens the field, its tool tip
 * and its deletion in mid-edit. The callback platform.editText plays the part of the user: it
 * changes the text and returns whether the entry is accepted. BeginInlineEdit runs it, called
 * directly or through a click or key.
 */
#include "Canvas/UI/Widgets/Entry/Edit.h"

#include "Canvas/UI/KeyCode.h"
#include "Canvas/UI/Widgets/Entry/SimpleEdit.h"
#include "Canvas/UI/Widgets/Texts/Text.h"
#include "Canvas/UI/Widgets/WidgetFixture.h"
#include "Canvas/UI/WindowReference.h"

namespace UI {
namespace {

class EditTest : public WidgetFixture {
protected:
    SimpleEdit& Make(const char* text) const { return *new SimpleEdit(frame.get(), nullptr, "Edit", text); }

    // The callback stays installed for later edits until another replaces it. It keeps only the
    // pointer, so the typed string must outlive it, as literals do.
    void Type(const char* typed) {
        platform.editText = [typed](String& text) {
            text = typed;
            return true;
        };
    }
};

TEST_F(EditTest, ReadsNumbersWithinTheirRange) {
    struct Case {
        const char *typed, *text;
        std::optional<float> number;
    };

    SimpleEdit& edit = Make("5");
    edit.numberRange = {0, 10};
    int commits = 0;
    edit.TextCommitted.Connect(*canvas, [&] { ++commits; });
    const auto check = [&](std::initializer_list<Case> cases) {
        for (const auto& [typed, text, number] : cases) {
            Type(typed);
            edit.BeginInlineEdit();
            EXPECT_EQ(edit.GetText(), text) << typed;
            EXPECT_EQ(edit.GetNumber(), number) << typed;
        }
    };
    // Finite and infinite numbers are clamped, so 12 becomes 10 and -inf becomes 0. Text that is
    // no number, nan included, empties the field.
    check({{"12", "10.0", 10.f}, {"abc", "", {}}, {"", "", {}}, {"nan", "", {}}, {"-inf", "0.0", 0.f}});
    edit.acceptHexadecimal = true;
    edit.numberRange = {0, 255};
    // Only the $ form is written back as hexadecimal. $1FF is 511: its text stays, but the number
    // is clamped to 255.
    check({{"$ff", "0xFF", 255.f},
           {"$1FF", "0x1FF", 255.f},
           {"0xff", "255.0", 255.f},
           {"ff", "ff", {}},
           {"0xZZ", "", {}}});
    edit.adaptiveDecimals = true;
    edit.numberRange = {-1, 1};
    // Rounding affects the text alone: .007 is shown as 0.01, yet GetNumber still returns .007.
    check(
        {{"0.5", "0.5", .5f}, {"0.05", "0.05", .05f}, {"0.007", "0.01", .007f}, {"0.000001", "0", .000001f}});
    // 5 + 5 + 4 cases: an accepted entry commits even if its text was refused or left the field
    // unchanged.
    EXPECT_EQ(commits, 14);

    // With the minimum above the maximum the field holds plain text: 12 gets no decimals and
    // yields no number.
    edit.numberRange = {1, 0};
    edit.forbiddenCharacters = {',', ' '};
    check({{"1, 2", "12", {}}});
    platform.editText = [](String& text) {
        text = "never mind";
        return false;
    };
    edit.BeginInlineEdit();
    EXPECT_EQ(edit.GetText(), "12");
}

TEST_F(EditTest, OpensItsFieldByMouseAndKeys) {
    SimpleEdit& edit = Make("text");
    int opened = 0, optionClicks = 0;
    edit.EditStarted.Connect(*canvas, [&] { ++opened; });
    edit.OptionClicked.Connect(*canvas, [&] { ++optionClicks; });
    Drag({{5, 5}});
    EXPECT_EQ(frame->GetFocusWindow(), &edit);
    for (const auto& [key, opens] :
         {std::pair(KeyCode::F2, true), {KeyCode::Enter, true}, {KeyCode::Return, false}})
        EXPECT_EQ(PressKey(key), opens) << key;
    // One click, F2 and Enter. Return neither opens the field nor counts as handled.
    EXPECT_EQ(opened, 3);

    platform.modifiers = InputFlag::Option;
    edit.numberRange = {0, 9};
    edit.defaultNumber = 3;
    Drag({{5, 5}});
    EXPECT_EQ(edit.GetText(), "3.0");
    edit.reportOptionClicks = true;
    Drag({{5, 5}});
    EXPECT_EQ(optionClicks, 1);
    EXPECT_EQ(opened, 3);
}

TEST_F(EditTest, ShowsTheFullTextAsToolTipWhileItIsShortened) {
    SimpleEdit& edit = Make("short");
    edit.SetToolTip("owner's");
    edit.shortenWithEllipsis = true;
    edit.UpdateDisplayedText();
    EXPECT_EQ(edit.GetToolTip(), "owner's");
    int changes = 0;
    edit.TextChanged.Connect(*canvas, [&] { ++changes; });
    // The second call sets the same text and so must not emit TextChanged again.
    for (int i = 0; i < 2; ++i)
        edit.SetText("a text that is much wider than its field");
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(edit.GetToolTip(), edit.GetText());
    EXPECT_TRUE(static_cast<Text*>(edit.GetChildren()[0])->GetText().EndsWith("…"));
    edit.SetText("short");
    EXPECT_EQ(edit.GetToolTip(), "owner's");
}

TEST_F(EditTest, MayGoWhileItsFieldIsOpen) {
    for (const bool isWholeFrame : {false, true}) {
        frame = MakeFrame();
        SimpleEdit& edit = Make("text");
        // Destroys the field, or the whole frame, while its own edit is running, then still writes
        // to text. That string therefore can't be a member of the field.
        platform.editText = [&](String& text) {
            isWholeFrame ? frame.reset() : delete &edit;
            text = "typed";
            return true;
        };
        Drag({{5, 5}});
        EXPECT_EQ(frame == nullptr, isWholeFrame);
    }
    frame = MakeFrame();
    for (const auto signal : {&Edit::EditStarted, &Edit::TextCommitted, &Edit::TextChanged}) {
        const WindowReference edit(&Make("text"));
        Type("typed");
        (static_cast<Edit*>(edit.Get())->*signal).Connect(*canvas, [&edit] { delete edit.Get(); });
        static_cast<Edit*>(edit.Get())->BeginInlineEdit();
        // A field that outlived the inline edit gets a change of text, so that each of the three
        // signals has had its chance to delete it.
        if (edit.Get())
            static_cast<Edit*>(edit.Get())->SetText("other");
        EXPECT_EQ(edit.Get(), nullptr);
    }
}

} // namespace
} // namespace UI
