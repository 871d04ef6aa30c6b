// One open level of a pop-up menu.
#pragma once

#include "Platform/Graphics/Canvas.h"
#include "Platform/Graphics/Font.h"
#include "Platform/Window/Desktop.h"
#include "Platform/Window/Menu.h"
#include "Platform/Window/Picture.h"

#include <cstddef>
#include <memory>
#include <optional>
#include <vector>

namespace Platform {

class MenuWindow final : public ViewClient {
public:
    // At the point, or beside the rectangle of the item that opens it; moved so that it fits on the monitor.
    MenuWindow(Desktop& desktop, View& owner, const Menu& itsItems, Rect beside);

    const Menu& GetItems() const { return items; }

    const MenuItem& GetItem(std::size_t index) const { return items[index]; }

    Rect GetRect() const { return rect; }

    // Points are on the screen.
    std::optional<std::size_t> FindItem(Point point) const;
    Rect GetItemRect(std::size_t index) const;

    std::optional<std::size_t> GetHighlighted() const { return highlighted; }

    void Highlight(std::optional<std::size_t> index);
    // Goes to the next item that can be picked, and round at the ends.
    void HighlightNext(bool forward);
    void HighlightByLetter(char16_t letter);
    void Scroll(int points);
    // Scrolls while the pointer rests at an end behind which there is more.
    void ScrollAt(Point point);

    Pixels Paint(std::span<const Rect> dirty) override;

    bool OnInput(const Input&) override { return true; }

    void OnResized(Size) override {}

    void OnChanged(Change) override {}

private:
    struct Row {
        int top = 0;
        int height = 0;
    };

    void HighlightInView(std::size_t index);
    void Measure();
    void Place(const Monitor& monitor, Rect beside);

    int GetMostScroll() const { return contentHeight - rect.height; }

    void Draw(Graphics::Canvas& canvas) const;
    void DrawItem(Graphics::Canvas& canvas, std::size_t index) const;
    void DrawArrow(Graphics::Canvas& canvas, bool isUp) const;

    const Menu& items;
    const Graphics::Font font;
    std::vector<Row> rows;
    int contentHeight = 0;
    int scrolled = 0;
    bool hasMarks = false; // at the left
    Rect rect;
    std::optional<std::size_t> highlighted;
    Picture picture;
    std::unique_ptr<View> view;
};

} // namespace Platform
