// A menu of the commands that design mode's panel lacks, for those who don't know the keys.
#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Cursor.h"
#include "Canvas/UI/Design/Design.h"
#include "Canvas/UI/Design/DesignAid.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Native/PlatformSupport.h"

#include <algorithm>

namespace UI {

// Builds the menu anew each time, so the enabled and checked states are those of the moment it
// opens. An item that depends on new state needs its condition here as well as in its command.
void Design::ShowMenu(Frame& caller) {
    using Tool = DesignAid::Tool;
    const auto menu = Native::GetPlatformSupportFactory().CreatePopupMenu();
    // Adds an item whose action goes through Run, as the key commands do. The connection is tied
    // to the tracker.
    const auto add = [&](const char* label, bool isEnabled, std::function<void()> action,
                         bool isChecked = false) {
        menu->AddItem(label, {.checked = isChecked}).Connect(tracker, [this, run = std::move(action)] {
            Run(run);
        });
        // Items are enabled by index, and the one just added is the last. This must therefore
        // follow AddItem directly: the first item has size 1 and index 0.
        menu->SetItemEnabled(static_cast<unsigned>(menu->GetItems().size()) - 1, isEnabled);
    };

    // The first selected item stands for the whole selection in the conditions below. Both
    // pointers are null when nothing is selected, and a top-level item has no parent.
    DesignItem* const first = selection.empty() ? nullptr : selection[0];
    DesignItem* const parent = first ? first->GetParent() : nullptr;
    const bool hasGuides =
        std::ranges::any_of(guides, [](const Guides& list) { return !list.selected.empty(); });
    // The children of the parent include the item itself, so a sibling exists only from two
    // children on.
    const bool hasSiblings = parent && parent->GetChildren().size() > 1;
    const bool hasSeveral = selection.size() > 1;
    // Selected guides alone are enough to enable this, since they are deselected too.
    add("Deselect (⌘D)", first || hasGuides, [this] { DeselectAll(); });
    add("Select parent (P)", parent, [this] { SelectParent(); });
    add("Select next sibling (N, tab)", hasSiblings, [this] { SelectSibling(true); });
    add("Select previous sibling (shift+N, shift+tab)", hasSiblings, [this] { SelectSibling(false); });
    add("Select child (C)", first && !first->GetChildren().empty(), [this] { SelectFirstChild(); });
    add("Show selection frames (\\)", true, [this] { ToggleSelectionOutlines(); }, showSelectionOutlines);
    add(
        "Show guides at the centers of selected windows ([)", true, [this] { ToggleCenterLines(); },
        showCenterLines);
    add(
        "Show guides at the edges of selected windows (])", true, [this] { ToggleEdgeLines(); },
        showEdgeLines);
    add("Show guides projecting from cursor (I)", true, [this] { ToggleCrosshair(); }, showCrosshair);
    add("Mark selected windows as no-select (1)", first, [this] { ToggleNoSelect(); });
    add("Clear no-select state for all windows. Allows all windows to be selected (2)", !noSelectList.empty(),
        [this] { ClearNoSelect(); });
    // Makes the same two calls in the same order as the delete keys, and is enabled when either
    // has something to work on.
    add("Delete selected windows and guides (delete)", first || hasGuides, [this] {
        DeleteCreatedWindows();
        DeleteSelectedGuides();
    });
    menu->AddSeparator();
    add("Make new window (M)", true, [this] { aid->ShowTool(Tool::WindowMaker); });
    menu->AddSeparator();
    // The check of the first item is needed because all_of is true for an empty selection.
    // BeginReparent makes the same test and shows a message instead.
    add("Reparent selected windows (R)",
        first && std::ranges::all_of(selection, &DesignItem::IsCreatedByFactory),
        [this] { BeginReparent(selection); });
    menu->AddSeparator();
    add("Find window by name (F)", true, [this] { FindWindowByName(); });
    add("Dump window tree to debug console (J)", true, [this] { DumpWindowTree(); });
    add("Show window tree tool (T)", true, [this] { aid->ShowTool(Tool::WindowTree); });
    menu->AddSeparator();
    // These three only begin a command, which then waits for a second key as it does after the
    // shortcut. One selected window isn't enough, so they are disabled below two.
    add("Align objects to min X or Y (A)", hasSeveral, [this] { BeginAlign(false); });
    add("Align objects to max X or Y (shift+A)", hasSeveral, [this] { BeginAlign(true); });
    add("Space objects evenly (S)", hasSeveral, [this] { BeginSpace(); });
    menu->AddSeparator();
    // Undo and redo are each enabled by their own stack, so one can be available without the
    // other.
    add("Undo most recent geometry change (⌘Z)", !undoStack.empty(), [this] { Undo(); });
    add("Redo most recent geometry change (shift+⌘Z)", !redoStack.empty(), [this] { Redo(); });
    // The argument says whether all windows are meant; with the key, Command supplies it.
    add("A/B selected windows between original and current geometries (B)", true,
        [this] { ToggleOriginalGeometry(false); });
    add("A/B all windows between original and current geometries (⌘B)", true,
        [this] { ToggleOriginalGeometry(true); });
    add("Reload layout from layout file (⌘L)", true, [this] { ReloadLayout(); });
    menu->AddSeparator();
    add("Show children of selected windows in Window Tree (+)", true,
        [this] { aid->ExpandSelectedRow(true); });
    add("Hide children of selected windows in Window Tree (-)", true,
        [this] { aid->ExpandSelectedRow(false); });
    add("Select previous window in Window Tree (9)", true, [this] { aid->SelectAdjacentRow(false); });
    add("Select next window in Window Tree (0)", true, [this] { aid->SelectAdjacentRow(true); });
    menu->AddSeparator();
    // Goes through the canvas of the frame that asked for the menu, and not through the frame
    // being designed.
    add("Show palette editor (console: 'editpalette')", true,
        [&caller] { caller.GetCanvas()->ShowPaletteEditor(&caller); });
    // The position is in screen coordinates, unlike the frame coordinates used for items and
    // guides.
    menu->PopUp(caller.GetNativeView(), Cursor::GetMouseScreenPosition());
}

} // namespace UI
