/*
 * Drives a property editor for two selected windows through its rows, color picker, scroll view
 * and buttons, and checks what arrives in the windows. A selection travels through the shared
 * design aid, and the rows then work on the new windows. An edit comes in two steps, its start and
 * then the entered text, so that the editor can tell whom the text was meant for. File dialogs
 * take their answers from the desktop in memory, which must have them before the button is
 * clicked.
 */
#include "Canvas/UI/Design/PropertyEditor.h"

#include "Canvas/UI/Design/DesignAid.h"
#include "Canvas/UI/Design/PropertyRowView.h"
#include "Canvas/UI/Widgets/Buttons/SimplePushButton.h"
#include "Canvas/UI/Widgets/Color/ColorPicker.h"
#include "Canvas/UI/Widgets/ComboBox/ComboBox.h"
#include "Canvas/UI/Widgets/Scrolling/ScrollView.h"
#include "Controller/StringParamConfigFile.h"
#include "Platform/Window/MemoryDesktop.h"
#include "support/Editor.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

using namespace UI;
using Column = PropertyTable::Column;

// Looks at direct children, not deeper. The first child with the name decides, so a widget of
// another type gives null just as a missing one does.
template <typename T>
T* Find(Window& parent, const char* name) {
    for (Window* const child : parent.GetChildren())
        if (child->GetName() == name)
            return dynamic_cast<T*>(child);
    return nullptr;
}

class PropertyEditorTest : public testing::Test {
protected:
    PropertyEditorTest() {
        // The view gets its size before a test selects anything, and both windows start with the
        // same Margin, so a later difference between them comes from an edit.
        view.SetWindowRect(0, 0, 700, 400);
        for (Window* const window : {&first, &second})
            window->AddProperty<int>("Margin", "Int", 4);
    }

    // The scroll view may have children other than rows, which the cast passes over. Tests go on
    // using the returned row after another selection, so the editor has to reuse its row views and
    // not delete them.
    PropertyRowView* FindRow(const char* property) {
        for (Window* const child : Find<ScrollView>(view, "PropertiesScrollView")->GetChildren())
            if (auto* const row = dynamic_cast<PropertyRowView*>(child);
                row && row->GetProperty().name == property)
                return row;
        return nullptr;
    }

    // The picker is the root window of a frame of its own on the same canvas, so it is looked for
    // among the canvas's frames and not under the view.
    ColorPicker* FindPicker() {
        for (Frame* const shown : editor.GetCanvas().GetFrames())
            if (auto* const found = dynamic_cast<ColorPicker*>(shown->GetRootWindow()))
                return found;
        return nullptr;
    }

    // The list is replaced before the notification, so that whoever is notified already finds the
    // new selection.
    void Select(DesignItems items) {
        aid.selectedWindows = std::move(items);
        aid.selectionChanged();
    }

    // The order matters: the aid, the windows and the view are built from the editor's canvas and
    // frame, and the aid must exist before the view that takes it.
    TestSupport::Editor editor{{700, 400}, 2};
    DesignAid aid{editor.GetCanvas()};
    Window first{editor.GetCanvas().GetOffscreenFrame(), nullptr, "First"},
        second{editor.GetCanvas().GetOffscreenFrame(), nullptr, "Second"};
    PropertyEditor& view = *new PropertyEditor(editor.GetFrame(), aid);
};

TEST_F(PropertyEditorTest, ChangesWhatIsSelected) {
    Select({first.GetDesignInterface(), second.GetDesignInterface()});
    int edits = 0;
    aid.propertyEdited.Connect(first, [&edits] { ++edits; });
    PropertyRowView* const row = FindRow("Margin");
    ASSERT_TRUE(row);
    // The start of an edit settles which windows the following text is for, so it precedes the
    // first ValueEntered and is repeated before the later ones.
    row->EditStarted();
    row->ValueEntered("7", Column::Serialized);
    EXPECT_EQ(first.GetProperty<int>("Margin"), 7);
    EXPECT_EQ(second.GetProperty<int>("Margin"), 7);
    // The signal comes once per changed window, not once per entered text: one "7" for two windows
    // makes 2.
    EXPECT_EQ(edits, 2);
    editor.GetPicture("property-editor");

    auto* const choice = Find<ComboBox>(view, "Selected Windows ComboBox");
    // Entry 2 narrows the editing to the second window. Both stay selected, yet 8 reaches the
    // second one and the first keeps 7.
    choice->Select(2);
    row->EditStarted();
    row->ValueEntered("8", Column::Live);
    EXPECT_EQ(first.GetProperty<int>("Margin"), 7);
    EXPECT_EQ(second.GetProperty<int>("Margin"), 8);

    // What is typed for one window isn't written into another.
    row->EditStarted();
    // The first window is still selected here, but the edit began while the combo box stood on the
    // second, so "9" must not reach the first.
    Select({first.GetDesignInterface()});
    row->ValueEntered("9", Column::Live);
    EXPECT_EQ(first.GetProperty<int>("Margin"), 7);
}

