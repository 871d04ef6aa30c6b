/*
 * Lets a developer choose a window class, enter a name and place a new window in the designed
 * frame. A choice in the box or a click on an example ends in SelectClass, which keeps className,
 * the box and the examples in step. The create button starts BeginPlacement, which hands class,
 * name and parent to the design and locks the entry controls. When the aid reports the end of the
 * placement, or the designed frame is gone, EndPlacement clears the name and makes the tool ready
 * for the next window.
 */
#include "Canvas/UI/Design/WindowMaker.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Design/Design.h"
#include "Canvas/UI/Design/DesignAid.h"
#include "Canvas/UI/Design/ExampleWindowItem.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Widgets/Buttons/SimplePushButton.h"
#include "Canvas/UI/Widgets/ComboBox/ComboBox.h"
#include "Canvas/UI/Widgets/Entry/SimpleEdit.h"
#include "Canvas/UI/Widgets/Scrolling/ScrollView.h"
#include "Canvas/UI/Widgets/Texts/Text.h"
#include "Canvas/UI/WindowFactory.h"

#include <algorithm>

namespace UI {

namespace {

using namespace ToolControls;

constexpr unsigned black = 0xFF000000;

} // namespace

WindowMaker::WindowMaker(Frame& toolFrame, DesignAid& designAid)
    : ToolWindow(toolFrame, "WindowMaker"),
      aid(designAid),
      parentText(MakeLabel(*this, "Parent Text")),
      classBox(new ComboBox(&toolFrame, this, "Windows ComboBox", "Type: ")),
      nameEdit(MakeEdit(*this, "Window Name Edit")),
      nameLabel(MakeLabel(*this, "Name Text", "Name:")),
      createButton(MakeButton(*this, "Create Button", "Create")),
      list(new ScrollView(&toolFrame, this, "Window Scroll View",
                          {.layout = ScrollViewOptions::Layout::VerticalStack, .borderColor = black})) {
    // The base constructor has already set its own background, which this replaces.
    toolFrame.backgroundColor = 0xFFCCCCCD;
    PlaceAt(*parentText, {5, 12});
    classBox->SetWindowRect(49, 30, 180, 18);
    classBox->SetColor(black);
    if (classBox->GetLabel())
        classBox->GetLabel()->SetColor(black);
    nameEdit->SetWindowRect(49, 50, 180, 18);
    PlaceAt(*nameLabel, {9, 52});
    createButton->SetWindowRect(90, 80, 100, 20);
    createButton->SetEnabled(false);
    MakeExamples();
    // Connected after MakeExamples, so the first selection made there doesn't come back through
    // this handler.
    classBox->SelectionChanged.Connect(*this, [this] {
        if (const auto index = classBox->GetSelectedIndex())
            SelectClass(classBox->GetItems()[*index]);
    });
    nameEdit->TextCommitted.Connect(*this,
                                    [this] { createButton->SetEnabled(!nameEdit->GetText().IsEmpty()); });
    createButton->GetClickedSignal().Connect(*this, [this] { BeginPlacement(); });
    aid.selectionChanged.Connect(*this, [this] { ShowParent(); });
    aid.placementEnded.Connect(*this, [this] { EndPlacement(); });
    // Without a designed frame there is nowhere to click.
    aid.designFrameChanged.Connect(*this, [this] {
        if (!aid.GetDesignFrame())
            EndPlacement();
    });
    ShowParent();
    // Has to follow ShowParent, which writes to the same text and would replace the notice.
    if (examples.empty()) {
        parentText->SetTextProperty("No window factory classes have been registered.");
        parentText->SetToolTip(
            "To create windows dynamically, you must register their classes with the window "
            "factory.\nSee Canvas/UI/WindowFactoryRegistration for an example of how to do "
            "this.");
    }
    SetTabOrder({classBox, nameEdit, createButton});
}

void WindowMaker::MakeExamples() {
    std::vector<String> names;
    // Layout is held back while the items are appended, so the list is laid out once at the end
    // and not for each example.
    list->layoutSuspended = true;
    for (const auto& [known, creator] : GetFrame()->GetCanvas()->GetWindowFactory().GetCreators()) {
        auto* const example = new ExampleWindowItem(GetFrame(), list, known);
        example->Clicked.Connect(*this, [this, example] { SelectClass(example->GetClassName()); });
        list->AppendItem(example);
        // Both vectors grow together, so an index into the box's items is also the index of the
        // matching example. SelectClass relies on this.
        examples.push_back(example);
        names.push_back(known);
    }
    list->layoutSuspended = false;
    list->LayoutItems();
    classBox->SetItems(names);
    if (!names.empty())
        SelectClass(names[0]);
    nameEdit->SetEnabled(!names.empty());
}

// Goes through all examples, so that the one selected before is deselected as well. A name without
// an example still becomes className, but then nothing is marked and the box keeps its selection.
void WindowMaker::SelectClass(const String& chosen) {
    className = chosen;
    for (std::size_t i = 0; i < examples.size(); ++i) {
        const bool isChosen = examples[i]->GetClassName() == className;
        examples[i]->SetSelected(isChosen);
        if (!isChosen)
            continue;
        classBox->SetSelectedIndex(static_cast<unsigned>(i));
        // The example's place is shifted by the scroll position, so that the ranges count from the
        // start of the content and not from the part now in view.
        const Rect place = examples[i]->GetRect().Moved(list->GetScrollPosition());
        list->EnsureVisible({place.left, place.right}, {place.top, place.bottom});
    }
}

DesignItem* WindowMaker::GetChosenParent() const {
    return aid.selectedWindows.size() == 1 ? aid.selectedWindows[0] : nullptr;
}

// Tells three cases apart: one selected window is named as the parent, while none and several both
// mean no parent, with a different hint for each.
void WindowMaker::ShowParent() {
    DesignItem* const chosen = GetChosenParent();
    parentText->SetTextProperty(chosen ? String("Parent: %1").Arg(GetLabel(*chosen))
                                : aid.selectedWindows.empty()
                                    ? String("No parent (select a window to use it as a parent)")
                                    : String("No parent (select one window to use it as a parent)"));
}

void WindowMaker::BeginPlacement() {
    Design* const design = aid.GetDesign();
    if (!design)
        return;
    design->BeginPlacement(className, nameEdit->GetText(), GetChosenParent());
    parentText->SetTextProperty(
        String("Click to place the new %1 '%2'").Arg(className).Arg(nameEdit->GetText()));
    // The type is spelled out because the three pointers have different types, from which no
    // common list type can be deduced.
    for (Window* control : std::initializer_list<Window*>{classBox, nameEdit, createButton})
        control->SetEnabled(false);
}

// The next window needs a name of its own.
void WindowMaker::EndPlacement() {
    classBox->SetEnabled(true);
    nameEdit->SetEnabled(!examples.empty());
    nameEdit->SetText("");
    // The name has just been emptied, so the button waits until a new one is committed.
    createButton->SetEnabled(false);
    ShowParent();
}

void WindowMaker::OnRectChanged() {
    // The list takes the space below the controls with a margin of 10. In a tool of 600 by 500 it
    // is 580 wide and 385 high, and ends at 490.
    if (list)
        list->SetWindowRect(10, 105, GetWidth() - 20, GetHeight() - 115);
}

} // namespace UI
