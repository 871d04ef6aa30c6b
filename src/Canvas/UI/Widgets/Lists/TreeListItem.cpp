/*
 * Paints one row of a tree and the dotted lines that join the rows, and turns a press on a row
 * into one of two signals. An item only reads its node, so selecting and unfolding are left to
 * whoever listens to the signals. Items and overlay take their positions from the same indent and
 * height, which makes the lines meet the boxes. The overlay knows just the flat list it was last
 * given and needs a new one when other rows are shown.
 */
#include "Canvas/UI/Widgets/Lists/TreeListItem.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Graphics/DrawContext.h"
#include "Canvas/UI/Text/Font.h"
#include "Canvas/UI/Widgets/Lists/TreeList.h"
#include "Fennick/DesignInterface.h"

namespace UI {

namespace {

constexpr unsigned black = 0xFF000000, grey = 0xFF888888, white = 0xFFFFFFFF, yellow = 0xFFFFFF00;
constexpr std::uint8_t translucent = 136;
constexpr int textTop = 2, captionGap = 20;

// The top level has depth 1, so its boxes are centred at x = 16 and those of depth 2 at x = 32.
int GetCentre(const TreeNode& node) { return TreeListItem::indent * node.depth; }

// Row 0 gives 9 and row 1 gives 27. This holds only while the rows are stacked without gaps from
// the overlay's top.
int GetRowMiddle(std::size_t row) {
    return TreeListItem::height * static_cast<int>(row) + TreeListItem::height / 2;
}

} // namespace

TreeListItem::TreeListItem(TreeList& treeList, Window* windowParent, const TreeNode& shownNode)
    : Window(
          treeList.GetFrame(), windowParent,
          String("Tree List Item '%1' (ID %2)").Arg(shownNode.text).Arg(String::FromUnsigned(shownNode.id))),
      list(treeList),
      node(shownNode) {
    // TreeNode keeps its row in a unique_ptr, so the parent window must not delete it as well.
    ownedByParent = false;
    SetWindowRect(0, 0, width, height);
    fixedWidth = fixedHeight = true;
}

Rect TreeListItem::GetExpanderRect() const {
    constexpr int middle = height / 2, radius = 4;
    const int centre = GetCentre(node);
    return {centre - radius, centre + radius, middle - radius, middle + radius};
}

bool TreeListItem::OnMouseDown(Point point, unsigned) {
    // A leaf has a box too, but a press on it counts as a press on the row.
    if (!node.children.empty() && GetExpanderRect().Contains(point))
        ExpanderClicked();
    else
        Clicked();
    return true;
}

void TreeListItem::Draw(DrawContext& context) {
    // Painted first, so that the box and the text lie over the grey.
    if (node.selected)
        context.DrawRect(GetClientRect(), ShapeStyle::Filled, grey, translucent);
    DrawExpander(context);
    DrawText(context);
    Window::Draw(context);
}

void TreeListItem::DrawExpander(DrawContext& context) const {
    const bool isLeaf = node.children.empty();
    const Rect box = GetExpanderRect().Inset(isLeaf ? 2 : 0);
    context.DrawRect(box, ShapeStyle::Outline, isLeaf ? grey : black, 255);
    context.DrawRect(box.Inset(1), ShapeStyle::Filled, white, 255);
    if (isLeaf)
        return;
    constexpr int middle = height / 2;
    const int centre = GetCentre(node);
    // This bar alone is the minus of an unfolded node; the second bar makes it a plus. At depth 2
    // it runs from x = 30 to 34 at y = 9.
    context.DrawRect({box.left + 2, box.right - 2, middle, middle}, ShapeStyle::Filled, black, 255);
    if (node.collapsed)
        context.DrawRect({centre, centre, box.top + 2, box.bottom - 2}, ShapeStyle::Filled, black, 255);
}

void TreeListItem::DrawText(DrawContext& context) const {
    const Font* const font = GetFrame() ? GetFrame()->GetCanvas()->GetFont() : nullptr;
    if (!font)
        return;
    const auto measure = [&](const String& text) {
        return font->GetStringWidth(text, context.GetScaleFactor());
    };
    const int left = GetCentre(node) + 10;
    const String& filter = list.GetFilterText();
    if (const auto match =
            filter.IsEmpty() ? std::nullopt : node.text.Find(filter.GetBytes().c_str(), 0, false)) {
        // The marker is placed by measuring the text before the match and then the matching part
        // of the node's own text. It is drawn before the text, which stays readable on top.
        const int start = left + measure(node.text.Left(*match));
        const int end = start + measure(node.text.Mid(*match, filter.GetLength()));
        context.DrawRect({start - 1, end, 0, height - 1}, ShapeStyle::Filled, yellow, translucent);
    }
    const auto write = [&](const String& text, int x) {
        context.DrawString(*font, {x, textTop}, text, GetColor(), 255);
    };
    write(node.text, left);
    if (const auto key = node.object ? node.object->GetLayoutKey() : std::nullopt; key && !key->IsEmpty())
        write(*key, left + measure(node.text) + captionGap);
    // Right-aligned, with the margin that the name has on the left: at depth 1, left is 26 and the
    // text ends at x = 573.
    if (const auto property = list.GetPropertyText(node); property && !property->IsEmpty())
        write(*property, width - 1 - left - measure(*property));
}

// The nodes must come in display order, parents before their children, since Draw takes the index
// as the row. Sharing ownership keeps them alive until the next call.
void TreeListLineOverlay::SetNodes(std::vector<std::shared_ptr<TreeNode>> shownNodes) {
    nodes = std::move(shownNodes);
    Invalidate();
}

void TreeListLineOverlay::Draw(DrawContext& context) {
    constexpr int indent = TreeListItem::indent;
    for (std::size_t i = 0; i < nodes.size(); ++i) {
        const TreeNode& branch = *nodes[i];
        const int x = GetCentre(branch);
        int last = 0;
        // Rows deeper than the branch are its descendants, and the first one that isn't ends the
        // search. With depths 1, 2, 3, 2, 1, row 0 gets short lines at y = 27 and 63 and an
        // upright one from 9 to 63.
        for (std::size_t j = i + 1; j < nodes.size() && nodes[j]->depth > branch.depth; ++j)
            if (nodes[j]->depth == branch.depth + 1) {
                last = GetRowMiddle(j);
                context.DrawDottedLine(false, last, x, x + indent, black, 255);
            }
        // Zero means that no child is shown: a child is in row 1 or later, so its middle is at 27
        // or more.
        if (last > 0)
            context.DrawDottedLine(true, x, GetRowMiddle(i), last, black, 255);
    }
}

} // namespace UI
