// A list of actions that opens at the mouse, over the other windows of its frame.
#pragma once

#include "Canvas/UI/Window.h"

#include <memory>
#include <optional>
#include <vector>

namespace UI {

class Text;

// A frame has one menu, which its controls clear, fill and open. Without it they offer none. [main thread]
class ContextMenu : public Window {
public:
    ContextMenu(Frame* windowFrame, Window* windowParent, String windowName = "ContextMenu");
    ~ContextMenu() override;

    void Clear();
    // Returns the signal that is emitted when the item is chosen. While the menu is open, nothing is added
    // and the signal is never emitted.
    Signal<>& AddItem(const String& text, ContextMenu* subMenu = nullptr);

    std::size_t GetItemCount() const { return items.size(); }

    // Opens at a point of the frame, moved if needed to fit into the frame.
    void PopUpAt(Point framePoint);
    void Popup();
    // Also releases the mouse.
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
    // Returns the current item's sub-menu if the point is in it or in one of its own, and converts the point
    // to it.
    ContextMenu* FindSubMenu(Point& point) const;
    void Choose(std::size_t item);

    std::vector<Item> items;
    std::optional<std::size_t> currentItem;
    Signal<> spareSignal;
    bool open = false;
    bool wasPointedAt = false; // since it opened: the release that follows the opening press chooses nothing
    std::weak_ptr<const void> formerFocusToken;
    Window* formerFocus = nullptr; // gets the keyboard focus back
};

} // namespace UI
