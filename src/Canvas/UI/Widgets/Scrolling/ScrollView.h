// Shows a part of a larger area of windows, with scroll bars for the rest.
#pragma once

#include "Canvas/UI/Widgets/Scrolling/Borders.h"
#include "Canvas/UI/Window.h"

#include <optional>
#include <vector>

namespace UI {

class ScrollBar;
class Splitter;

struct ScrollViewOptions {
    // Stacked items lie one after the other and are as wide, or as high, as the view; the others lie where
    // their owner wants them.
    enum class Layout { Free, VerticalStack, HorizontalStack };
    enum class BarPolicy { Automatic, Never, Always };

    Layout layout = Layout::Free;
    BarPolicy horizontal = BarPolicy::Automatic;
    BarPolicy vertical = BarPolicy::Automatic;
    ScrollBar* horizontalBar = nullptr; // null: made by the canvas
    ScrollBar* verticalBar = nullptr;
    std::optional<unsigned> borderColor{}; // 0xAARRGGBB
};

// Content coordinates count from the start of the whole area. An item's window is a child of the view, which
// moves, shows and hides it.
class ScrollView : public Window {
public:
    using Layout = ScrollViewOptions::Layout;
    using BarPolicy = ScrollViewOptions::BarPolicy;

    struct Item {
        Window* window;
        Point position{}; // in the content
        // Limits for a splitter that resizes the item.
        std::optional<int> minimumSize{};
        std::optional<int> maximumSize{};
        bool included = true; // else it is hidden and takes no room
    };

    ScrollView(Frame* windowFrame, Window* windowParent, String windowName,
               const ScrollViewOptions& options = {});
    ~ScrollView() override;

    // An index beyond the end is ignored.
    void InsertItem(std::size_t index, Window* window, std::optional<int> minimumSize = {},
                    std::optional<int> maximumSize = {});
    void AppendItem(Window* window);
    void RemoveItem(std::size_t index);

    // After changing the items' sizes or fields, call LayoutItems.
    std::vector<Item>& GetItems() { return items; }

    void LayoutItems();

    // Ignored unless the layout is free.
    void SetContentSize(Size size);

    Size GetContentSize() const { return contentSize; }

    Size GetVisibleSize() const;

    Point GetScrollPosition() const { return scrollPosition; }

    void SetScrollPosition(Point newPosition);
    // Scrolls as little as possible.
    void EnsureVisible(value_range<int> columns, value_range<int> rows);

    void SetBorderColor(std::optional<unsigned> newColor);

    Borders& GetBorders() { return borders; }

    ScrollBar* GetHorizontalBar() const { return horizontalBar; }

    ScrollBar* GetVerticalBar() const { return verticalBar; }

    void Draw(DrawContext& context) override;

    String GetTypeName() const override { return "ScrollView"; }

    void OnRectChanged() override;
    void OnEnableChanged() override;
    void OnChildRemoved(Window* child) override;
    bool OnMouseWheel(Point point, unsigned flags, float deltaX, float deltaY) override;

    Signal<const Point&> Scrolled; // after each turn of the wheel

    bool layoutSuspended = false;         // while many items change; then call LayoutItems
    bool passesControlShiftWheel = false; // to the parent

private:
    ScrollBar* PrepareBar(ScrollBar* given, const char* nameFormat, bool isVertical);
    void UpdateScrollBars();
    void ShowBar(ScrollBar* bar, bool isVertical);
    void StackItems();
    void PlaceItems();
    Point LimitScrollPosition(Point wanted) const;
    void OnSplitterMoved(Splitter* splitter, int requested);

    const Layout layout;
    const BarPolicy horizontalPolicy, verticalPolicy;
    ScrollBar* horizontalBar = nullptr;
    ScrollBar* verticalBar = nullptr;
    int borderInset = 0;
    Borders borders;
    std::vector<Item> items;
    Size contentSize{100, 100};
    Point scrollPosition;
};

} // namespace UI
