// The row of one entry in a tree list, and the lines between them.
#pragma once

#include "Canvas/UI/Widgets/Lists/TreeNode.h"

namespace UI {

class TreeList;

class TreeListItem : public Window {
public:
    static constexpr int height = 18, width = 600, indent = 16;

    // The list and the node must outlive this object.
    TreeListItem(TreeList& treeList, Window* windowParent, const TreeNode& shownNode);

    const TreeNode& GetNode() const { return node; }

    void Draw(DrawContext& context) override;
    bool OnMouseDown(Point point, unsigned flags) override;

    Signal<> Clicked, ExpanderClicked;

private:
    Rect GetExpanderRect() const;
    void DrawExpander(DrawContext& context) const;
    void DrawText(DrawContext& context) const;

    const TreeList& list;
    const TreeNode& node;
};

// Draws dotted lines from each entry to those shown below it.
class TreeListLineOverlay : public Window {
public:
    using Window::Window;

    void SetNodes(std::vector<std::shared_ptr<TreeNode>> shownNodes);
    void Draw(DrawContext& context) override;

private:
    std::vector<std::shared_ptr<TreeNode>> nodes;
};

} // namespace UI
