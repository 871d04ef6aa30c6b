// A tree of texts, where the user selects entries, opens and closes branches, and searches.
#pragma once

#include "Canvas/UI/Widgets/Lists/TreeNode.h"

#include <map>
#include <memory>
#include <optional>
#include <vector>

namespace UI {

class ScrollView;
class TreeListLineOverlay;

// New entries appear with the next Update. They are identified by numbers that are never reused. Any slot may
// delete the list.
class TreeList : public Window {
public:
    using NodePointer = std::shared_ptr<TreeNode>;
    using Nodes = std::vector<NodePointer>;

    TreeList(Frame* windowFrame, Window* windowParent, String windowName);
    ~TreeList() override;

    // Adds to the top level if there is no parent; returns nothing if the parent is unknown. An object can
    // have only one entry.
    std::optional<unsigned> AddItem(const String& text, Fennick::DesignInterface* object,
                                    const Fennick::DesignInterface* parentObject);
    // Also removes all entries below it. Its object may already be gone.
    void RemoveItem(unsigned id);
    void Clear();
    void Update();

    // Emits nothing.
    void SetSelection(const std::vector<unsigned>& ids);
    // Moves the selection to the next entry, or to the previous one.
    void MoveSelection(bool next);
    void SetSelectedExpanded(bool expand);
    // Opens the branches that lead to selected entries, and scrolls to the first one, or to the entry that
    // was clicked if the selection hasn't changed since.
    void ScrollToSelection();

    // Shows only entries that contain the text, ignoring case, with those that lead to them and all below.
    // Opens no branches.
    void SetFilterText(const String& text);

    const String& GetFilterText() const { return filterText; }

    // Shows only objects that have the property and, if filters is set, this value, with those that lead to
    // them. Opens their branches.
    void SetPropertyNameFilter(const String& wanted);
    void SetPropertyValueFilter(bool filters, const String& value);

    // The value of the property that is searched for, as it would be saved.
    std::optional<String> GetPropertyText(const TreeNode& node) const;

    // In the order of the rows.
    Nodes GetVisibleNodes();
    // All, whether their branches are open or not.
    Nodes GetAllNodes() const;

    void OnRectChanged() override;

    Signal<const std::vector<unsigned>&> SelectionChanged; // by the user and by MoveSelection

    bool showsSelectionOnly = false; // with what leads there; takes effect with the next Update

private:
    // Which entries are shown. Below a selected or found one, all are.
    enum Mode { Selected, Found, All };

    void Choose(TreeNode& node) const;
    void Collect(const TreeNode& branch, Mode mode, Nodes& nodes) const;
    bool HasText(const TreeNode& node) const;
    bool HasProperty(const TreeNode& node) const;

    void Detach(TreeNode& node);
    void OnItemClicked(const NodePointer& node);
    bool SelectRange(const NodePointer& clicked);
    void ScrollTo(const TreeNode& node);
    void AnnounceSelection();
    void Select(TreeNode& node, bool isSelected);

    TreeNode root;
    ScrollView* scrollView; // a child
    TreeListLineOverlay* lines;
    unsigned lastId = 0;
    std::map<const Fennick::DesignInterface*, TreeNode*> nodesByObject;
    String filterText, propertyName, propertyValue;
    bool filtersByValue = false;
    NodePointer anchor;  // where a range begins
    NodePointer current; // what ScrollToSelection shows; may be removed
};

} // namespace UI
