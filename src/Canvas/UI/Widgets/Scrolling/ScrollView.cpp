/*
 * Lays out child windows in a content area that may be larger than the view, and scrolls by
 * moving, showing and hiding those windows. Changes to items, size or scroll position lead to
 * LayoutItems, which computes the content size of a stack, settles which bars show, stacks the
 * items in the room left and places them relative to the scroll position. The bars report back
 * through PositionChanged, which ends in SetScrollPosition and so in another layout. Resizing or
 * hiding a window may run code that destroys the view, so several methods take a token first and
 * test it before going on.
 */
#include "Canvas/UI/Widgets/Scrolling/ScrollView.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Graphics/DrawContext.h"
#include "Canvas/UI/Native/PlatformSupport.h"
#include "Canvas/UI/WidgetFactory.h"
#include "Canvas/UI/Widgets/Scrolling/ScrollBar.h"
#include "Canvas/UI/Widgets/Scrolling/Splitter.h"
#include "Canvas/UI/WindowReference.h"

#include <algorithm>

namespace UI {

namespace {

// The new start of what is visible on one axis; the range includes its end.
int GetStartToShow(value_range<int> range, int start, int length) {
    // One past the last position, so that lengths are plain differences. A range that is wholly
    // visible, or that fills the whole view, leaves the start alone.
    const int end = range.maximum + 1;
    const bool isInside = start <= range.minimum && end <= start + length;
    const bool coversAll = range.minimum <= start && end >= start + length;
    if (isInside || coversAll)
        return start;
    // A range that fits is brought in at the nearer edge: for 50 to 59 and a length of 30, a start
    // of 0 becomes 60 - 30 = 30, and a start of 80 becomes 50. One that is too long shows the end
    // the view is nearer to: for 10 to 99, a start of 0 becomes 10 and a start of 90 becomes 70.
    // With an exact fit both results are equal.
    const bool fits = end - range.minimum < length;
    return (start > range.minimum) == fits ? range.minimum : end - length;
}

} // namespace

ScrollView::ScrollView(Frame* windowFrame, Window* windowParent, String windowName,
                       const ScrollViewOptions& options)
    : Window(windowFrame, windowParent, std::move(windowName)),
      layout(options.layout),
      horizontalPolicy(options.horizontal),
      verticalPolicy(options.vertical),
      borders(*this, BorderStyle::Outline, options.borderColor, Window::GetClientRect()) {
    horizontalBar = PrepareBar(options.horizontalBar, "%1 Horizontal ScrollBar", false);
    verticalBar = PrepareBar(options.verticalBar, "%1 Vertical ScrollBar", true);
    layoutSaveMode = LayoutSaveMode::Save;
    UpdateScrollBars();
    SetWindowRect(GetRect().left, GetRect().top, 100, 100);
}

ScrollView::~ScrollView() = default;

// Adopts the given bar, or has the canvas's factory make one. Without a frame or a registered
// function the result is null, and UpdateScrollBars then does nothing.
ScrollBar* ScrollView::PrepareBar(ScrollBar* given, const char* nameFormat, bool isVertical) {
    ScrollBar* bar = given;
    if (bar)
        bar->SetParent(this);
    else if (GetFrame() && GetFrame()->GetCanvas()->GetWidgetFactory().createScrollBar)
        bar = GetFrame()->GetCanvas()->GetWidgetFactory().createScrollBar(
            GetFrame(), this, String(nameFormat).Arg(GetName()),
            isVertical ? Orientation::Vertical : Orientation::Horizontal);
    if (bar)
        bar->PositionChanged.Connect(*this, [this, isVertical](int value) {
            // The bar knows only its own axis; the other coordinate is read when the signal
            // arrives, so it is the current one.
            SetScrollPosition(isVertical ? Point{scrollPosition.m_x, value}
                                         : Point{value, scrollPosition.m_y});
        });
    return bar;
}

// Items.
void ScrollView::InsertItem(std::size_t index, Window* window, std::optional<int> minimumSize,
                            std::optional<int> maximumSize) {
    // An index equal to the size is accepted and appends.
    if (index > items.size())
        return;
    items.insert(items.begin() + static_cast<std::ptrdiff_t>(index),
                 {.window = window, .minimumSize = minimumSize, .maximumSize = maximumSize});
    if (auto* splitter = dynamic_cast<Splitter*>(window))
        splitter->Moved.Connect(&ScrollView::OnSplitterMoved, this);
    LayoutItems();
}

void ScrollView::AppendItem(Window* window) {
    items.push_back({.window = window});
    LayoutItems();
}

void ScrollView::RemoveItem(std::size_t index) {
    if (index >= items.size())
        return;
    // Only the entry goes; the window itself is neither hidden nor deleted here.
    items.erase(items.begin() + static_cast<std::ptrdiff_t>(index));
    LayoutItems();
}

void ScrollView::OnChildRemoved(Window* child) {
    const auto found =
        std::find_if(items.begin(), items.end(), [child](const Item& item) { return item.window == child; });
    if (found != items.end())
        RemoveItem(static_cast<std::size_t>(found - items.begin()));
    // The view must not keep a pointer to a bar that is no longer its child; the other methods
    // test for null.
    for (auto* bar : {&horizontalBar, &verticalBar})
        if (*bar == child)
            *bar = nullptr;
}

// Resizes the item before the splitter; the layout that follows then moves the splitter itself.
// The first item has nothing before it, so a splitter there has no effect.
void ScrollView::OnSplitterMoved(Splitter* splitter, int requested) {
    const auto found =
        std::find_if(items.begin(), items.end(), [&](const Item& item) { return item.window == splitter; });
    if (layout == Layout::Free || found == items.end() || found == items.begin())
        return;
    const bool isVertical = layout == Layout::VerticalStack;
    // The request is in the view's coordinates, so the splitter's place is converted to them. At
    // 200 in the content, scrolled by 50, it lies at 150; a request for 170 makes the item before
    // it 20 longer.
    const Point place = found->position - scrollPosition;
    const Item& before = found[-1];
    Window& window = *before.window;
    int extent = (isVertical ? window.GetHeight() : window.GetWidth()) + requested -
                 (isVertical ? place.m_y : place.m_x);
    // The maximum is applied last, so it wins if the two limits contradict each other. Without a
    // minimum, one point always remains unless the maximum is smaller.
    extent = std::max(extent, before.minimumSize.value_or(1));
    extent = std::min(extent, before.maximumSize.value_or(extent));
    const auto alive = GetToken();
    window.SetWindowRect(window.GetRect().left, window.GetRect().top, isVertical ? window.GetWidth() : extent,
                         isVertical ? extent : window.GetHeight());
    if (!alive.expired())
        LayoutItems();
}

// Layout. Windows may change the list of items while they are shown, hidden or moved.
void ScrollView::LayoutItems() {
    if (layoutSuspended)
        return;
    const auto alive = GetToken();
    // The content size must be known before the bars are chosen. Across the stack it leaves out
    // the bar that a long stack needs, so that this bar does not call for the other one: in a view
    // 200 wide with a bar of 12 and no inset, the content is 188 wide and just fits.
    if (layout != Layout::Free) {
        const bool isVertical = layout == Layout::VerticalStack;
        int length = 0;
        for (const Item& item : items)
            if (item.included)
                length += isVertical ? item.window->GetHeight() : item.window->GetWidth();
        const ScrollBar* bar = isVertical ? verticalBar : horizontalBar;
        const bool isLonger = length > (isVertical ? GetHeight() : GetWidth());
        const int barThickness = !bar || !isLonger ? 0 : isVertical ? bar->GetWidth() : bar->GetHeight();
        const int across = (isVertical ? GetWidth() : GetHeight()) - 2 * borderInset - barThickness;
        contentSize = isVertical ? Size{across, length} : Size{length, across};
    }
    // Before StackItems, because the room across the stack depends on which bars are visible.
    UpdateScrollBars();
    if (!alive.expired() && layout != Layout::Free)
        StackItems();
    if (!alive.expired())
        PlaceItems();
}

void ScrollView::StackItems() {
    const auto alive = GetToken();
    const bool isVertical = layout == Layout::VerticalStack;
    const Size visibleSize = GetVisibleSize();
    Point next{borderInset, borderInset};
    // An index, not an iterator, and the size is read anew each time, since resizing a window may
    // change the list.
    for (std::size_t i = 0; !alive.expired() && i < items.size(); ++i) {
        if (!items[i].included)
            continue;
        items[i].position = next;
        Window& window = *items[i].window;
        // Tells afterwards whether the window survived its own resizing.
        const WindowReference item(&window);
        window.SetWindowRect(window.GetRect().left, window.GetRect().top,
                             isVertical ? visibleSize.m_xWidth : window.GetWidth(),
                             isVertical ? window.GetHeight() : visibleSize.m_yHeight);
        if (item.Get()) // its height may depend on its width, or the other way round
            (isVertical ? next.m_y : next.m_x) += isVertical ? window.GetHeight() : window.GetWidth();
    }
}

void ScrollView::PlaceItems() {
    const auto alive = GetToken();
    for (std::size_t i = 0; !alive.expired() && i < items.size(); ++i) {
        // A copy, because the entry may move or vanish while its window is hidden or moved.
        const Item item = items[i];
        const Rect content = Rect::At(item.position, {item.window->GetWidth(), item.window->GetHeight()});
        // Windows wholly outside the visible part are hidden rather than moved; they get their
        // place once scrolling brings them in.
        if (!item.included || !content.Intersects(Rect::At(scrollPosition, GetVisibleSize()))) {
            item.window->Hide();
            continue;
        }
        const Point place = item.position - scrollPosition;
        const WindowReference window(item.window);
        item.window->SetWindowRect(place.m_x, place.m_y, content.GetWidth(), content.GetHeight());
        if (window.Get())
            item.window->Show();
    }
}

// Scrolling.
Size ScrollView::GetVisibleSize() const {
    // A bar takes room only while it is visible. The result is not limited, so it is negative in a
    // view smaller than its bars and insets.
    const int vertical = verticalBar && verticalBar->IsVisible() ? verticalBar->GetWidth() : 0;
    const int horizontal = horizontalBar && horizontalBar->IsVisible() ? horizontalBar->GetHeight() : 0;
    return {GetWidth() - 2 * borderInset - vertical, GetHeight() - 2 * borderInset - horizontal};
}

void ScrollView::SetContentSize(Size size) {
    if (layout != Layout::Free || size == contentSize)
        return;
    contentSize = size;
    scrollPosition = LimitScrollPosition(scrollPosition);
    LayoutItems();
}

// The lower limit is applied last, so content smaller than the view stays at 0. With 500 of
// content and 100 visible, 450 becomes 400; with 80 of content the upper limit is -20 and the
// result 0.
Point ScrollView::LimitScrollPosition(Point wanted) const {
    const Size shown = GetVisibleSize();
    return {std::max(std::min(wanted.m_x, contentSize.m_xWidth - shown.m_xWidth), 0),
            std::max(std::min(wanted.m_y, contentSize.m_yHeight - shown.m_yHeight), 0)};
}

void ScrollView::SetScrollPosition(Point newPosition) {
    const Point limited = LimitScrollPosition(newPosition);
    if (limited == scrollPosition)
        return;
    // Set before the layout, which places the items and the bars' thumbs from it.
    scrollPosition = limited;
    const auto alive = GetToken();
    LayoutItems();
    // Another window may lie under the mouse now.
    if (!alive.expired() && GetFrame())
        GetFrame()->UpdateHover(Native::GetPlatformSupportFactory().GetMousePosition(*GetFrame()));
}

void ScrollView::EnsureVisible(value_range<int> columns, value_range<int> rows) {
    const Size shown = GetVisibleSize();
    SetScrollPosition({GetStartToShow(columns, scrollPosition.m_x, shown.m_xWidth),
                       GetStartToShow(rows, scrollPosition.m_y, shown.m_yHeight)});
}

void ScrollView::UpdateScrollBars() {
    // Both bars are needed here; with only one, neither is shown, hidden or given a range.
    if (!horizontalBar || !verticalBar)
        return;
    const int width = GetWidth() - 2 * borderInset, height = GetHeight() - 2 * borderInset;
    const bool isHorizontalAutomatic = horizontalPolicy == BarPolicy::Automatic;
    const bool isVerticalAutomatic = verticalPolicy == BarPolicy::Automatic;
    // Each bar takes room from the other axis and can make the other bar necessary. In a view of
    // 100 by 100 with bars of 12, content of 95 by 150 needs the vertical bar, which leaves 88
    // columns, so the horizontal one appears as well.
    const bool isWide = contentSize.m_xWidth > width, isTall = contentSize.m_yHeight > height;

    // What the other bar takes.
    const bool hasVertical = isVerticalAutomatic ? isTall : verticalPolicy == BarPolicy::Always;
    const int columnsLost = hasVertical ? verticalBar->GetWidth() : 0;
    const int rowsLost = isHorizontalAutomatic && isWide ? horizontalBar->GetHeight() : 0;
    const bool showsHorizontal = isHorizontalAutomatic ? contentSize.m_xWidth > width - columnsLost
                                                       : horizontalPolicy == BarPolicy::Always;
    const bool showsVertical =
        isVerticalAutomatic ? contentSize.m_yHeight > height - rowsLost : verticalPolicy == BarPolicy::Always;
    // Both are switched before either is placed, because ShowBar measures with GetVisibleSize,
    // which looks at both.
    horizontalBar->SetVisible(showsHorizontal);
    verticalBar->SetVisible(showsVertical);
    if (showsHorizontal)
        ShowBar(horizontalBar, false);
    if (showsVertical)
        ShowBar(verticalBar, true);
}

void ScrollView::ShowBar(ScrollBar* bar, bool isVertical) {
    // Only if needed, since moving a bar to the front repaints it and what lies beside it.
    const auto isBar = [this](const Window* child) { return child == horizontalBar || child == verticalBar; };
    // The other bar may lie in front of this one. If each insisted on being last, the two would
    // change places at every layout.
    const auto& siblings = GetChildren();
    if (!std::all_of(std::find(siblings.begin(), siblings.end(), bar), siblings.end(), isBar))
        bar->MoveInFrontOf(nullptr);

    const Size shown = GetVisibleSize();
    if (isVertical)
        bar->SetWindowRect(GetWidth() - bar->GetWidth() - borderInset, borderInset, bar->GetWidth(),
                           shown.m_yHeight);
    else
        bar->SetWindowRect(borderInset, GetHeight() - bar->GetHeight() - borderInset, shown.m_xWidth,
                           bar->GetHeight());
    const int visibleLength = isVertical ? shown.m_yHeight : shown.m_xWidth;
    // The furthest scroll position: 500 of content with 100 visible gives 400. A bar that is
    // always shown can get a negative value here, which makes the range invalid and the position
    // 0.
    const int hidden = (isVertical ? contentSize.m_yHeight : contentSize.m_xWidth) - visibleLength;
    bar->SetRange(
        {.minimum = 0,
         .maximum = hidden,
         .page = visibleLength - borderInset,
         .position = std::max(std::min(isVertical ? scrollPosition.m_y : scrollPosition.m_x, hidden), 0)});
}

// What happens to the window.
void ScrollView::OnRectChanged() {
    // A larger view can reach beyond the end of the content. At 400 of 500 with 100 visible,
    // growing to 200 moves the position back to 300.
    scrollPosition = LimitScrollPosition(scrollPosition);
    borders.rect = GetClientRect();
    LayoutItems();
}

void ScrollView::OnEnableChanged() {
    for (ScrollBar* bar : {horizontalBar, verticalBar})
        if (bar)
            bar->SetEnabled(IsEnabled());
}

bool ScrollView::OnMouseWheel(Point point, unsigned flags, float deltaX, float deltaY) {
    constexpr unsigned both = InputFlag::Control | InputFlag::Shift;
    if ((passesControlShiftWheel && (flags & both) == both) || !verticalBar ||
        verticalPolicy == BarPolicy::Never)
        return false;
    const auto alive = GetToken();
    // The vertical bar does the work: if it moves, its PositionChanged scrolls the view before
    // this call goes on. The point is converted from the view to the bar.
    const bool handled =
        verticalBar->OnMouseWheel(point + GetPosition() - verticalBar->GetPosition(), flags, deltaX, deltaY);
    // Sent whether or not the bar handled the wheel. The handlers get a copy, which stays valid
    // and unchanged if one of them scrolls or destroys the view.
    if (!alive.expired())
        Scrolled(Point(scrollPosition));
    return handled;
}

// Painting.
void ScrollView::SetBorderColor(std::optional<unsigned> newColor) {
    borders.color = newColor;
    // The inset is derived from the style only here, so set the style through GetBorders before
    // the color.
    borderInset = newColor && borders.style == BorderStyle::ShadowFromTop ? 2 : 0;
    Invalidate();
}

void ScrollView::Draw(DrawContext& context) {
    if (!borders.color || borders.style == BorderStyle::None)
        return Window::Draw(context);
    const Rect clip = context.GetClipRect();
    // Keeps the children off the border. The old clip must be back before the border is drawn,
    // since the border lies in the strip just cut away.
    context.SetClipRect(GetClientRect().Inset(borderInset).Moved(context.GetOrigin()).Intersected(clip));
    Window::Draw(context);
    context.SetClipRect(clip);
    borders.Draw(context);
}

} // namespace UI
