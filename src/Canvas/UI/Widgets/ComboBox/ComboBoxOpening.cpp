// How a combo box opens its list, and what mouse and keys do to both.
#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Cursor.h"
#include "Canvas/UI/CursorShape.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/KeyCode.h"
#include "Canvas/UI/Native/DisplayGeometry.h"
#include "Canvas/UI/Native/PlatformSupport.h"
#include "Canvas/UI/WidgetFactory.h"
#include "Canvas/UI/Widgets/ComboBox/ComboBox.h"
#include "Canvas/UI/Widgets/ComboBox/ComboBoxPopup.h"
#include "Canvas/UI/Widgets/Scrolling/ScrollBar.h"
#include "Canvas/UI/Widgets/Scrolling/ScrollView.h"
#include "Platform/Base/Clock.h"

namespace UI {

namespace {

// A desktop may take the keyboard focus from the list, which closes it, a moment before it reports the press.
constexpr std::int64_t dismissingPressTime = 100; // ms

// Gives a window a new size at its present place. Both fixed flags are lifted for the call and set
// again after it, so the window leaves here with a fixed size, whatever it had before.
void Resize(Window& window, Size size) {
    window.fixedWidth = window.fixedHeight = false;
    window.SetWindowRect(window.GetRect().left, window.GetRect().top, size.m_xWidth, size.m_yHeight);
    window.fixedWidth = window.fixedHeight = true;
}

} // namespace

// The list's windows.
Native::HostWindow* ComboBox::GetPopupHostWindow() {
    // Made on first demand and kept for later openings. If the platform makes no window, the next
    // call tries again.
    if (!popupHostWindow && GetFrame()) {
        popupHostWindow = Native::GetPlatformSupportFactory().CreateHostWindow(GetFrame()->GetCanvas(),
                                                                               "ComboBox Popup Host Window");
        if (popupHostWindow)
            popupScrollView = MakePopupScrollView(*popupHostWindow);
    }
    return popupHostWindow.get();
}

ScrollView* ComboBox::MakePopupScrollView(Native::HostWindow& host) {
    host.GetFrame()->contentReady = true;
    // No horizontal bar is needed, as OpenPopup gives the list and this view the same width. The
    // size of 30 by 30 lasts only until then.
    auto* view = new ScrollView(host.GetFrame(), nullptr, "Popup Scroll View",
                                {.horizontal = ScrollView::BarPolicy::Never, .borderColor = borderColor});
    Resize(*view, {30, 30});
    return view;
}

void ComboBox::AttachPopup(ComboBoxPopup* newPopup) {
    // Asking for the host window also makes the scroll view that the lines below use.
    if (!newPopup || !GetPopupHostWindow())
        return;
    popup = newPopup;
    popup->SetParent(popupScrollView);
    popupScrollView->AppendItem(popup);
    // The list only reports a choice. The box makes the selection, with its signals.
    popup->ItemChosen.Connect(*this, [this](unsigned index) { Select(index); });
    // An open list depends on its window having the keyboard focus and on the frame it was placed
    // by, so losing either closes it.
    for (Connectable<>* const signal :
         std::initializer_list<Connectable<>*>{&popupHostWindow->ResignedKey, &GetFrameChangedSignal()})
        signal->Connect(*popup, [this] { popup->Close(); });
    // Copied once, here: a later change of the box's own property doesn't reach the list through
    // this line.
    popup->SetProperty<checked_value<unsigned>>(
        "Max String Width", GetProperty<checked_value<unsigned>>("Max Popup String Width"));
}

bool ComboBox::PreparePopup() {
    // Where the caller makes the list, this does nothing, and the box can't open until AttachPopup
    // has been called.
    if (!popup && popupCreation == PopupCreation::CreateFromFactory && GetPopupHostWindow())
        AttachPopup(MakePopup(*popupHostWindow));
    return popup != nullptr;
}

ComboBoxPopup* ComboBox::MakePopup(Native::HostWindow& host) {
    const auto& create = GetFrame()->GetCanvas()->GetWidgetFactory().createComboBoxPopup;
    return create ? create(&host, this) : nullptr;
}

bool ComboBox::IsPopupOpen() const { return popup && popup->IsOpen(); }

// Opening.
void ComboBox::OpenPopup(Point point, bool byMouse) {
    // The native menu is tried before the list is made, so a box that has one makes no list here.
    // True from it ends the opening even if nothing was chosen, and also if a slot has deleted the
    // box meanwhile.
    if (items.empty() || !GetFrame() || OpenNativeMenu() || !PreparePopup())
        return;
    const Size size = popup->GetPreferredSize();
    Resize(*popup, size);
    // Only the view is cut to the maximum height. The list keeps its full height and scrolls
    // inside: ten rows of 20 make a list of 200 in a view of 150.
    Resize(*popupScrollView,
           {size.m_xWidth, std::min(size.m_yHeight, static_cast<int>(GetMaxPopupHeight()))});
    const Rect place = GetPopupRect({popupScrollView->GetWidth(), popupScrollView->GetHeight()});
    popupScrollView->SetContentSize(size);
    popup->SetHighlight(selected);
    // Hovering will change the selection itself, so the present one is kept for OnPopupDismissed
    // to restore.
    if (GetProperty<bool>("Select On Hover"))
        indexBeforeHover = selected;
    // Must be set before ShowPopup, which gives up between its steps when it finds the list
    // closed. Close, too, does nothing while this is false.
    popup->open = true;
    suppressToolTip = true; // it would cover the list

    // Showing a window and moving the focus can run slots that close the list or delete the box.
    // The token reveals a deletion without touching the box.
    const auto alive = GetToken();
    ShowPopup(place);
    if (alive.expired() || !IsPopupOpen())
        return;
    if (byMouse)
        GetFrame()->SetCapture(this);
    if (alive.expired())
        return;
    openPoint = point;
    // Stays empty after opening by key, so that OnMouseMove doesn't take later moves for a drag.
    pressPoint = byMouse ? std::optional(point) : std::nullopt;
    draggedIntoPopup = movedFromOpenPoint = false;
    Invalidate();
}

bool ComboBox::OpenNativeMenu() {
    if (!nativeMenu)
        return false;
    // An empty selection equals no index, so then no item is checked.
    for (unsigned i = 0; i < nativeMenu->GetItems().size(); ++i)
        nativeMenu->SetItemChecked(i, selected == i);
    const Point place = Native::GetPlatformSupportFactory().GetScreenPosition(*GetFrame()) + GetPosition() +
                        Point{0, GetHeight()};
    const auto alive = GetToken();
    const auto menu = nativeMenu; // the box may be deleted while the menu is open
    if (const auto chosen = menu->PopUp(GetFrame()->GetNativeView(), place); chosen && !alive.expired())
        Select(*chosen);
    return true;
}

// The list's place on the screen: below the box, or above it where the display ends.
Rect ComboBox::GetPopupRect(Size size) const {
    const Point origin = GetFrame()->GetNativeView()
                             ? Native::GetPlatformSupportFactory().GetScreenPosition(*GetFrame())
                             : Point();
    // A position set by the owner is used as it is. Otherwise the list's own offset from the box
    // counts, in screen coordinates.
    Rect place = Rect::At(popupPosition.value_or(origin + GetPosition() + popup->GetPopupOffset()), size);
    if (keepPopupWherePlaced)
        return place;
    // Includes the box, to find the display even if the list is wholly below it.
    const int top = popupPosition ? place.top : origin.m_y + GetPosition().m_y;
    // Where the list would pass the bottom of the display, it moves up by its own height and the
    // box's.
    if (place.bottom > Native::GetDisplayBoundsForRect({place.left, place.right, top, place.bottom}).bottom)
        place = place.Moved({0, -GetHeight() - size.m_yHeight});
    return Native::FitRectToScreens(place);
}

void ComboBox::ShowPopup(const Rect& place) {
    auto& platform = Native::GetPlatformSupportFactory();
    Native::HostWindow& host = *popupHostWindow;
    // The native window is made at the first opening and only moved and resized at later ones.
    if (!host.GetNativeView()) {
        host.SetOwnerView(GetFrame()->GetNativeView());
        host.Create(nullptr, String("%1 Popup").Arg(GetName()), place, false, false,
                    {.borderless = true, .resizable = false}, !keepPopupWherePlaced);
        host.GetFrame()->SetDesignSuppressed(true);
        platform.SetupPopupWindow(host);
    } else {
        host.SetWindowRect(place.left, place.top, place.GetWidth(), place.GetHeight());
    }
    const auto alive = GetToken();
    host.BringToFront(true, true);
    if (alive.expired() || !IsPopupOpen())
        return;
    // Asks for the keyboard focus only if bringing the window to the front hasn't already given
    // it.
    if (!platform.IsKeyWindow(host.GetNativeView()) && GetFrame()->GetCanvas()->activateHostWindowOnFocus)
        platform.MakeKeyWindow(host.GetNativeView());
    if (alive.expired() || !IsPopupOpen())
        return;
    host.GetFrame()->SetFocus(popup);
    if (!alive.expired())
        OnPopupOpened();
    if (alive.expired() || !IsPopupOpen())
        return;
    popup->OnOpened();
    // Drops the connection of the previous opening, as the box may be in another host window by
    // now. The list must close before the window that owns it goes.
    hostDestroying.Disconnect();
    if (auto* own = GetFrame()->hostWindow)
        hostDestroying =
            own->NativeWindowDestroying.Connect(*popup, [this](Native::HostWindow*) { popup->Close(); });
}

// Closing.
void ComboBox::OnPopupDismissed() {
    // Noted before Select, whose slots may delete the box. IsDismissingPress compares both values
    // with the next press.
    dismissal = {Platform::Clock::GetMilliseconds(), Native::GetPlatformSupportFactory().GetInputTime()};
    // Taken out before selecting, so that a slot that closes the list can't restore it twice. If
    // nothing was selected at the opening, this is empty and the hovered item stays selected.
    const auto restored = std::exchange(indexBeforeHover, std::nullopt);
    if (restored && GetProperty<bool>("Select On Hover"))
        Select(*restored);
}

void ComboBox::TakeFocusBack() {
    if (!focusOnClick || !GetFrame())
        return;
    auto& platform = Native::GetPlatformSupportFactory();
    // Setting the focus can run slots that delete the box, so the token is tested before the frame
    // is used again.
    const auto alive = GetToken();
    GetFrame()->SetFocus(this);
    if (!alive.expired() && GetFrame()->GetNativeView() &&
        GetFrame()->GetCanvas()->activateHostWindowOnFocus &&
        !platform.IsKeyWindow(GetFrame()->GetNativeView()))
        platform.MakeKeyWindow(GetFrame()->GetNativeView());
}

// The mouse. While the button is held, the box gets what happens over the list.
bool ComboBox::HasOption() const { return Native::GetPlatformSupportFactory().IsOptionKeyDown(); }

bool ComboBox::OnMouseDown(Point point, unsigned) {
    const auto alive = GetToken();
    if (focusOnClick && GetFrame())
        GetFrame()->SetFocus(this);
    if (alive.expired())
        return true;
    if (HasOption()) {
        // Nothing of the box is touched after the signal, since a slot may have deleted it.
        ResetToDefaultRequested();
        return true;
    }
    if (editable && GetEditableTextRect().Contains(point)) {
        EditText();
        return true;
    }
    // Read first and then cleared, so that one dismissal holds back one press at most and the next
    // one opens the list.
    const bool hasDismissed = IsDismissingPress();
    dismissal.reset();
    if (IsPopupOpen())
        popup->Close();
    else if (!hasDismissed)
        OpenPopup(point, true);
    return true;
}

// A press outside the list closes it before the press itself arrives, which takes long over a slow
// connection. On the box itself it mustn't reopen the list.
bool ComboBox::IsDismissingPress() const {
    const std::uint32_t inputTime = Native::GetPlatformSupportFactory().GetInputTime();
    // Equal input times mean the same press, however late it arrives; 0 can't be compared.
    // Otherwise time decides: after a dismissal at 5000 ms, a press at 5080 still belongs to it,
    // one at 5101 doesn't.
    return dismissal && ((inputTime != 0 && dismissal->inputTime == inputTime) ||
                         Platform::Clock::GetMilliseconds() <= dismissal->time + dismissingPressTime);
}

Point ComboBox::ToPopup(Point point) const {
    auto& platform = Native::GetPlatformSupportFactory();
    // Goes from the box to its frame, to the screen, to the list's frame and to the list. With the
    // box at (10, 20), the frames at (100, 100) and (110, 141) and the list at (0, -40), the point
    // (5, 30) becomes (5, 49).
    return point + GetPosition() + platform.GetScreenPosition(*GetFrame()) -
           platform.GetScreenPosition(*popup->GetFrame()) - popup->GetPosition();
}

bool ComboBox::IsOverPopup(Point point) const {
    // Tests the window, not the list, whose rectangle also covers rows that are scrolled out of
    // sight.
    return popupHostWindow->GetWindowRect().Contains(
        point + GetPosition() + Native::GetPlatformSupportFactory().GetScreenPosition(*GetFrame()));
}

bool ComboBox::OnMouseMove(Point point, unsigned flags) {
    if (!GetFrame() || GetFrame()->GetCaptureWindow() != this || !IsPopupOpen() || !pressPoint)
        return false;
    if (!IsOverPopup(point))
        return true;
    const Point listPoint = ToPopup(point);
    // Both conditions are needed: a list that opens under a resting mouse must not take the
    // release of the opening click as a choice.
    if (popup->GetClientRect().Contains(listPoint) && HasMoved(*pressPoint, point))
        draggedIntoPopup = movedFromOpenPoint = true;
    popup->OnMouseMove(listPoint, flags);
    return true;
}

bool ComboBox::OnMouseUp(Point point, unsigned flags) {
    if (!GetFrame() || (GetFrame()->GetCaptureWindow() != this && !(flags & InputFlag::Cancelled)))
        return false;
    // Worked out before the drag state is cleared below. A plain click leaves it false, so the
    // list stays open after the release.
    const bool endsDrag = draggedIntoPopup && IsPopupOpen() && !(flags & InputFlag::Cancelled);
    pressPoint.reset();
    draggedIntoPopup = false;
    if (GetFrame()->GetCaptureWindow() == this)
        GetFrame()->ReleaseCapture();
    Invalidate();
    if (endsDrag)
        IsOverPopup(point) ? popup->ReleaseAt(ToPopup(point)) : popup->Close();
    return true;
}

bool ComboBox::HasMoved(Point from, Point to) {
    constexpr int distance = 3;
    const Point by = to - from;
    // Compares squares, so no root is needed: a move by (2, 2) gives 8 and is too short, one by
    // (3, 0) gives 9 and counts.
    return by.m_x * by.m_x + by.m_y * by.m_y >= distance * distance;
}

// Keys.
bool ComboBox::OnKeyDown(unsigned keyCode, unsigned, bool) {
    const bool isVertical = keyCode == KeyCode::Up || keyCode == KeyCode::Down;
    const bool isHorizontal = keyCode == KeyCode::Left || keyCode == KeyCode::Right;
    if (keyCode == KeyCode::Enter || (keyCode == KeyCode::Return && returnOpensPopup) ||
        (isVertical && VerticalArrowsOpenPopup()) || (isHorizontal && HorizontalArrowsOpenPopup())) {
        // The mouse position is passed although a key opens the list, so that the list can tell
        // later whether the mouse has moved since.
        if (GetFrame())
            OpenPopup(Native::GetPlatformSupportFactory().GetMousePosition(*GetFrame()) - GetPosition(),
                      false);
        return true;
    }
    if (!isVertical && !isHorizontal)
        return false;
    if (items.empty())
        return true;
    const auto count = static_cast<unsigned>(items.size());
    // Going back adds count - 1 instead of subtracting 1, which would wrap below zero in unsigned
    // numbers. With five items, Up from 0 gives (0 + 4) % 5 = 4, and Down from 4 gives 0.
    const unsigned step = keyCode == KeyCode::Left || keyCode == KeyCode::Up ? count - 1 : 1;
    const unsigned next = selected ? (*selected + step) % count : 0;
    // With a single item that is already selected, the step leads back to it and no signal is
    // sent.
    if (selected != next)
        Select(next);
    return true;
}

// The cursor over an editable area.
void ComboBox::StartCursorTimer() {
    constexpr unsigned interval = 100;
    // The stored id keeps a second call from starting another timer.
    if (!cursorTimer && GetFrame())
        cursorTimer = GetFrame()->GetCanvas()->SetTimer(this, interval, false);
}

void ComboBox::OnTimer(unsigned timerId) {
    if (cursorTimer != timerId || !editable || !GetFrame()->GetNativeView())
        return;
    // Asks for the present mouse position at each tick, so the cursor is also right when no move
    // has been reported.
    const Point mouse = Native::GetPlatformSupportFactory().GetMousePosition(*GetFrame()) - GetPosition();
    if (GetEditableTextRect().Contains(mouse))
        SetCursor(CursorShape::IBeam);
    else
        ResetCursor();
}

} // namespace UI
