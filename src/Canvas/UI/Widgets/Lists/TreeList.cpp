/*
 * Keeps a tree of nodes below a root that has no row, and shows those in open branches that pass
 * the filters as rows of a scroll view. Update carries changes to the screen: Choose marks nodes
 * from the leaves up, Collect gathers the marked ones from the top down, and the result becomes
 * the scroll view's items and the line overlay's nodes. Clicks on a row change the selected flags
 * and are then announced by a signal. Each node owns its row, so removing a node must also take
 * its row out of the scroll view's items.
 */
#include "Canvas/UI/Widgets/Lists/TreeList.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Native/PlatformSupport.h"
#include "Canvas/UI/Widgets/Lists/TreeListItem.h"
#include "Canvas/UI/Widgets/Scrolling/ScrollView.h"
#include "Canvas/UI/WindowReference.h"
#include "Fennick/DesignInterface.h"
#include "VyxBase/Property/PropertySerializer.h"

#include <algorithm>

namespace UI {

namespace {

// Goes through the nodes in row order, each before its children, and leaves out the starting node.
// The function must not add or remove children, as that would invalidate the loops.
template <typename Function>
void Visit(const TreeNode& node, const Function& function) {
    for (const auto& child : node.children) {
        function(child);
        Visit(*child, function);
    }
}

// Returns nodes.size() if the node isn't there.
std::size_t Find(const TreeList::Nodes& nodes, const TreeNode* node) {
    const auto found = std::ranges::find_if(nodes, [node](const auto& each) { return each.get() == node; });
    return static_cast<std::size_t>(found - nodes.begin());
}

} // namespace

TreeList::TreeList(Frame* windowFrame, Window* windowParent, String windowName)
    : Window(windowFrame, windowParent, std::move(windowName)),
      scrollView(new ScrollView(windowFrame, this, "Scroll View")),
      lines(new TreeListLineOverlay(windowFrame, scrollView, "Line Overlay")) {
    // Collect stops at a collapsed branch, so nothing would be listed if the root were closed.
    root.collapsed = false;
    scrollView->SetBorderColor(0xFF000000);
}

// The rows go with the nodes after this body, so the scroll view must not lay them out in the
// meantime.
TreeList::~TreeList() { scrollView->layoutSuspended = true; }

// Entries.
std::optional<unsigned> TreeList::AddItem(const String& text, Fennick::DesignInterface* object,
                                          const Fennick::DesignInterface* parentObject) {
    TreeNode* above = &root;
    if (parentObject) {
        const auto found = nodesByObject.find(parentObject);
        if (found == nodesByObject.end())
            return std::nullopt;
        above = found->second;
    }
    // Parents hold their children by shared pointers, while the way up is a plain pointer, so that
    // no cycle keeps nodes alive.
    const auto node = std::make_shared<TreeNode>(
        TreeNode{.text = text, .object = object, .id = ++lastId, .depth = above->depth + 1, .parent = above});
    above->children.push_back(node);
    nodesByObject[object] = node.get();

    auto row = std::make_unique<TreeListItem>(*this, scrollView, *node);
    row->Hide();
    // The node owns the row and the row owns these slots, so a shared pointer in them would keep
    // the node alive forever. The locked one holds the node while its click is handled.
    const auto find = [weak = std::weak_ptr(node)] { return weak.lock(); };
    row->Clicked.Connect(*this, [this, find] { OnItemClicked(find()); });
    row->ExpanderClicked.Connect(*this, [this, find] {
        const auto clicked = find();
        clicked->collapsed = !clicked->collapsed;
        Update();
    });
    node->row = std::move(row);
    return node->id;
}

// Nodes that others still hold have neither a row nor an object afterwards.
void TreeList::Detach(TreeNode& node) {
    for (const auto& child : node.children)
        Detach(*child);
    node.children.clear();
    // The object serves only as a key and is not accessed, so it may already be deleted.
    nodesByObject.erase(node.object);
    node.object = nullptr;
    node.selected = false;
    node.row.reset();
}

void TreeList::RemoveItem(unsigned id) {
    const auto nodes = GetAllNodes();
    const auto found = std::ranges::find(nodes, id, &TreeNode::id);
    if (found == nodes.end())
        return;
    // A copy of the pointer, which keeps the node alive once it is erased from its parent's
    // children.
    const auto node = *found;
    std::erase(node->parent->children, node);
    // Until Update replaces them, the scroll view's items still point to the rows that Detach
    // destroys, so no layout may happen before that.
    scrollView->layoutSuspended = true;
    Detach(*node);
    Update();
}

void TreeList::Clear() {
    scrollView->layoutSuspended = true;
    scrollView->GetItems().clear();
    Detach(root);
    nodesByObject.clear();
    Update();
}

void TreeList::Update() {
    scrollView->layoutSuspended = true;
    // Remembered because the items and the content size are replaced below; it is set again once
    // the new size is known.
    const Point scrolled = scrollView->GetScrollPosition();
    auto nodes = GetVisibleNodes();
    const Size size{scrollView->GetWidth(), TreeListItem::height * static_cast<int>(nodes.size())};
    std::vector<ScrollView::Item> items{{.window = lines}};
    // The overlay is the first item, hence the - 1: before the third row is added there are three
    // items, and it is placed at 2 * height.
    for (const auto& node : nodes)
        items.push_back({.window = node->row.get(),
                         .position = {0, TreeListItem::height * (static_cast<int>(items.size()) - 1)}});
    Visit(root, [](const NodePointer& node) { node->row->Hide(); });
    scrollView->GetItems() = std::move(items);
    lines->SetWindowRect(0, 0, size.m_xWidth, size.m_yHeight);
    lines->SetNodes(std::move(nodes));
    scrollView->SetContentSize(size);
    scrollView->SetScrollPosition(scrolled);
    scrollView->layoutSuspended = false;
    scrollView->LayoutItems();
}

TreeList::Nodes TreeList::GetAllNodes() const {
    Nodes nodes;
    Visit(root, [&nodes](const NodePointer& node) { nodes.push_back(node); });
    return nodes;
}

// Filters.
bool TreeList::HasText(const TreeNode& node) const {
    return filterText.IsEmpty() || node.text.Find(filterText.GetBytes().c_str(), 0, false);
}

// Nothing means that there is no such property or none is searched for; "--" stands for a property
// that the serializer gives no text for.
std::optional<String> TreeList::GetPropertyText(const TreeNode& node) const {
    const auto* const holder = node.object ? node.object->GetPropertyHolder() : nullptr;
    const auto* const property = holder ? holder->GetProperties().find(propertyName) : nullptr;
    if (!property || propertyName.IsEmpty() || !GetFrame())
        return std::nullopt;
    const auto text = GetFrame()->GetCanvas()->GetPropertySerializer().SerializeProperty(*property);
    return text ? text->text : String("--");
}

bool TreeList::HasProperty(const TreeNode& node) const {
    if (propertyName.IsEmpty())
        return true;
    const auto text = GetPropertyText(node);
    return text && (!filtersByValue || *text == propertyValue);
}

// An entry is listed with all that lead to it.
void TreeList::Choose(TreeNode& node) const {
    const bool hasProperty = HasProperty(node);
    // The order must match Mode: Selected, Found, All. Even All requires the property, so below a
    // found entry only the text filter is lifted.
    node.listed = {node.selected, hasProperty && HasText(node), hasProperty};
    for (const auto& child : node.children) {
        Choose(*child);
        for (std::size_t mode = 0; mode < node.listed.size(); ++mode)
            node.listed[mode] |= child->listed[mode];
    }
}

void TreeList::Collect(const TreeNode& branch, Mode mode, Nodes& nodes) const {
    // A search for a property looks into closed branches too, and opens them below; they stay open
    // when the filter is removed.
    if (branch.collapsed && propertyName.IsEmpty())
        return;
    for (const auto& child : branch.children) {
        if (!child->listed[mode])
            continue;
        nodes.push_back(child);
        if (!propertyName.IsEmpty())
            child->collapsed = false;
        // With the filter "lamp", a child "Bulb" of "Lamp" fails the text filter, but is listed
        // because the mode below "Lamp" is All.
        const bool isFound = mode == Selected ? child->selected : HasText(*child);
        Collect(*child, isFound ? All : mode, nodes);
    }
}

TreeList::Nodes TreeList::GetVisibleNodes() {
    // Collect reads the flags that Choose sets, so they have to be renewed first.
    Choose(root);
    Nodes nodes;
    Collect(root, showsSelectionOnly ? Selected : Found, nodes);
    return nodes;
}

void TreeList::SetFilterText(const String& text) {
    filterText = text.ToLower().Trimmed();
    Update();
}

void TreeList::SetPropertyNameFilter(const String& wanted) {
    if (wanted == propertyName)
        return;
    propertyName = wanted;
    Update();
    for (const auto& node : GetAllNodes())
        if (node->selected)
            ScrollTo(*node);
}

void TreeList::SetPropertyValueFilter(bool filters, const String& value) {
    const bool isSame = value == propertyValue && filters == filtersByValue;
    propertyValue = value;
    filtersByValue = filters;
    if (!isSame)
        Update();
}

// Selecting.
void TreeList::Select(TreeNode& node, bool isSelected) {
    // An entry that already has this state is not repainted, and current stays as it is.
    if (std::exchange(node.selected, isSelected) == isSelected)
        return;
    current.reset(); // a click sets it again
    if (node.row)
        node.row->Invalidate();
}

void TreeList::AnnounceSelection() {
    std::vector<unsigned> ids;
    Visit(root, [&ids](const NodePointer& node) {
        if (node->selected)
            ids.push_back(node->id);
    });
    // Must remain the last step, since a slot may delete the list.
    SelectionChanged(ids);
}

void TreeList::SetSelection(const std::vector<unsigned>& ids) {
    Visit(root,
          [&](const NodePointer& node) { Select(*node, std::ranges::find(ids, node->id) != ids.end()); });
    if (showsSelectionOnly)
        Update();
}

void TreeList::OnItemClicked(const NodePointer& node) {
    const unsigned modifiers = Native::GetPlatformSupportFactory().GetModifiers();
    const bool togglesOne = modifiers & InputFlag::Command;
    if (modifiers & InputFlag::Shift) {
        // Shift goes before Command. It leaves the anchor in place, so that the next range starts
        // from the same entry.
        if (!SelectRange(node))
            return;
    } else {
        if (!togglesOne)
            Visit(root, [&](const NodePointer& other) { Select(*other, other == node); });
        else
            Select(*node, !node->selected);
        if (node->selected)
            anchor = node;
    }
    // Has to follow the calls of Select, which reset it.
    current = node;
    AnnounceSelection();
}

// Selects from the anchor to the clicked entry, and deselects those next to the anchor on its other side.
bool TreeList::SelectRange(const NodePointer& clicked) {
    const auto nodes = GetVisibleNodes();
    const std::size_t last = Find(nodes, clicked.get());
    if (last == nodes.size())
        return false;
    // Without an anchor that is still selected and visible, the range begins at the first row.
    std::size_t first = anchor && anchor->selected ? Find(nodes, anchor.get()) : 0;
    if (first == nodes.size())
        first = 0;
    for (std::size_t i = std::min(first, last); i <= std::max(first, last); ++i)
        Select(*nodes[i], true);
    if (first == 0 || first + 1 >= nodes.size())
        return true;
    // With rows 2 to 4 selected from anchor 2, a click on row 0 selects 0 to 2, then steps down
    // from 3 and deselects 3 and 4. Going up, the index wraps to a huge number, which ends the
    // loop as well.
    const std::size_t step = last < first ? 1 : std::size_t(-1); // wraps below 0
    for (std::size_t i = first + step; i < nodes.size() && nodes[i]->selected; i += step)
        Select(*nodes[i], false);
    return true;
}

void TreeList::MoveSelection(bool next) {
    auto nodes = GetVisibleNodes();
    if (nodes.empty())
        return;
    // Go through the entries from the side that the selection moves to.
    if (next)
        std::ranges::reverse(nodes);
    TreeNode* candidate = nullptr;
    bool isFound = false;
    // The candidate is the last entry passed before the first selected one. For rows A, B, C with
    // B selected, next goes through C, B, A: C becomes the candidate, B is deselected and C
    // selected. If C is selected there is no candidate, and it stays so.
    for (const auto& node : nodes) {
        if (node->selected) {
            isFound = true;
            if (candidate) {
                Select(*node, false);
                Select(*candidate, true);
            }
        } else if (!isFound) {
            candidate = node.get();
        }
    }
    // The back is the first row when moving on, and the last row when moving back.
    if (!isFound)
        Select(*nodes.back(), true);
    if (next)
        std::ranges::reverse(nodes);
    // Finds one in any case: the list isn't empty, and by now at least one of its entries is
    // selected.
    const auto selected = std::ranges::find_if(nodes, &TreeNode::selected);
    const std::vector<unsigned> ids{(*selected)->id};
    if (showsSelectionOnly)
        Update();
    SelectionChanged(ids);
}

void TreeList::SetSelectedExpanded(bool expand) {
    Visit(root, [expand](const NodePointer& node) {
        if (node->selected)
            node->collapsed = !expand;
    });
    Update();
}

void TreeList::ScrollToSelection() {
    Visit(root, [this](const NodePointer& node) {
        if (!node->selected)
            return;
        // Once set, current is kept, so without a clicked entry the first selected one in tree
        // order is shown.
        if (!current || !current->row) // or its entry was removed
            current = node;
        for (TreeNode* above = node->parent; above; above = above->parent)
            above->collapsed = false;
    });
    if (!current)
        return;
    // ScrollTo takes positions from the scroll view's items, which include the newly opened
    // branches only after this.
    Update();
    ScrollTo(*current);
}

void TreeList::ScrollTo(const TreeNode& node) {
    // An entry that is filtered out or in a closed branch has no item, and nothing scrolls.
    for (const auto& item : scrollView->GetItems())
        if (node.row && item.window == node.row.get()) {
            const Point place = item.position;
            scrollView->EnsureVisible({place.m_x, place.m_x + TreeListItem::width - 1},
                                      {place.m_y, place.m_y + TreeListItem::height - 1});
            return;
        }
}

void TreeList::OnRectChanged() { scrollView->SetWindowRect(0, 0, GetWidth(), GetHeight()); }

} // namespace UI
