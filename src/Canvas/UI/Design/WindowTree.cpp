/*
 * Shows the windows of the designed frame as a coloured tree and keeps its selection in step with
 * the design's. Rebuild fills the tree and the items map, which links the tree's ids to the
 * windows. Rows chosen in the tree reach the design through SelectInDesign, and a selection made
 * elsewhere arrives through SelectFromDesign; both translate by way of items. Most changes of the
 * design lead to a full Rebuild, while a window that leaves loses just its entry in Forget. The
 * text and property filters act on the tree alone and leave items as it is.
 */
#include "Canvas/UI/Design/WindowTree.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Design/Design.h"
#include "Canvas/UI/Design/DesignAid.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Widgets/Buttons/CheckBox.h"
#include "Canvas/UI/Widgets/Entry/SimpleEdit.h"
#include "Canvas/UI/Widgets/Lists/TreeList.h"
#include "Canvas/UI/Widgets/Texts/Legend.h"
#include "Canvas/UI/Widgets/Texts/Text.h"
#include "Controller/ReporterFunctions.h"

#include <algorithm>

namespace UI {

namespace {

using namespace ToolControls;

constexpr unsigned black = 0xFF000000, hiddenColor = 0xFF777777, disabledColor = 0xFFBB0000,
                   createdColor = 0xFF0000BB, layoutColor = 0xFF00BB00;
constexpr int editWidth = 166, editHeight = 18;

// The first match wins, so a hidden window that has a layout key gets the layout colour, and a
// disabled one made by the factory shows as disabled. Null means that the row keeps the colour it
// has.
std::optional<unsigned> GetStateColor(DesignItem& item) {
    if (item.GetLayoutKey())
        return layoutColor;
    if (!item.IsVisible())
        return hiddenColor;
    if (!item.IsEnabled())
        return disabledColor;
    return item.IsCreatedByFactory() ? std::optional(createdColor) : std::nullopt;
}

void PlaceEdit(Window& edit, int x, int y) { edit.SetWindowRect(x, y, editWidth, editHeight); }

} // namespace

// The check box takes the address of selectionOnly, so that member has to stay declared before it.
// The setting is followed last, when the search edit and the rows that ShowSelectionOnly works on
// exist.
WindowTree::WindowTree(Frame& toolFrame, DesignAid& designAid)
    : ToolWindow(toolFrame, "WindowTree"),
      aid(designAid),
      selectionOnly(false, toolFrame.GetCanvas()->GetSettings().get(), "WindowTreeShowSelectionOnly",
                    Controller::SavePolicy::OnChange),
      tree(new TreeList(&toolFrame, this, "TreeList")),
      legend(new Legend(&toolFrame, this, "Legend")),
      searchLabel(MakeLabel(*this, "Search Label", "Show items containing:")),
      searchEdit(MakeEdit(*this, "Search Edit")),
      propertyLabel(MakeLabel(*this, "Property Label", "Show Only With Property Named:")),
      propertyEdit(MakeEdit(*this, "Property Edit")),
      selectionOnlyBox(MakeCheckBox(*this, "Show Selection Only CheckBox",
                                    "Show lineage of selected windows only", &selectionOnly)),
      valueBox(MakeCheckBox(*this, "Filter Property Value CheckBox", "Filter on this property value:")),
      valueEdit(MakeEdit(*this, "Property Value Filter Edit")) {
    legend->AddItem(hiddenColor, "Hidden", black);
    legend->AddItem(disabledColor, "Disabled", black);
    legend->AddItem(createdColor, "Created dynamically", black);
    legend->AddItem(layoutColor, "Has Layout", black);
    toolFrame.backgroundColor = 0xFFFFFEFF;
    tree->SelectionChanged.Connect(*this, [this](const std::vector<unsigned>& ids) { SelectInDesign(ids); });
    searchEdit->TextCommitted.Connect(*this, [this] { tree->SetFilterText(searchEdit->GetText()); });
    propertyEdit->TextCommitted.Connect(*this,
                                        [this] { tree->SetPropertyNameFilter(propertyEdit->GetText()); });
    valueBox->GetCheckedChangedSignal().Connect(*this, [this] { FilterByValue(); });
    valueEdit->TextCommitted.Connect(*this, [this] { FilterByValue(); });
    FollowDesign();
    Rebuild();
    Controller::Follow(*this, &selectionOnly, [this](bool isOn) { ShowSelectionOnly(isOn); });
}

void WindowTree::FollowDesign() {
    aid.selectionChanged.Connect(*this, [this] { SelectFromDesign(); });
    // After these signals the set of windows, their parents or their colours may differ, so the
    // tree is built anew instead of being patched.
    for (auto* signal : {&aid.placementEnded, &aid.reparented, &aid.designFrameChanged, &aid.layoutChanged})
        signal->Connect(*this, [this] { Rebuild(); });
    aid.windowLeft.Connect(*this, [this](Window* window) { Forget(*window); });
    aid.propertyEdited.Connect(*this, [this] { tree->Invalidate(); });
}

void WindowTree::FilterByValue() {
    tree->SetPropertyValueFilter(valueBox->IsChecked(), valueEdit->GetText());
}

void WindowTree::SelectAdjacentRow(bool next) {
    tree->MoveSelection(next);
    tree->ScrollToSelection();
}

void WindowTree::ExpandSelectedRow(bool expand) { tree->SetSelectedExpanded(expand); }

void WindowTree::Rebuild() {
    tree->Clear();
    // The ids belong to the entries just cleared, so the map has to go with them. Otherwise a new
    // id could lead to an old window.
    items.clear();
    DesignItems topLevel;
    if (const Frame* designed = aid.GetDesignFrame())
        for (const Window* window : designed->GetTopLevelWindows())
            if (window && window->GetDesignInterface())
                topLevel.push_back(window->GetDesignInterface());
    AddItems(topLevel);
    // Colours are set once the tree is filled. Nodes without a window or without a row are passed
    // over.
    for (const auto& node : tree->GetAllNodes())
        if (const auto found = node->object && node->row ? GetStateColor(*node->object) : std::nullopt)
            node->row->SetColor(*found);
    tree->Update();
    // The new rows have new ids, so the selection has to be looked up again.
    SelectFromDesign();
}

// Adds a parent before its children, as each child names its parent when it is added. An item that
// the tree doesn't take is left out together with everything below it.
void WindowTree::AddItems(const DesignItems& siblings) {
    for (DesignItem* item : siblings) {
        const auto id = tree->AddItem(GetLabel(*item), item, item->GetParent());
        if (!id)
            continue;
        items[*id] = item;
        AddItems(item->GetChildren());
    }
}

void WindowTree::SelectInDesign(const std::vector<unsigned>& ids) {
    Design* const design = aid.GetDesign();
    if (!design)
        return;
    DesignItems chosen;
    // Ids without an entry in the map are skipped. The result replaces the design's selection, so
    // an empty list clears it.
    for (const unsigned id : ids)
        if (const auto found = items.find(id); found != items.end())
            chosen.push_back(found->second);
    design->SetSelection(chosen);
}

void WindowTree::SelectFromDesign() {
    std::vector<unsigned> ids;
    // The map is keyed by id, so a window's id is found by going through the entries. Selected
    // windows without a row add nothing.
    for (DesignItem* selected : aid.selectedWindows)
        for (const auto& [id, item] : items)
            if (item == selected)
                ids.push_back(id);
    tree->SetSelection(ids);
    tree->ScrollToSelection();
}

// The window may be half destroyed: its interface serves only as a key.
void WindowTree::Forget(Window& window) {
    const auto found = std::ranges::find_if(
        items, [&window](const auto& entry) { return entry.second == window.GetDesignInterface(); });
    if (found == items.end())
        return;
    // The id is copied first, because erasing the entry makes the iterator invalid.
    const unsigned id = found->first;
    items.erase(found);
    tree->RemoveItem(id);
    tree->Update();
}

void WindowTree::ShowSelectionOnly(bool isOn) {
    searchEdit->SetEnabled(!isOn);
    if (isOn) {
        // The text filter is emptied along with the edit, so that no search the user can't change
        // keeps hiding rows. Switching the option off enables the edit but doesn't bring the old
        // text back. The property filters stay as they are.
        searchEdit->SetText("");
        tree->SetFilterText("");
    }
    tree->showsSelectionOnly = isOn;
    tree->Update();
    tree->ScrollToSelection();
}

void WindowTree::OnRectChanged() {
    if (!valueEdit)
        return;
    // Works from left to right, as the property label starts from the new right edge of the search
    // edit, and the controls after it start from the label. In a tool 600 high the tree ends at
    // 530, the legend starts at 536, the upper edits cover 556 to 574, and the check boxes start
    // at 576. The search edit ends at 144 + 166 = 310, which puts the property label and the value
    // box at 350.
    const int width = GetWidth(), height = GetHeight();
    tree->SetWindowRect(10, 10, width - 20, height - 80);
    PlaceAt(*searchLabel, {10, height - 42});
    PlaceEdit(*searchEdit, 144, height - 44);
    PlaceAt(*propertyLabel, {searchEdit->GetRect().right + 40, height - 42});
    PlaceEdit(*propertyEdit, propertyLabel->GetRect().right + 5, height - 44);
    PlaceAt(*legend, {10, height - 64});
    selectionOnlyBox->SetWindowRect(10, height - 24, 14, 14);
    valueBox->SetWindowRect(propertyLabel->GetRect().left, height - 24, 14, 14);
    PlaceEdit(*valueEdit, valueBox->GetRect().right + 160, height - 24);
}

} // namespace UI
