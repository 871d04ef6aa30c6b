/*
 * Keeps a column of text rows, shows it as a popup and emits a row's signal when the mouse is
 * released on it. The outermost menu captures the mouse and hands each event down to the open
 * sub-menu under the pointer, one level at a time. The current item is an index into the items: it
 * marks the highlighted row and tells which sub-menu is open. Signals and changes of capture or
 * focus can run code that destroys the menu, so the methods take a token first and check it before
 * they touch a member again.
 */
#include "Canvas/UI/Widgets/Menu/ContextMenu.h"

#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Graphics/DrawContext.h"
#include "Canvas/UI/KeyCode.h"
#include "Canvas/UI/Widgets/Texts/Text.h"

#include <algorithm>

namespace UI {

namespace {

constexpr unsigned groundColor = 0xFF222222, frameColor = 0xFF888888, highlightColor = 0xFF888888;

} // namespace

ContextMenu::ContextMenu(Frame* windowFrame, Window* windowParent, String windowName)
    : Window(windowFrame, windowParent, std::move(windowName)) {
    layoutSaveMode = LayoutSaveMode::NoSave;
    wantsMouseMoves = true;
    Hide();
}

ContextMenu::~ContextMenu() {
    // The frame holds a plain pointer, which must not outlive the menu. Another menu may have
    // taken the place, and that one stays.
    if (GetFrame() && GetFrame()->contextMenu == this)
        GetFrame()->contextMenu = nullptr;
}

// ---- Items

void ContextMenu::Clear() {
    // Close comes before the items go, because it looks up the current item's sub-menu in them.
    const auto lifetime = GetToken();
    Close();
    if (lifetime.expired())
        return;
    // Close does nothing on a menu that isn't open, so the index is reset here too, before it
    // could point into an empty list.
    currentItem.reset();
    items.clear();
    UpdateSize();
}

Signal<>& ContextMenu::AddItem(const String& text, ContextMenu* subMenu) {
    // The caller gets a real signal to connect to and needs no check.
    if (open)
        return spareSignal;
    const String number = String::FromUnsigned(static_cast<unsigned>(items.size()));
    auto label =
        std::make_unique<Text>(GetFrame(), this, String("Text Item %1").Arg(number), text,
                               TextOptions{.autoSize = true, .layoutSaveMode = LayoutSaveMode::NoSave});
    // The item's unique_ptr owns the label; the parent window must not delete it too.
    label->ownedByParent = false;
    if (subMenu)
        subMenu->captureOnPopup = false;
    items.push_back({std::move(label), {}, subMenu, std::make_shared<Signal<>>()});
    UpdateSize();
    // The signal lives behind a shared_ptr, so this reference stays good when the vector grows,
    // until the item is removed.
    return *items.back().chosen;
}

// The widest label sets the width and the number of items the height: with the default row sizes,
// three items need 1 + 3 * 18 = 55 points.
void ContextMenu::UpdateSize() {
    int width = 0;
    for (const Item& item : items)
        width = std::max(width, item.label->GetWidth() + 2 * textMargin);
    // Without a minimum, value_or returns the width itself and changes nothing.
    width = std::max(width, minimumWidth.value_or(width));
    const int height = 1 + static_cast<int>(items.size()) * (rowHeight + 2 * rowMargin);
    // Fixed, so that no layout file resizes the menu.
    fixedWidth = fixedHeight = false;
    SetWindowRect(GetRect().left, GetRect().top, width, height);
    fixedWidth = fixedHeight = true;
    LayoutItems();
}

void ContextMenu::LayoutItems() {
    const int height = rowHeight + 2 * rowMargin;
    int top = 0;
    for (Item& item : items) {
        // The row takes the full width and includes its margins, so there are no gaps between rows
        // where the mouse would hit nothing.
        item.rect = Rect::At(0, top, GetWidth(), height);
        item.label->SetWindowRect(textMargin, top + (height - item.label->GetHeight()) / 2,
                                  item.label->GetWidth(), item.label->GetHeight());
        top += height;
    }
}

// ---- Opening and closing

void ContextMenu::PopUpAt(Point framePoint) {
    if (!GetFrame())
        return;
    const Size size = GetFrame()->GetSize();
    // In a frame 800 wide, a menu of 120 opened at x = 750 moves to 680. The outer max wins for a
    // menu larger than the frame, which then starts at 0.
    const Point corner{std::max(0, std::min(framePoint.m_x, size.m_xWidth - GetWidth())),
                       std::max(0, std::min(framePoint.m_y, size.m_yHeight - GetHeight()))};
    SetWindowRect(corner.m_x, corner.m_y, GetWidth(), GetHeight());
    Popup();
}

void ContextMenu::Popup() {
    Frame* shownIn = GetFrame();
    if (items.empty() || !shownIn)
        return;
    Show();
    MoveInFrontOf(nullptr);
    if (!open)
        SetWindowRect(GetRect().left, std::min(GetRect().top, shownIn->GetSize().m_yHeight - GetHeight()),
                      GetWidth(), GetHeight());
    const auto lifetime = GetToken();
    wasPointedAt = false;
    if (captureOnPopup) {
        shownIn->SetCapture(this);
        if (lifetime.expired())
            return;
        // The window may be destroyed while the menu is open, so its token is kept beside the
        // pointer and asked before the focus goes back.
        formerFocus = shownIn->GetFocusWindow();
        if (formerFocus)
            formerFocusToken = formerFocus->GetToken();
        shownIn->SetFocus(this);
    }
    if (!lifetime.expired())
        open = true;
}

void ContextMenu::Close() {
    // The flag is cleared first, so that a nested call, such as one from a cancelled release of
    // the mouse, returns at once.
    if (!std::exchange(open, false))
        return;
    const auto lifetime = GetToken();
    // This also closes the open sub-menu, which closes its own in the same way.
    Highlight({});
    Frame* shownIn = GetFrame();
    // Capture and focus are given back only if the menu still has them. A window that has taken
    // them meanwhile keeps them.
    if (shownIn && shownIn->GetCaptureWindow() == this)
        shownIn->ReleaseCapture();
    if (shownIn && shownIn->GetFocusWindow() == this)
        shownIn->SetFocus(formerFocusToken.expired() ? nullptr : formerFocus);
    if (!lifetime.expired())
        Hide();
}

// ---- Rows

void ContextMenu::Draw(DrawContext& context) {
    context.DrawRect(GetClientRect(), ShapeStyle::Filled, groundColor, GetEffectiveAlpha());
    if (currentItem)
        context.DrawRect(items[*currentItem].rect, ShapeStyle::Filled, highlightColor, GetEffectiveAlpha());
    context.DrawRect(GetClientRect(), ShapeStyle::Outline, frameColor, GetEffectiveAlpha());
    Window::Draw(context);
}

std::optional<std::size_t> ContextMenu::FindItem(Point point) const {
    const auto found =
        std::ranges::find_if(items, [point](const Item& item) { return item.rect.Contains(point); });
    return found == items.end() ? std::nullopt : std::optional<std::size_t>(found - items.begin());
}

void ContextMenu::Highlight(std::optional<std::size_t> item) {
    // Without this, each move within a row would close its sub-menu and open it again.
    if (item == currentItem)
        return;
    if (currentItem && items[*currentItem].subMenu)
        items[*currentItem].subMenu->Close();
    currentItem = item;
    Invalidate();
    if (currentItem && items[*currentItem].subMenu)
        OpenSubMenu(items[*currentItem]);
}

// The sub-menu overlaps this menu by one point and starts level with its row. From a menu at (100,
// 50), 120 wide, a row with top 18 opens it at (219, 68).
void ContextMenu::OpenSubMenu(const Item& item) {
    item.subMenu->PopUpAt(GetPosition() + Point{GetWidth() - 1, item.rect.top});
}

ContextMenu* ContextMenu::FindSubMenu(Point& point) const {
    ContextMenu* subMenu = currentItem ? items[*currentItem].subMenu : nullptr;
    if (!subMenu || !subMenu->IsOpen())
        return nullptr;
    // Converts from this menu to the sub-menu: with the menus at (100, 50) and (219, 68), the
    // point (130, 30) becomes (11, 12).
    const Point there = point + GetPosition() - subMenu->GetPosition();
    // The search goes deeper on a copy, because the caller's point may move by one level only. The
    // sub-menu's handler converts it for the next level itself.
    Point deeper = there;
    if (!subMenu->GetClientRect().Contains(there) && !subMenu->FindSubMenu(deeper))
        return nullptr;
    point = there;
    return subMenu;
}

void ContextMenu::Choose(std::size_t item) {
    if (items[item].subMenu)
        return;
    const auto lifetime = GetToken();
    const auto chosen = items[item].chosen; // the slot may clear the menu
    // The menu is still open here, so a slot that wants to refill it has to call Clear before
    // AddItem.
    chosen->Emit();
    if (!lifetime.expired())
        Close();
}

// ---- Mouse and keys

bool ContextMenu::OnMouseMove(Point point, unsigned flags) {
    if (ContextMenu* subMenu = FindSubMenu(point))
        return subMenu->OnMouseMove(point, flags);
    const auto item = FindItem(point);
    wasPointedAt |= item.has_value();
    // On the way to a sub-menu the mouse may leave the row.
    if (item || !currentItem || !items[*currentItem].subMenu)
        Highlight(item);
    return true;
}

bool ContextMenu::OnMouseDown(Point point, unsigned flags) {
    if (ContextMenu* subMenu = FindSubMenu(point))
        return subMenu->OnMouseDown(point, flags);
    // A press counts as pointing, so a click without any move before it can still choose. The
    // choice itself waits for the release.
    wasPointedAt = true;
    if (!FindItem(point))
        Close();
    return true;
}

bool ContextMenu::OnMouseUp(Point point, unsigned flags) {
    // Checked before the sub-menus, since closing this menu closes them as well.
    if (flags & InputFlag::Cancelled) {
        Close();
        return true;
    }
    const auto lifetime = GetToken();
    if (ContextMenu* subMenu = FindSubMenu(point)) {
        subMenu->OnMouseUp(point, flags);
        // A sub-menu that closed itself has had an item chosen, so this level closes too, and so
        // on up to the outermost. The token is checked first, as the slot may have destroyed this
        // menu.
        if (!lifetime.expired() && !subMenu->IsOpen())
            Close();
        return true;
    }
    const auto item = FindItem(point);
    if (item && wasPointedAt)
        Choose(*item);
    return true;
}

bool ContextMenu::OnKeyDown(unsigned keyCode, unsigned, bool) {
    if (keyCode != KeyCode::Escape)
        return false;
    Close();
    return true;
}

} // namespace UI
