// Commands of design mode that do more than select and move.
#include "Canvas/UI/ActiveDialog.h"
#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/CanvasLayout.h"
#include "Canvas/UI/Design/Design.h"
#include "Canvas/UI/Design/DesignAid.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Native/PlatformSupport.h"
#include "Canvas/UI/Window.h"
#include "VyxBase/Util/ConfigFile.h"

#include <algorithm>
#include <cctype>
#include <cstdio>

namespace UI {

namespace {

using Tool = DesignAid::Tool;

// Whether the letters come in that order, whatever stands between them.
bool MatchesLetters(const String& name, const String& letters) {
    // The search for a letter starts just after the previous match, so order counts and a repeated
    // letter needs a second occurrence. In "MainToolBar", "MTB" matches at 0, 4 and 8, while "TM"
    // fails because no M follows the T. Empty letters match any name.
    std::size_t position = 0;
    for (const char letter : letters.GetView()) {
        const auto found = name.FindChar(letter, static_cast<unsigned>(position), false);
        if (!found)
            return false;
        position = *found + 1;
    }
    return true;
}

// FindWindowByName applies this to both the name and the search text, so spaces in either make no
// difference.
String WithoutBlanks(const String& text) { return text.ReplaceAll(" ", ""); }

} // namespace

// Layout files.

void Design::SaveSelectionLayout(bool nearest) {
    const auto* dialog = frame.GetActiveDialog();
    const bool isDialogShown = dialog && dialog->IsEffectivelyVisible();
    // The search for a layout key starts at the first selected window, or at the root window when
    // nothing is selected.
    DesignItem* item = !selection.empty()      ? selection[0]
                       : frame.GetRootWindow() ? frame.GetRootWindow()->GetDesignInterface()
                                               : nullptr;
    DesignItem* chosen = nullptr;
    // Climbs towards the root. With nearest set it stops at the first window that has a layout
    // key; otherwise later finds replace earlier ones and the outermost wins. If a panel and its
    // grandparent both have keys, true saves the panel and false the grandparent.
    for (; item && !(nearest && chosen); item = item->GetParent())
        if (item->GetLayoutKey())
            chosen = item;
    if (chosen) {
        // The root's own geometry is left out unless the window's mode asks for it or a dialog is
        // showing.
        const bool withoutRoot =
            chosen->GetDynamicLayout() != LayoutSaveMode::SaveWithRootGeometry && !isDialogShown;
        ShowMessage(chosen->SaveLayout(withoutRoot)
                        ? String("Saved layout to '%1.layout'").Arg(*chosen->GetLayoutKey())
                        : String("SaveLayout failed"));
    } else if (frame.layoutKey.IsEmpty()) {
        ShowMessage("SaveLayout failed - frame has no layout key");
    } else {
        // Reached when no window on the way up has a key, so the frame saves under its own.
        ShowMessage(frame.SaveLayout() ? String("Saved layout to %1.layout").Arg(frame.layoutKey)
                                       : String("SaveLayout failed"));
    }
}

// Nothing is taken away before it is certain that the file can replace it.
void Design::ReloadLayout() {
    Window* const root = frame.GetRootWindow();
    const String key = root ? root->layoutKey : frame.layoutKey;
    // Loading the document first serves as the test. If there is a root window, it then reloads
    // itself; otherwise this document is applied to the frame.
    const CanvasLayout::Document layout(frame, key);
    if (key.IsEmpty() || !layout)
        return ShowMessage("LoadLayout failed");
    if (root)
        root->ReloadLayout();
    else
        layout.Apply(frame, nullptr);
    ShowMessage(String("Loaded layout from %1.layout").Arg(key));
    if (aid)
        aid->layoutChanged.Emit();
    InvalidateSelection();
}

// Switches.

void Design::ToggleDesignAidVisible() {
    constexpr const char* setting = "DesignAidVisible";
    auto& settings = *frame.GetCanvas()->GetSettings();
    // A missing setting counts as visible, so the first use hides the aid. The new value is stored
    // even if there is no aid to show or hide.
    const bool isVisible = !settings.GetBool(setting, true);
    settings.SetBool(setting, isVisible);
    if (aid && isVisible && active) {
        aid->ShowTool(Tool::Aid);
    } else if (aid) {
        aid->HideTool(Tool::Aid);
        // The check box for forced is in the aid's window, so the switch isn't left on while its
        // control is hidden.
        aid->forced.Set(false);
    }
    ShowMessage(isVisible && active ? "Design Aid shown" : "Design Aid hidden (press H to show)");
}

void Design::ToggleSnapToGuides() {
    if (!aid)
        return;
    aid->snapToGuides.Set(!aid->snapToGuides.GetValue());
    ShowMessage(aid->snapToGuides.GetValue() ? "Snap to guides turned on" : "Snap to guides turned off");
}

void Design::ToggleSelectionOutlines() {
    showSelectionOutlines = !showSelectionOutlines;
    InvalidateSelection();
}

void Design::ToggleCenterLines() {
    // Called before and after the change, so that the selection is repainted for both states of
    // the lines.
    InvalidateSelection();
    showCenterLines = !showCenterLines;
    InvalidateSelection();
}

void Design::ToggleEdgeLines() {
    InvalidateSelection();
    showEdgeLines = !showEdgeLines;
    InvalidateSelection();
}

void Design::ToggleCrosshair() {
    MoveCrosshair(); // repaints where it was
    showCrosshair = !showCrosshair;
    MoveCrosshair();
}

// Windows that the mouse passes over.

void Design::ToggleNoSelect() {
    // Each window is toggled by itself: erasing nothing means it wasn't listed, so it is added.
    // With A listed and A and B selected, the list ends up holding B.
    for (DesignItem* item : selection)
        if (std::erase(noSelectList, item) == 0)
            noSelectList.push_back(item);
    Deselect();
    ShowMessage("Toggled no-select state for selected windows");
}

void Design::ClearNoSelect() {
    noSelectList.clear();
    ShowMessage("Cleared no-select state for all windows");
}

// The window tree, each level from the front to the back.

std::vector<Design::TreeEntry> Design::ListWindowTree() const {
    std::vector<TreeEntry> entries;
    // Inserting repeatedly at the same place reverses the order: A, B, C become C, B, A.
    const auto insert = [&entries](std::size_t place, const DesignItems& items, unsigned depth) {
        for (DesignItem* item : items) // the last comes first
            entries.insert(entries.begin() + static_cast<std::ptrdiff_t>(place), {item, depth});
    };
    insert(0, GetTopLevelItems(), 0);
    // The list grows while it is walked. Children go in right behind their parent and are visited
    // next, which gives a depth-first order. An index is used because insertion invalidates
    // iterators.
    for (std::size_t i = 0; i < entries.size(); ++i)
        insert(i + 1, entries[i].item->GetChildren(), entries[i].depth + 1);
    return entries;
}

void Design::FindWindowByName() {
    ShowMessage("Enter search text to find a window by name");
    String text = windowSearchText;
    if (!EnterText(text))
        return;
    windowSearchText = WithoutBlanks(text);
    const auto entries = ListWindowTree();
    const std::size_t count = entries.size();
    std::size_t current = 0;
    for (std::size_t i = 0; i < count && !selection.empty(); ++i)
        if (entries[i].item == selection[0])
            current = i;
    // Starts behind the selected window and wraps round, so repeating a search moves on to the
    // next match. With 5 entries and current 3 the order is 4, 0, 1, 2, 3. If nothing matches, the
    // selection stays.
    for (std::size_t i = 1; i <= count; ++i) {
        DesignItem* const item = entries[(current + i) % count].item;
        if (!MatchesLetters(WithoutBlanks(item->GetDisplayName()), windowSearchText))
            continue;
        Deselect();
        SelectWindow(item);
        return;
    }
}

void Design::DumpWindowTree() {
    const auto entries = ListWindowTree();
    for (std::size_t i = 0; i < entries.size(); ++i)
        std::fprintf(stderr, "%zu%s%s\n", i, std::string(entries[i].depth + 1, '\t').c_str(),
                     entries[i].item->GetDisplayName().GetCString());
    ShowMessage("Window tree dumped to debug console");
}

// Geometry and existence.

void Design::ToggleOriginalGeometry(bool ofAll) {
    PushUndoSnapshot();
    DesignItems items = selection;
    if (ofAll) {
        items.clear();
        for (const auto& [item, rect] : originalRects)
            items.push_back(item);
    }
    DesignRects& stored = ofAll ? allCurrentRects : currentRects;
    InvalidateSelection();
    // An empty map means that the current geometry is on show. This must be read before the loop,
    // which starts filling the map.
    const bool showsOriginal = stored.empty();
    for (DesignItem* item : items) {
        if (showsOriginal) {
            stored[item] = item->GetRect();
            // Every window handled here needs an entry in originalRects, as at() throws if there
            // is none.
            item->SetRect(originalRects.at(item));
        } else if (const auto found = stored.find(item); found != stored.end()) {
            item->SetRect(found->second);
        }
    }
    // Emptying the map makes the next call show the original geometry again. Windows without a
    // stored rectangle were left as they are.
    if (!showsOriginal)
        stored.clear();
    if (aid)
        aid->UpdateStatus();
    InvalidateMeasureLabels();
    InvalidateSelection();
}

// Windows made by code stay.
void Design::DeleteCreatedWindows() {
    const auto isCreated = [](DesignItem* item) { return item->IsCreatedByFactory(); };
    DesignItems created;
    std::ranges::copy_if(selection, std::back_inserter(created), isCreated);
    if (created.empty())
        return;
    InvalidateSelection();
    // Windows inside another deleted one go with it.
    const DesignItems outermost = [&] {
        DesignItems items;
        // Looks through the whole chain of parents, not just the direct one. If A holds B and B
        // holds C, with A and C in created, C is skipped because the climb passes B and finds A.
        // Deleting C separately would use a window that had gone with A.
        for (DesignItem* item : created) {
            DesignItem* ancestor = item->GetParent();
            while (ancestor && std::ranges::find(created, ancestor) == created.end())
                ancestor = ancestor->GetParent();
            if (!ancestor)
                items.push_back(item);
        }
        return items;
    }();
    // Must precede the deletion, since the test calls into the windows and the selection would
    // otherwise keep dangling pointers.
    std::erase_if(selection, isCreated);
    for (DesignItem* item : outermost)
        item->Delete();
    // The history is dropped so that no earlier snapshot can be applied to deleted windows.
    undoStack.clear();
    redoStack.clear();
    OnSelectionChanged();
}

} // namespace UI