TEST_F(PropertyEditorTest, ColorsGoOnlyWhereTheEditBegan) {
    constexpr std::uint32_t red = 0xFFFF0000, green = 0xFF00FF00;
    const std::uint32_t before = first.GetColor();
    Select({first.GetDesignInterface()});
    PropertyRowView* const row = FindRow("Color");
    row->ColorClicked();
    ColorPicker* const picker = FindPicker();
    ASSERT_TRUE(picker);
    EXPECT_EQ(first.GetColor(), before); // showing it changes nothing
    picker->SetColor(red, true);
    EXPECT_EQ(first.GetColor(), red);
    row->EditStarted();
    // The text has six digits and no alpha; "00FF00" becomes 0xFF00FF00. The open picker has to
    // follow an edit made in the row, or it would go on showing red.
    row->ValueEntered("00FF00", Column::Serialized);
    EXPECT_EQ(picker->GetColor(), green);

    Select({second.GetDesignInterface()});
    // The picker was opened for the first window, so a color set after the selection moved must
    // not reach the second. Comparing with the first window's old color works because both windows
    // start with the same one.
    picker->SetColor(red, true);
    EXPECT_EQ(second.GetColor(), before);
    EXPECT_FALSE(picker->GetFrame()->hostWindow->IsVisible());
}

TEST_F(PropertyEditorTest, CancellingGivesEachWindowItsOwnColor) {
    constexpr std::uint32_t red = 0xFFFF0000, green = 0xFF00FF00, blue = 0xFF0000FF;
    Select({second.GetDesignInterface()});
    PropertyRowView* const row = FindRow("Color");
    // Gives the second window a color of its own while the first keeps its default, so that
    // cancelling has two different states to restore.
    row->EditStarted();
    row->ValueEntered("0000FF", Column::Serialized);
    const std::uint32_t firstColor = first.GetColor();
    ASSERT_EQ(second.GetColor(), blue);

    Select({first.GetDesignInterface(), second.GetDesignInterface()});
    row->ColorClicked();
    ColorPicker* const picker = FindPicker();
    ASSERT_TRUE(picker);
    // Two colors in a row show that cancelling goes back to the state before the picker opened,
    // not just one step: the second window goes blue, red, green and then blue again.
    for (const std::uint32_t color : {red, green}) {
        picker->SetColor(color, true);
        EXPECT_EQ(first.GetColor(), color);
        EXPECT_EQ(second.GetColor(), color);
    }
    Find<SimplePushButton>(*picker, "Reject Button")->GetClickedSignal().Emit();
    EXPECT_EQ(first.GetColor(), firstColor);
    EXPECT_EQ(second.GetColor(), blue);
    // Restoring the color alone isn't enough. The first window had no explicit color before, so
    // its mark must be gone again, while the second keeps its mark.
    EXPECT_FALSE(first.GetProperties().find("Color")->setExplicitly);
    EXPECT_TRUE(second.GetProperties().find("Color")->setExplicitly);
}

TEST_F(PropertyEditorTest, MakesLayoutKeysOfFiles) {
    auto& folder = editor.GetCanvas().GetResourceOverridePath();
    folder.Set("/edited/");
    Select({first.GetDesignInterface()});
    // A file in UI/Layout below the override folder is named relative to that directory; one from
    // elsewhere keeps its full path. Both lose the extension.
    for (const auto& [file, key] : {std::pair("/edited/UI/Layout/Panel.layout", "Panel"),
                                    std::pair("/elsewhere/Panel.layout", "/elsewhere/Panel")}) {
        // The answer has to be waiting before the click, because the key is checked right after
        // SimulateClick returns.
        editor.GetDesktop().WillAnswer(Platform::MemoryDesktop::FilesAnswer(
            [file = std::string(file)](const auto&) { return std::vector{file}; }));
        Find<SimplePushButton>(view, "Layout Browse Button")->SimulateClick();
        EXPECT_EQ(first.layoutKey, key);
    }
    // "/edited" is how "/edited-before" begins, but not a folder that contains it. A plain
    // comparison of beginnings would take the file for one of the folder's own.
    for (const char* const other : {"/edited", ""}) {
        folder.Set(other);
        editor.GetDesktop().WillAnswer(Platform::MemoryDesktop::FilesAnswer(
            [](const auto&) { return std::vector<std::string>{"/edited-before/Panel.layout"}; }));
        Find<SimplePushButton>(view, "Layout Browse Button")->SimulateClick();
        EXPECT_EQ(first.layoutKey, "/edited-before/Panel") << other;
    }
    folder.Set("");
    EXPECT_FALSE(Find<SimplePushButton>(view, "Save Layout Button")->IsEnabled());
}

TEST_F(PropertyEditorTest, ShowsOnlyAsManyRowsAsItNeeds) {
    // A reference to the view's own list, so the sizes below are those after the latest selection.
    const auto& items = Find<ScrollView>(view, "PropertiesScrollView")->GetItems();
    Select({first.GetDesignInterface()});
    EXPECT_LT(items.size(), PropertyEditor::largestCount);
    for (unsigned i = 0; i < 100; ++i)
        first.AddProperty<int>("Extra " + String::FromUnsigned(i), "Int", 0);
    // Selecting the same window again makes the editor gather its properties anew; the 100 added
    // ones then run into the limit on rows.
    Select({first.GetDesignInterface()});
    EXPECT_EQ(items.size(), PropertyEditor::largestCount);
    EXPECT_EQ(editor.GetFrame().tabOrder.size(), 2 * items.size()); // all saved values, then the live ones
    // Without a selection the items may stay in the list for later use; what counts is that none
    // is included in the layout.
    Select({});
    EXPECT_TRUE(std::ranges::none_of(items, &ScrollView::Item::included));
}

} // namespace
