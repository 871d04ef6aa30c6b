// A list of actions that opens at the mouse, over the other windows of its frame.
#pragma once

#include "Canvas/UI/Window.h"

#include <memory>
#include <optional>
#include <vector>

namespace UI {

class Text;

// One for a frame, which a control clears, fills and opens. Only then its controls offer menus. [main thread]
class ContextMenu : public Window {
public:
    ContextMenu(Frame* windowFrame, Window* windowParent, String windowName = "ContextMenu");
    ~ContextMenu() override;

    void Clear();
    // The signal of the item being chosen; one that never comes while the menu is open.
    Signal<>& AddItem(const String& text, ContextMenu* subMenu = nullptr);

    std::size_t GetItemCount() const { return items.size(); }

    // Where a control puts it, in the frame: at the point, but within the frame.
    void PopUpAt(Point framePoint);
    void Popup();
    // Gives up the mouse.
    void Close();

    bool IsOpen() const { return open; }

    void Draw(DrawContext& context) override;

    void OnRectChanged() override { LayoutItems(); }

    bool OnMouseDown(Point point, unsigned flags) override;
    bool OnMouseUp(Point point, unsigned flags) override;

    bool OnRightMouseDown(Point point, unsigned flags) override { return OnMouseDown(point, flags); }

    bool OnRightMouseUp(Point point, unsigned flags) override { return OnMouseUp(point, flags); }

    bool OnMouseMove(Point point, unsigned flags) override;
    bool OnKeyDown(unsigned keyCode, unsigned flags, bool repeat) override;

    int rowHeight = 14, rowMargin = 2, textMargin = 8;
    std::optional<int> minimumWidth;
    bool captureOnPopup = true; // a sub-menu leaves the mouse to its parent

protected:
    virtual void LayoutItems();

private:
    struct Item {
        std::unique_ptr<Text> label;
        Rect rect;
        ContextMenu* subMenu;
        std::shared_ptr<Signal<>> chosen;
    };

    void UpdateSize();
    std::optional<std::size_t> FindItem(Point point) const;
    void Highlight(std::optional<std::size_t> item);
    void OpenSubMenu(const Item& item);
    // Of the current item, and the point in there.
    ContextMenu* FindSubMenu(Point& point) const;
    void Choose(std::size_t item);

    std::vector<Item> items;
    std::optional<std::size_t> currentItem;
    Signal<> spareSignal;
    bool open = false;
    bool wasPointedAt = false; // since it opened: the release that follows the opening press chooses nothing
    std::weak_ptr<const void> formerFocusToken;
    Window* formerFocus = nullptr; // gets the keys back
};

} // namespace UI
