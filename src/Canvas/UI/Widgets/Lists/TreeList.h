// A tree of texts, of which the user selects some, opens and closes branches and searches for others.
#pragma once

#include "Canvas/UI/Widgets/Lists/TreeNode.h"

#include <map>
#include <memory>
#include <optional>
#include <vector>

namespace UI {

class ScrollView;
class TreeListLineOverlay;

// Entries that are added show with the next Update. They are known by numbers that are never used again. Any
// slot may delete the list.
class TreeList : public Window {
public:
    using NodePointer = std::shared_ptr<TreeNode>;
    using Nodes = std::vector<NodePointer>;

    TreeList(Frame* windowFrame, Window* windowParent, String windowName);
    ~TreeList() override;

    // At the top level without a parent; nothing for an unknown one. An object has one entry.
    std::optional<unsigned> AddItem(const String& text, Fennick::DesignInterface* object,
                                    const Fennick::DesignInterface* parentObject);
    // With all below it. Its object may be gone already.
    void RemoveItem(unsigned id);
    void Clear();
    void Update();

    // Emits nothing.
    void SetSelection(const std::vector<unsigned>& ids);
    // To the entry above or below.
    void MoveSelection(bool next);
    void SetSelectedExpanded(bool expand);
    // Opens the branches that lead to selected entries, and scrolls to the one clicked last.
    void ScrollToSelection();

    // Only entries with the text, in any case, and those around them.
    void SetFilterText(const String& text);

    const String& GetFilterText() const { return filterText; }

    // Only objects that have the property, and only those with that value, if wanted.
    void SetPropertyNameFilter(const String& wanted);
    void SetPropertyValueFilter(bool filters, const String& value);

    // Of the property that is searched for, as it would be saved.
    std::optional<String> GetPropertyText(const TreeNode& node) const;

    // In the order of the rows.
    Nodes GetVisibleNodes();
    // All, whether their branches are open or not.
    Nodes GetAllNodes() const;

    void OnRectChanged() override;

    Signal<const std::vector<unsigned>&> SelectionChanged; // by the user and by MoveSelection

    bool showsSelectionOnly = false; // with what leads there; takes effect with the next Update

private:
    // How entries are chosen: below one that was found, all others follow.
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
    static void Select(TreeNode& node, bool isSelected);

    TreeNode root;
    ScrollView* scrollView; // a child
    TreeListLineOverlay* lines;
    unsigned lastId = 0;
    std::map<const Fennick::DesignInterface*, TreeNode*> nodesByObject;
    String filterText, propertyName, propertyValue;
    bool filtersByValue = false;
    NodePointer anchor;  // where a range begins
    NodePointer current; // clicked last, perhaps removed since
};

} // namespace UI
