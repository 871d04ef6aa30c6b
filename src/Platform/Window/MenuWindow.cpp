/*
 * Shows one level of a menu in a borderless window and finds the item at a point. The constructor
 * measures the rows, places the window and opens it, in that order, since each step needs the
 * result of the one before. Callers give points on the screen, while rows are kept in content
 * coordinates that scrolling doesn't change; the scroll offset links the two. A new highlight or
 * offset invalidates the whole window, which Draw then paints row by row.
 */
#include "Platform/Window/MenuWindow.h"

#include "Platform/Base/Text.h"
#include "Platform/Window/Look.h"

#include <algorithm>
#include <cmath>

namespace Platform {

namespace {

constexpr int rowHeight = 24;
constexpr int separatorHeight = 9;
constexpr int edge = 5; // above the first row and below the last, with the border
constexpr int padding = 12;
constexpr int markWidth = 18;
constexpr int arrowWidth = 16;
constexpr int keyGap = 24;
constexpr int scrollEdge = 16; // where a long menu scrolls by itself
constexpr int smallestWidth = 80;

const Graphics::Paint hovered{.color = Look::hovered};

Graphics::Paint MakeStroke(Graphics::Color color) {
    return {.color = color,
            .style = Graphics::Paint::Style::Stroke,
            .antiAlias = true,
            .strokeWidth = 1.5f,
            .cap = Graphics::Paint::Cap::Round};
}

void DrawLines(Graphics::Canvas& canvas, Graphics::Point origin,
               std::initializer_list<Graphics::Point> points, Graphics::Color color) {
    Graphics::Path path;
    for (const auto& point : points) {
        const Graphics::Point place{origin.x + point.x, origin.y + point.y};
        path.IsEmpty() ? path.MoveTo(place) : path.LineTo(place);
    }
    canvas.DrawPath(path, MakeStroke(color));
}

bool CanPick(const MenuItem& item) { return !item.separator && item.enabled; }

// A point outside all monitors gets the first one, so the list must not be empty.
Monitor FindMonitor(Desktop& desktop, Point point) {
    const auto monitors = desktop.GetMonitors();
    const auto found = std::ranges::find_if(
        monitors, [&](const Monitor& monitor) { return monitor.bounds.Contains(point); });
    return found == monitors.end() ? monitors.front() : *found;
}

} // namespace

MenuWindow::MenuWindow(Desktop& desktop, View& owner, const Menu& itsItems, Rect beside)
    : items(itsItems), font(desktop.GetFont()) {
    Measure();
    Place(FindMonitor(desktop, {beside.x, beside.y}), beside);
    view = desktop.OpenWindow({.rect = rect, .borderless = true, .owner = &owner}, *this);
    // Without a view the level still measures, highlights and scrolls, which is why later uses of
    // the view check for null.
    if (!view)
        return;
    view->MakePopup();
    view->Show(true);
}

// Rows get the same indexes as items. An item, a separator and an item start at 5, 29 and 38 and
// end at 62, which makes the content 67 high. The width adds the widest label to the widest key
// text, even if they are in different rows, so that the two columns don't collide.
void MenuWindow::Measure() {
    int top = edge;
    float labels = 0;
    float keys = 0;
    bool hasSubmenus = false;
    for (const MenuItem& item : items) {
        const int height = item.separator ? separatorHeight : rowHeight;
        rows.push_back({top, height});
        top += height;
        labels = std::max(labels, font.MeasureText(item.label));
        if (!item.keyText.empty())
            keys = std::max(keys, font.MeasureText(item.keyText) + keyGap);
        hasMarks = hasMarks || item.checked;
        hasSubmenus = hasSubmenus || !item.submenu.empty();
    }
    contentHeight = top + edge;
    rect.width = std::max(smallestWidth, int(std::ceil(labels + keys)) + 2 * padding +
                                             (hasMarks ? markWidth : 0) + (hasSubmenus ? arrowWidth : 0));
    rect.height = contentHeight;
}

// A width above 0 in the second argument means a parent item, and 0 a mere point. In a room that
// ends at 1920, a submenu 150 wide for an item from 1800 to 1900 flips to the item's left, at
// 1650, while a menu at the point 1850 moves back to 1770. Cutting the size to the room first
// keeps the bounds of both clamps in order.
void MenuWindow::Place(const Monitor& monitor, Rect beside) {
    const Rect& room = monitor.usable;
    rect.width = std::min(rect.width, room.width);
    rect.height = std::min(rect.height, room.height);
    const int right = room.x + room.width;
    rect.x = beside.x + beside.width;
    if (rect.x + rect.width > right)
        rect.x = beside.width > 0 ? beside.x - rect.width : right - rect.width;
    rect.x = std::clamp(rect.x, room.x, right - rect.width);
    // Moves a submenu up by its edge, so that its first row lines up with the parent item.
    rect.y = beside.y - (beside.width > 0 ? edge : 0);
    rect.y = std::clamp(rect.y, room.y, room.y + room.height - rect.height);
}

std::optional<std::size_t> MenuWindow::FindItem(Point point) const {
    if (!rect.Contains(point))
        return std::nullopt;
    // From the screen into the content: at an offset of 30, a point 10 below the window's top is
    // at 40.
    const int y = point.y - rect.y + scrolled;
    const auto row = std::ranges::find_if(rows, [&](const Row& candidate) {
        return y >= candidate.top && y < candidate.top + candidate.height;
    });
    if (row == rows.end() || items[row - rows.begin()].separator)
        return std::nullopt;
    return row - rows.begin();
}

Rect MenuWindow::GetItemRect(std::size_t index) const {
    return {rect.x, rect.y + rows[index].top - scrolled, rect.width, rows[index].height};
}

void MenuWindow::Highlight(std::optional<std::size_t> index) {
    if (index == highlighted)
        return;
    highlighted = index;
    if (view)
        view->Invalidate({0, 0, rect.width, rect.height});
}

// Without a highlight, the start is chosen so that the first step wraps to the first item going
// forward or to the last going back. Adding count - 1 steps back without going below zero: of 5
// items, 2 leads to (2 + 4) % 5 = 1. If no item can be picked, the highlight stays.
void MenuWindow::HighlightNext(bool forward) {
    const std::size_t count = items.size();
    std::size_t index = highlighted.value_or(forward ? count - 1 : 0);
    for (std::size_t step = 0; step < count; ++step) {
        index = (index + (forward ? 1 : count - 1)) % count;
        if (CanPick(items[index]))
            return HighlightInView(index);
    }
}

// Keeps the row clear of the strips where the scroll arrows are drawn. In a window 200 high, a row
// from 197 to 221 scrolls by 221 + 16 - 200 = 37, which puts its end at 184, just above the lower
// strip.
void MenuWindow::HighlightInView(std::size_t index) {
    Highlight(index);
    const auto [top, height] = rows[index];
    if (top < scrolled + scrollEdge)
        Scroll(top - scrollEdge - scrolled);
    else if (top + height > scrolled + rect.height - scrollEdge)
        Scroll(top + height + scrollEdge - rect.height - scrolled);
}

void MenuWindow::HighlightByLetter(char16_t letter) {
    const auto lower = [](char16_t character) {
        return character >= 'A' && character <= 'Z' ? char16_t(character + 32) : character;
    };
    const std::size_t count = items.size();
    // Starting behind the highlight lets a repeated letter go through the items that share it. The
    // current item comes last.
    const std::size_t start = highlighted ? *highlighted + 1 : 0;
    for (std::size_t step = 0; step < count; ++step) {
        const std::size_t index = (start + step) % count;
        const auto label = UTF16FromUTF8(items[index].label);
        if (CanPick(items[index]) && label && !label->empty() && lower(label->front()) == lower(letter))
            return HighlightInView(index);
    }
}

void MenuWindow::Scroll(int points) {
    const int before = scrolled;
    scrolled = std::clamp(scrolled + points, 0, GetMostScroll());
    if (scrolled != before && view)
        view->Invalidate({0, 0, rect.width, rect.height});
}

void MenuWindow::ScrollAt(Point point) {
    if (!rect.Contains(point))
        return;
    if (point.y < rect.y + scrollEdge)
        Scroll(-rowHeight / 2);
    else if (point.y >= rect.y + rect.height - scrollEdge)
        Scroll(rowHeight / 2);
}

// The rects are ignored, since Highlight and Scroll invalidate the whole window anyway.
Pixels MenuWindow::Paint(std::span<const Rect>) {
    return picture.Paint({rect.width, rect.height}, view ? view->GetScale() : 1,
                         [this](Graphics::Canvas& canvas) { Draw(canvas); });
}

void MenuWindow::Draw(Graphics::Canvas& canvas) const {
    canvas.Clear(Look::border);
    const float line = Look::GetLineWidth(canvas);
    const Graphics::Rect inside{line, line, Look::PutOnPixel(canvas, float(rect.width)) - line,
                                Look::PutOnPixel(canvas, float(rect.height)) - line};
    canvas.DrawRect(inside, {.color = Look::ground});
    // Keeps scrolled rows off the border. The clip is set before Save, so it still holds for the
    // arrows, while Restore undoes the shift that would move them along with the rows.
    canvas.ClipRect(inside);
    canvas.Save();
    canvas.Translate(0, -Look::PutOnPixel(canvas, float(scrolled)));
    for (std::size_t index = 0; index < items.size(); ++index)
        DrawItem(canvas, index);
    canvas.Restore();
    if (scrolled > 0)
        DrawArrow(canvas, true);
    if (scrolled < GetMostScroll())
        DrawArrow(canvas, false);
}

void MenuWindow::DrawItem(Graphics::Canvas& canvas, std::size_t index) const {
    const MenuItem& item = items[index];
    const float top = float(rows[index].top);
    const float bottom = top + float(rows[index].height);
    const float right = float(rect.width);
    if (item.separator) {
        const float middle = Look::PutOnPixel(canvas, std::floor((top + bottom) / 2));
        return canvas.DrawRect({0, middle, right, middle + Look::GetLineWidth(canvas)}, hovered);
    }
    if (index == highlighted && item.enabled)
        canvas.DrawRect({0, top, right, bottom}, hovered);

    const auto metrics = font.GetMetrics();
    // Centres the text in its row. For a row from 5 to 29, an ascent of -11 and a descent of 3,
    // the baseline is (34 + 11 - 3) / 2 = 21, so the text spans 10 to 24.
    const float baseline = std::round((top + bottom - metrics.ascent - metrics.descent) / 2);
    // One checked item indents the labels of all rows, so that they stay aligned.
    const float textStart = float(padding + (hasMarks ? markWidth : 0));
    const auto color = Look::Fade(Look::text, item.enabled);
    const float markTop = (top + bottom) / 2 - 7;
    if (item.checked)
        DrawLines(canvas, {float(padding) - 4, markTop}, {{4, 7.2f}, {6.2f, 9.4f}, {10.2f, 4.9f}}, color);
    canvas.DrawText(item.label, {textStart, baseline}, font, {.color = color});
    // The arrow takes the place of the key text, so an item with a submenu doesn't show its
    // shortcut.
    if (!item.submenu.empty())
        DrawLines(canvas, {right - float(arrowWidth) - 2, markTop + 1}, {{4.5f, 3}, {7.5f, 6}, {4.5f, 9}},
                  Look::Fade(Look::secondary, item.enabled));
    else if (!item.keyText.empty())
        canvas.DrawText(item.keyText, {right - float(padding), baseline}, font,
                        {.color = Look::Fade(Look::secondary, item.enabled)}, Graphics::Canvas::Align::Right);
}

// Drawn over the rows that go on behind it.
void MenuWindow::DrawArrow(Graphics::Canvas& canvas, bool isUp) const {
    const float top = isUp ? 1 : float(rect.height - scrollEdge);
    const float middle = float(rect.width) / 2;
    const float start = isUp ? 0 : top;
    canvas.DrawRect({0, start, float(rect.width), start + float(scrollEdge)}, {.color = Look::ground});
    // The ends lie at 16 - tip, so one value turns the arrow: 6 puts the tip above ends at 10, and
    // 10 puts it below ends at 6.
    const float tip = isUp ? 6 : 10;
    DrawLines(canvas, {middle, top}, {{-3, 16 - tip}, {0, tip}, {3, 16 - tip}}, Look::secondary);
}

} // namespace Platform
