/*
 * Shows rows of text in a scroll view and lets the user select them by mouse or keys. The rows are
 * held twice in the same order, in rows and among the scroll view's items, and share one look.
 * Each row's selected flag marks it, selection is the current row, and anchor is the fixed end of
 * a Shift range. User input changes the marks first and then goes through Announce, which reports
 * the selection. Callbacks may delete the box, so a WindowReference is taken before them and
 * checked after.
 */
#include "Canvas/UI/Widgets/Lists/ListBox.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Graphics/DrawContext.h"
#include "Canvas/UI/Image.h"
#include "Canvas/UI/KeyCode.h"
#include "Canvas/UI/Native/PlatformSupport.h"
#include "Canvas/UI/Widgets/Scrolling/ScrollView.h"
#include "Canvas/UI/WindowReference.h"

#include <algorithm>

namespace UI {

namespace {

constexpr int wheelNotch = 120;

} // namespace

ListBox::ListBox(Frame* windowFrame, Window* windowParent, String windowName, const ListBoxOptions& options)
    : Window(windowFrame, windowParent, std::move(windowName)),
      scrollView(new ScrollView(windowFrame, this, "Scroll View",
                                {.layout = ScrollView::Layout::VerticalStack,
                                 .horizontal = ScrollView::BarPolicy::Never,
                                 .horizontalBar = options.horizontalBar,
                                 .verticalBar = options.verticalBar})) {
    look->colors = options.colors;
    look->ellipsisMode = options.ellipsisMode;
    layoutSaveMode = LayoutSaveMode::Save;
    SetWindowRect(GetRect().left, GetRect().top, 200, 250);
    AddProperties();
}

// The rows go after this body has run; suspending the layout keeps the scroll view from arranging
// them again meanwhile.
ListBox::~ListBox() { scrollView->layoutSuspended = true; }

void ListBox::AddProperties() {
    const auto add = [this](const char* property, const char* type, auto initial, auto apply) {
        using Value = decltype(initial);
        AddProperty<Value>(property, type, initial);
        // Connected after the property is added, so apply runs for later changes only and not for
        // the initial value.
        GetPropertyChangedSignal(property).Connect(*this, [this, property, apply] {
            apply(GetProperty<Value>(property));
            Invalidate();
        });
    };
    add("Icon On Left", "Bool", false, [this](bool isOn) { look->iconOnLeft = isOn; });
    add("Highlight Icon", "Bool", true, [this](bool isOn) { look->highlightsIcon = isOn; });
    add("Cell Height", "Int", rowHeight, [this](int height) {
        // At least 1, because GetKeyStep divides by it.
        rowHeight = std::max(height, 1);
        ResizeRows();
    });
    add("Cell Margin", "Int", 0, [this](int margin) { look->margin = margin; });
    add("Cell Left Margin", "Int", look->leftMargin, [this](int margin) { look->leftMargin = margin; });
    add("Cell Round Rect Raidus", "UInt", 0U, [this](unsigned radius) { look->cornerRadius = radius; });
    add("Border Color", "Color", GetColor(), [this](unsigned argb) { borderColor = argb; });
    add("Divider Color", "Color", GetColor(), [this](unsigned argb) { look->dividerColor = argb; });
    add("Font", "Font", DefaultFont::Normal, [this](DefaultFont font) { look->font = font; });
    add("Disabled Item Alpha", "UInt", unsigned{disabledAlpha}, [this](unsigned opacity) {
        // Capped before the cast, which would turn 300 into 44.
        disabledAlpha = static_cast<std::uint8_t>(std::min(opacity, 255U));
        UpdateDimming();
    });
}

// Rows.
ListBox::Row ListBox::InsertItem(const String& text, std::optional<unsigned> index,
                                 std::shared_ptr<Image> icon) {
    // Without an index, or with one past the end, the row is appended.
    const auto count = static_cast<unsigned>(rows.size()), place = std::min(index.value_or(count), count);
    // Keeps the same row selected: with row 2 selected, inserting at 1 or 2 makes it row 3.
    if (selection && place <= *selection)
        ++*selection;
    auto row = std::make_shared<ListBoxItem>(GetFrame(), scrollView,
                                             String("ListBoxItem %1").Arg(String::FromUnsigned(count)), look);
    row->text = text;
    row->icon = std::move(icon);
    row->SetWindowRect(0, 0, 100, rowHeight);
    const Canvas* const canvas = GetFrame() ? GetFrame()->GetCanvas() : nullptr;
    const Font* const font = canvas ? canvas->GetFont(static_cast<unsigned>(look->font)) : nullptr;
    // Measured just once, on insertion, against the scroll view's width at that time.
    if (font && font->GetStringWidth(text, GetFrame()->GetScaleFactor()) > scrollView->GetWidth())
        row->SetToolTip(text);
    row->SetEnabled(IsEnabled());
    row->SetGroupAlpha(IsEnabled() ? 255 : disabledAlpha);
    // Both lists get the row at the same place, since indices into rows stand for the order on
    // screen.
    rows.insert(rows.begin() + place, row);
    scrollView->InsertItem(place, row.get());
    Invalidate();
    return row;
}

void ListBox::Fill(const std::function<void()>& addRows) {
    const WindowReference alive(this);
    // The layout is done once at the end instead of after each row. If addRows deletes the box,
    // the scroll view isn't touched again.
    scrollView->layoutSuspended = true;
    addRows();
    if (!alive.Get())
        return;
    scrollView->layoutSuspended = false;
    scrollView->LayoutItems();
}

void ListBox::Clear() {
    Fill([this] {
        selection.reset();
        scrollView->GetItems().clear(); // else each row would search them for its own
        rows.clear();
    });
    Invalidate();
}

void ListBox::ResizeRows() {
    Fill([this] {
        for (const Row& row : rows)
            row->SetWindowRect(row->GetRect().left, row->GetRect().top, row->GetWidth(), rowHeight);
    });
}

void ListBox::UpdateDimming() {
    for (unsigned i = 0; i < rows.size(); ++i) {
        // With dimsRowsAfterSelection and row 1 of four selected, rows 2 and 3 are dimmed. Without
        // a selection only disabled rows are.
        const bool isDimmed =
            !rows[i]->IsEnabled() || (dimsRowsAfterSelection && selection && i > *selection);
        rows[i]->SetGroupAlpha(isDimmed ? disabledAlpha : 255);
    }
}

std::optional<unsigned> ListBox::FindItemByText(const String& text) const {
    const auto found = std::ranges::find(rows, text, [](const Row& row) { return row->text; });
    return found == rows.end() ? std::nullopt : std::optional(static_cast<unsigned>(found - rows.begin()));
}

std::optional<unsigned> ListBox::HitTest(Point point) const {
    // The rows move with the scroll view, so point and rows are compared in the frame's
    // coordinates.
    const Point inFrame = point + GetPosition();
    const auto found = std::ranges::find_if(rows, [inFrame](const Row& row) {
        return row->IsVisible() && row->GetFrameRect().Contains(inFrame);
    });
    return found == rows.end() ? std::nullopt : std::optional(static_cast<unsigned>(found - rows.begin()));
}

void ListBox::SetColors(const ListBoxColors& colors) { look->colors = colors; }

// Selecting.
void ListBox::SetSelectedIndex(unsigned index) {
    // An index out of range leaves the selection as it is. Setting it from code doesn't call
    // SelectionChanged; only Announce does that.
    if (index >= rows.size())
        return;
    selection = index;
    SelectRange(index, index);
    if (dimsRowsAfterSelection)
        UpdateDimming();
    EnsureItemVisible();
}

void ListBox::SelectRange(unsigned from, unsigned to) {
    // The ends may come in either order: from 5 to 2 marks rows 2 to 5 and unmarks the rest.
    const auto [first, last] = std::minmax(from, to);
    for (unsigned i = 0; i < rows.size(); ++i)
        rows[i]->selected = first <= i && i <= last;
    Invalidate();
}

void ListBox::EnsureItemVisible(std::optional<unsigned> index) {
    if (!index)
        index = selection;
    if (!index || *index >= rows.size())
        return;
    const Window* const row = rows[*index].get();
    const WindowReference alive(this);
    for (const auto& item : scrollView->GetItems())
        if (item.window == row) {
            const Point place = item.position;
            // Both ends are inclusive: a row at 40 with a height of 20 spans 40 to 59.
            scrollView->EnsureVisible({place.m_x, place.m_x + row->GetWidth() - 1},
                                      {place.m_y, place.m_y + row->GetHeight() - 1});
            break;
        }
    if (alive.Get())
        Invalidate();
}

// Reports that the user has selected the row.
void ListBox::Announce(unsigned index) {
    // Set before the callback, so that code reading the selection there gets the new row.
    selection = index;
    EnsureItemVisible();
    const WindowReference alive(this);
    SelectionChanged(std::optional(index));
    if (alive.Get())
        Invalidate();
}

void ListBox::ClickItem(unsigned index) {
    // Throws if the index is out of range. The centre is worked out first because the press may
    // delete the row.
    const Rect& area = rows.at(index)->GetRect();
    const Point centre{area.left + area.GetWidth() / 2, area.top + area.GetHeight() / 2};
    const WindowReference alive(this);
    // OnMouseDown asks the platform for the modifiers, so keys held at this moment count despite
    // the 0.
    OnMouseDown(centre, 0);
    if (alive.Get())
        OnMouseUp(centre, 0);
}

// Input.
bool ListBox::OnMouseDown(Point point, unsigned) {
    if (rows.empty())
        return false;
    const WindowReference alive(this);
    if (focusesOnClick && IsVisible() && IsEnabled() && GetFrame())
        GetFrame()->SetFocus(this);
    if (!alive.Get())
        return true;
    const unsigned modifiers = Native::GetPlatformSupportFactory().GetModifiers();
    // Both announcements come before the readOnly check and thus work in a read-only list too.
    // They replace selecting.
    if (announcesShiftClick && modifiers & InputFlag::Shift) {
        ShiftClicked();
        return true;
    }
    if (announcesOptionClick && modifiers & InputFlag::Option) {
        OptionClicked();
        return true;
    }
    if (readOnly)
        return true;
    const auto hit = HitTest(point);
    if (!hit)
        return true;
    // A press on the left icon is reported by itself and leaves the selection alone.
    if (point.m_x - scrollView->GetRect().left < rows[*hit]->GetLeftIconEnd()) {
        IconClicked(*hit);
        return true;
    }
    if (selectsSeveral && modifiers & InputFlag::Command) {
        // Only this row's mark flips. Announce makes it the current row even if it has just been
        // unmarked.
        rows[*hit]->selected = !rows[*hit]->selected;
        anchor = *hit;
    } else if (selectsSeveral && modifiers & InputFlag::Shift) {
        // The anchor stays put, so further Shift-clicks move just the other end: from anchor 2,
        // clicks on 5 and then 0 mark 2 to 5 and then 0 to 2.
        SelectRange(anchor, *hit);
    } else if (selection != hit) {
        SetSelectedIndex(*hit);
        anchor = *hit;
    } else if (!announcesReselection) {
        return true;
    }
    Announce(*hit);
    return true;
}

bool ListBox::OnMouseUp(Point, unsigned) {
    if (GetFrame() && GetFrame()->GetCaptureWindow() == this)
        GetFrame()->ReleaseCapture();
    return true;
}

bool ListBox::OnDoubleClick(Point point, unsigned flags) {
    if (readOnly)
        return true;
    constexpr unsigned selecting = InputFlag::Control | InputFlag::Shift | InputFlag::Command;
    const auto hit = HitTest(point);
    // While several rows are being picked with modifiers, a quick second click must count as
    // another press and not activate the row.
    if ((selectsSeveral && flags & selecting) || !hit || !activatesOnDoubleClick)
        return OnMouseDown(point, flags);
    const Window* const accessory = rows[*hit]->accessory;
    // A double click on the row's accessory is left unhandled instead of activating the row.
    if (accessory && accessory->GetFrameRect().Contains(point + GetPosition()))
        return false;
    ItemActivated(*hit);
    return true;
}

bool ListBox::OnScrollSteps(Point point, int steps, unsigned flags) {
    constexpr unsigned both = InputFlag::Control | InputFlag::Shift;
    if ((flags & both) != both || !announcesItemWheel)
        return false;
    // 60 steps are reported as 0.5. Over the first row, or none, the wheel is used up without a
    // report.
    if (const auto hit = HitTest(point); hit && *hit > 0)
        ItemWheeled(*hit, static_cast<float>(steps) / wheelNotch);
    return true;
}

std::optional<int> ListBox::GetKeyStep(unsigned keyCode) const {
    // Steps are counted in rows: a height of 250 with rows of 20 makes a page of 12.
    const int page = GetHeight() / rowHeight, scrolled = scrollView->GetScrollPosition().m_y;
    switch (keyCode) {
    case KeyCode::PageUp: return -page;
    case KeyCode::PageDown: return page;
    case KeyCode::End:
        // From row 3 of ten, End is 6 rows away. Without a selection the distance comes from the
        // scroll position, which serves read-only lists.
        return selection ? static_cast<int>(rows.size()) - 1 - static_cast<int>(*selection)
                         : (scrollView->GetContentSize().m_yHeight - scrolled) / rowHeight;
    case KeyCode::Home: return selection ? -static_cast<int>(*selection) : -scrolled / rowHeight;
    case KeyCode::Left:
    case KeyCode::Up: return -1;
    case KeyCode::Right:
    case KeyCode::Down: return 1;
    default: return {};
    }
}

bool ListBox::OnKeyDown(unsigned keyCode, unsigned, bool) {
    const auto step = GetKeyStep(keyCode);
    if (rows.empty() || !step)
        return false;
    if (announcesHorizontalKeys && (keyCode == KeyCode::Left || keyCode == KeyCode::Right)) {
        HorizontalKeyPressed(keyCode == KeyCode::Left);
        return true;
    }
    if (readOnly) {
        // A read-only list scrolls by the rows that the key would otherwise move the selection.
        scrollView->SetScrollPosition(scrollView->GetScrollPosition() + Point{0, *step * rowHeight});
        return true;
    }
    return SelectByKey(*step, selectsSeveral &&
                                  Native::GetPlatformSupportFactory().GetModifiers() & InputFlag::Shift);
}

bool ListBox::SelectByKey(int step, bool extends) {
    const auto former = selection;
    // From row 8 of ten, a page of 12 ends at row 9. Without a selection any step picks the first
    // row.
    const unsigned target = former ? static_cast<unsigned>(std::clamp(static_cast<int>(*former) + step, 0,
                                                                      static_cast<int>(rows.size()) - 1))
                                   : 0;
    if (former && extends) {
        // Only the marks change here; selection follows in Announce.
        SelectRange(anchor, target);
    } else {
        SetSelectedIndex(target);
        anchor = target;
    }
    // At either end the key counts as handled, but nothing is reported.
    if (former == target)
        return true;
    const WindowReference alive(this);
    Announce(target);
    // Gets the step that was asked for, even if the end of the list cut it short.
    if (alive.Get())
        KeyStepped(step);
    return true;
}

// Painting.
void ListBox::OnRectChanged() { scrollView->SetWindowRect(0, 0, GetWidth(), GetHeight()); }

void ListBox::Draw(DrawContext& context) {
    context.DrawRect(GetClientRect(), ShapeStyle::Filled, GetColor(), GetEffectiveAlpha());
    Window::Draw(context);
    // Drawn after the children, which would otherwise cover it.
    context.DrawRect(GetClientRect(), ShapeStyle::Outline, borderColor, GetEffectiveAlpha());
}

} // namespace UI
