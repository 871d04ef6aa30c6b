/*
 * Draws the rows of a combo box's list, finds the row under a point and turns mouse and keys into
 * a choice. Texts and swatch colours stay in the box and are read from it at each use; the list
 * itself keeps the highlight. A choice goes out through ItemChosen, which the box answers by
 * selecting. Close is for dismissal and first lets the box restore what hovering changed, while
 * FinishClosing does the actual closing for every way out. Slots may delete the box and the list
 * with it, so a token is tested before members are used again.
 */
#include "Canvas/UI/Widgets/ComboBox/ComboBoxPopup.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Graphics/DrawContext.h"
#include "Canvas/UI/KeyCode.h"
#include "Canvas/UI/Native/PlatformSupport.h"
#include "Canvas/UI/Text/Font.h"
#include "Canvas/UI/WidgetFactory.h"
#include "Canvas/UI/Widgets/ComboBox/ComboBox.h"
#include "Canvas/UI/Widgets/Scrolling/ScrollBar.h"
#include "Canvas/UI/Widgets/Scrolling/ScrollView.h"

#include <algorithm>

namespace UI {

namespace {

constexpr unsigned textColor = 0xFFFFFFFF, swatchBorderColor = 0xFF000000;

// The constant exists for its initialiser, which registers this list with the default widget
// factory while the program starts. ComboBox::MakePopup calls the function through its canvas's
// factory.
const bool isDefault = [] {
    WidgetFactory::GetDefault().createComboBoxPopup = [](Native::HostWindow* host, ComboBox* box) {
        return new ComboBoxPopup(*host, *box);
    };
    return true;
}();

} // namespace

// Starts without a parent; AttachPopup later puts it into the scroll view. It keeps references to
// the host window and the box, so both must outlive it.
ComboBoxPopup::ComboBoxPopup(Native::HostWindow& host, ComboBox& openedBy)
    : Window(host.GetFrame(), nullptr, String("%1 Popup").Arg(openedBy.GetName())),
      hostWindow(host),
      comboBox(openedBy) {
    wantsMouseMoves = true;
    AddProperty<checked_value<unsigned>>("Max String Width", "Checked UInt", {});
    GetPropertyChangedSignal("Max String Width").Connect(*this, [this] { Invalidate(); });
}

// Sizes and positions.
int ComboBoxPopup::GetRowPitch() const { return comboBox.GetHeight(); }

int ComboBoxPopup::GetScrollBarWidth() const {
    const ScrollView* view = comboBox.GetPopupScrollView();
    const ScrollBar* bar = view ? view->GetVerticalBar() : nullptr;
    // A hidden bar takes no room, so rows then use the full width.
    return bar && bar->IsVisible() ? bar->GetWidth() : 0;
}

const Font* ComboBoxPopup::GetListFont() const {
    // May be null. Text then counts as 0 wide and DrawItem draws nothing.
    return GetFrame() && GetFrame()->GetCanvas() ? GetFrame()->GetCanvas()->GetFont(font) : nullptr;
}

// At least as wide as the box. Before images, ten items in a box 20 high, with a widest text of
// 80, margins of 4 and a bar of 12, need 80 + 8 + 12 + 4 = 104, and 21 more with swatches. The
// height is 200, uncut.
Size ComboBoxPopup::GetPreferredSize() const {
    const auto& items = comboBox.GetItems();
    const Font* used = GetListFont();
    int width = 0;
    for (const String& item : items)
        width = std::max(width, used ? used->GetStringWidth(item, GetFrame()->GetScaleFactor()) : 0);
    width += 2 * comboBox.textMargin;
    const int height = static_cast<int>(items.size()) * comboBox.GetHeight();
    // The bar shows only after the list has been laid out.
    const ScrollView* view = comboBox.GetPopupScrollView();
    if (view && view->GetVerticalBar() && height > static_cast<int>(comboBox.GetMaxPopupHeight()))
        width += view->GetVerticalBar()->GetWidth() + comboBox.textMargin;
    if (!comboBox.itemColors.empty())
        width += comboBox.GetHeight() + 1;
    return {std::max(width + GetWidestImage(), comboBox.GetWidth()), height};
}

// Leaves a gap of one pixel under the box, with the left edges in line.
Point ComboBoxPopup::GetPopupOffset() const { return {0, comboBox.GetHeight() + 1}; }

Rect ComboBoxPopup::GetItemRect(unsigned item) const {
    constexpr int pitch = 17;
    const int top = static_cast<int>(item) * pitch, bar = GetScrollBarWidth();
    return {1, GetWidth() - (bar > 0 ? 1 + bar : 2), top + 1, top + pitch};
}

std::optional<unsigned> ComboBoxPopup::HitTest(Point point) const {
    const int pitch = GetRowPitch();
    // The pitch is a divisor below and mustn't be 0. A negative y such as -5 would be divided to 0
    // and hit the first row.
    if (pitch <= 0 || point.m_y <= 0)
        return {};
    // Whole division gives the row: at a pitch of 20, y = 45 is in row 2.
    const auto row = static_cast<unsigned>(point.m_y / pitch);
    return row < comboBox.GetItems().size() ? std::optional(row) : std::nullopt;
}

void ComboBoxPopup::EnsureVisible(unsigned item) {
    const int pitch = GetRowPitch(), top = static_cast<int>(item) * pitch;
    // The range includes the row's last pixel: row 3 at a pitch of 20 is 60 to 79.
    if (ScrollView* view = comboBox.GetPopupScrollView())
        view->EnsureVisible({0, 0}, {top, top + pitch - 1});
}

// Choosing.
void ComboBoxPopup::SetHighlight(std::optional<unsigned> item) {
    // Moves only the mark. Nothing is selected and no signal is sent.
    highlight = item;
    Invalidate();
}

void ComboBoxPopup::ChooseItem(unsigned item) {
    comboBox.indexBeforeHover.reset(); // closing must not bring it back
    ItemChosen(item);
}

// Serves both a press in the list and the end of a drag that began on the box. A point on no row
// closes the list without a choice.
void ComboBoxPopup::ReleaseAt(Point point) {
    const auto item = HitTest(point);
    if (!item)
        return Close();
    const auto alive = GetToken();
    ItemChosen(*item);
    // A slot may have closed the list already. FinishClosing is called directly, as Close would
    // treat this as a dismissal and restore the selection from before hovering.
    if (!alive.expired() && open)
        FinishClosing(true);
}

void ComboBoxPopup::Close() {
    if (!open)
        return;
    const auto alive = GetToken();
    // Read now, since OnPopupDismissed may delete the box. A list closed in the middle of a
    // selection doesn't take the focus back.
    const bool isSelecting = comboBox.inSelection;
    comboBox.OnPopupDismissed();
    if (!alive.expired() && open)
        FinishClosing(!isSelecting);
}

void ComboBoxPopup::FinishClosing(bool givesFocusBack) {
    const auto alive = GetToken();
    // The user may have moved on to another window, which then keeps the keyboard focus.
    const bool hasKeys = Native::GetPlatformSupportFactory().IsKeyWindow(hostWindow.GetNativeView());
    open = false; // hiding the window takes its keyboard focus, which would close the list again
    comboBox.suppressToolTip = false;
    comboBox.indexBeforeHover.reset();
    comboBox.OnPopupClosed();
    if (!alive.expired())
        OnClosed();
    // Before hiding, or the window manager would find no window with the keyboard focus and choose one.
    if (!alive.expired() && givesFocusBack && hasKeys)
        comboBox.TakeFocusBack();
    if (!alive.expired())
        hostWindow.Hide();
    if (!alive.expired())
        Closed();
}

// Input.
bool ComboBoxPopup::OnMouseDown(Point point, unsigned) {
    ReleaseAt(point);
    return true;
}

bool ComboBoxPopup::OnMouseMove(Point point, unsigned) {
    if (!comboBox.openPoint || !comboBox.GetFrame())
        return true;
    // The highlight stays while the mouse rests where the list has opened under it.
    if (!comboBox.movedFromOpenPoint) {
        // The position is taken relative to the box, as openPoint is, because the point passed in
        // is relative to the list.
        const Point mouse = Native::GetPlatformSupportFactory().GetMousePosition(*comboBox.GetFrame()) -
                            comboBox.GetPosition();
        comboBox.movedFromOpenPoint = ComboBox::HasMoved(*comboBox.openPoint, mouse);
        if (!comboBox.movedFromOpenPoint)
            return true;
    }
    const auto item = HitTest(point);
    // Moving within one row doesn't choose it again, and leaving the rows keeps the last
    // highlight.
    if (!item || item == highlight)
        return true;
    highlight = item;
    Invalidate();
    // The row is selected at once while the list stays open.
    if (comboBox.GetProperty<bool>("Select On Hover"))
        ItemChosen(*item);
    return true;
}

bool ComboBoxPopup::OnKeyDown(unsigned keyCode, unsigned, bool) {
    const auto alive = GetToken();
    switch (keyCode) {
    case KeyCode::Return:
    case KeyCode::Enter:
        // Without a highlight, Return just closes the list, like Escape.
        if (highlight)
            ItemChosen(*highlight);
        [[fallthrough]];
    case KeyCode::Escape:
        if (!alive.expired() && open)
            FinishClosing(true);
        return true;
    case KeyCode::Left:
    case KeyCode::Up:
    case KeyCode::Right:
    case KeyCode::Down: break;
    default: return false;
    }
    const auto count = static_cast<unsigned>(comboBox.GetItems().size());
    if (count == 0)
        return true;
    // Wraps round at both ends, as the arrow keys do on the closed box, but moves only the
    // highlight. Choosing waits for Return or Enter.
    const unsigned step = keyCode == KeyCode::Left || keyCode == KeyCode::Up ? count - 1 : 1;
    const unsigned next = highlight ? (*highlight + step) % count : 0;
    if (highlight == next)
        return true;
    SetHighlight(next);
    EnsureVisible(next);
    HighlightMoved();
    return true;
}

// Painting.
void ComboBoxPopup::Draw(DrawContext& context) {
    const std::uint8_t opacity = GetEffectiveAlpha();
    context.DrawRect(GetClientRect(), ShapeStyle::Outline, borderColor, opacity);
    // Inset by one pixel to leave the outline visible. The highlight follows, and the texts come
    // last, on top of it.
    context.DrawRect(GetClientRect().Inset(1), ShapeStyle::Filled, backgroundColor, opacity);
    const int pitch = GetRowPitch();
    if (highlight) {
        const int top = static_cast<int>(*highlight) * pitch;
        const Rect row{highlightInset.m_x, GetWidth() - 1 - highlightInset.m_x - GetScrollBarWidth(),
                       top + highlightInset.m_y, top + pitch - 1 - highlightInset.m_y};
        context.DrawRect(row, ShapeStyle::Filled, highlightColor,
                         static_cast<std::uint8_t>(std::min(opacity + 100, 255)));
    }
    for (unsigned item = 0; item < comboBox.GetItems().size(); ++item)
        DrawItem(context, item);
}

void ComboBoxPopup::DrawItem(DrawContext& context, unsigned item) const {
    const Font* used = GetListFont();
    if (!used)
        return;
    const std::uint8_t opacity = GetEffectiveAlpha();
    const int pitch = GetRowPitch(), top = static_cast<int>(item) * pitch;
    String text = comboBox.GetItems()[item];
    int x = comboBox.textMargin;
    if (centerText)
        x = (GetWidth() - GetScrollBarWidth()) / 2 - used->GetStringWidth(text, context.GetScaleFactor()) / 2;
    if (!comboBox.itemColors.empty()) {
        // The same shift that GetPreferredSize allows for. It applies to every row once there are
        // colours, so the texts stay in line.
        x += pitch + 1;
        // The order is left, right, top, bottom. At a pitch of 20 this is a square of 15, from 2
        // to 17 each way within the row. A row beyond the colours gets just the outline.
        const Rect swatch{2, pitch - 3, top + 2, top + pitch - 3};
        if (item < comboBox.itemColors.size())
            context.DrawRect(swatch.Inset(1), ShapeStyle::Filled, comboBox.itemColors[item], opacity);
        context.DrawRect(swatch, ShapeStyle::Outline, swatchBorderColor, opacity);
    }
    // While the property is empty, texts are drawn whole.
    if (const auto widest = GetProperty<checked_value<unsigned>>("Max String Width"))
        text = used->TruncateWithEllipsis(text, static_cast<int>(*widest));
    // Centres the text in its row: a font 14 high at a pitch of 20 starts 3 pixels down.
    context.DrawString(*used, {x, top + (pitch - used->GetHeight()) / 2}, text, textColor, opacity);
}

} // namespace UI
