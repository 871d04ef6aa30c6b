#include "Platform/Window/X11/X11View.h"

#include "Platform/Window/X11/DragSession.h"
#include "Platform/Window/X11/X11Desktop.h"

#include <xcb/xcb.h>

#include <algorithm>
#include <ranges>
#include <vector>

namespace Platform::X11 {

namespace {

constexpr std::uint32_t viewEvents =
    XCB_EVENT_MASK_EXPOSURE | XCB_EVENT_MASK_KEY_PRESS | XCB_EVENT_MASK_KEY_RELEASE |
    XCB_EVENT_MASK_BUTTON_PRESS | XCB_EVENT_MASK_BUTTON_RELEASE | XCB_EVENT_MASK_POINTER_MOTION |
    XCB_EVENT_MASK_ENTER_WINDOW | XCB_EVENT_MASK_LEAVE_WINDOW | XCB_EVENT_MASK_FOCUS_CHANGE |
    XCB_EVENT_MASK_STRUCTURE_NOTIFY | XCB_EVENT_MASK_PROPERTY_CHANGE | XCB_EVENT_MASK_KEYMAP_STATE;

constexpr std::uint32_t xdndVersion = 5;

} // namespace

X11View::X11View(X11Desktop& itsDesktop, ViewClient& itsClient, const WindowSpec& itsSpec,
                 WindowID itsHostWindow)
    : desktop(itsDesktop), client(itsClient), spec(itsSpec), hostWindow(itsHostWindow) {
    Create();
    if (window == 0)
        return;
    desktop.AddView(*this);
    if (hostWindow != 0)
        Show(true);
}

X11View::~X11View() {
    desktop.RemoveView(*this);
    const Connection& connection = desktop.GetConnection();
    FreeBuffer();
    if (graphics != 0)
        xcb_free_gc(connection, graphics);
    if (window != 0)
        xcb_destroy_window(connection, window);
    DestroyKeyWindow();
    xcb_flush(connection); // the host may destroy the parent right after
    // The calls above may have read events of other views, and the answer that their painting waits for. The
    // socket doesn't announce those again.
    desktop.RequestService();
}

std::uint32_t X11View::ClampSize(int pixels) { return std::uint32_t(std::clamp(pixels, 1, 32767)); }

void X11View::Create() {
    const Connection& connection = desktop.GetConnection();
    const Rect pixels = desktop.GetPixels(spec.rect);
    const WindowID parent = hostWindow != 0 ? hostWindow : connection.GetRoot();
    window = xcb_generate_id(connection);
    const std::uint32_t values[] = {XCB_BACK_PIXMAP_NONE, 0,          XCB_GRAVITY_NORTH_WEST,
                                    !IsManaged(),         viewEvents, connection.GetColorMap()};
    const auto created = xcb_create_window_checked(
        connection, connection.GetDepth(), window, parent, std::int16_t(pixels.x), std::int16_t(pixels.y),
        std::uint16_t(ClampSize(pixels.width)), std::uint16_t(ClampSize(pixels.height)), 0,
        XCB_WINDOW_CLASS_INPUT_OUTPUT, connection.GetVisual(),
        XCB_CW_BACK_PIXMAP | XCB_CW_BORDER_PIXEL | XCB_CW_BIT_GRAVITY | XCB_CW_OVERRIDE_REDIRECT |
            XCB_CW_EVENT_MASK | XCB_CW_COLORMAP,
        values);
    // Hosts use the id at once, and those with GTK exit when there is no such window.
    if (hostWindow != 0 && ReplyPointer<xcb_generic_error_t>(xcb_request_check(connection, created))) {
        window = 0;
        return;
    }
    graphics = xcb_generate_id(connection);
    const std::uint32_t noEvents = 0; // or the server would send an event for each copy
    xcb_create_gc(connection, graphics, window, XCB_GC_GRAPHICS_EXPOSURES, &noEvents);
    connection.SetWords(window, connection.GetAtom(Atom::XdndAware), XCB_ATOM_ATOM, {xdndVersion});
    TellScale();
    if (hostWindow == 0)
        DescribeToManager();
    else
        SetSizeHints();
}

void X11View::TellScale() const {
    desktop.GetConnection().SetWords(window, XCB_ATOM_RESOLUTION, XCB_ATOM_CARDINAL,
                                     {std::uint32_t(desktop.GetScale().GetQuarters())});
}

WindowID X11View::GetTopLevel() {
    if (topLevel == 0 && window != 0)
        topLevel = hostWindow != 0 ? desktop.GetConnection().FindTopLevel(window) : window;
    return topLevel;
}

WindowID X11View::GetKeyWindow() {
    if (!IsInHost() || window == 0)
        return window;
    const WindowID parent = GetTopLevel();
    if (std::exchange(keyWindowParent, parent) != parent)
        CreateKeyWindow();
    return keyWindow;
}

// Like toolkits, puts a window for the keys directly into the host's, out of sight. A host may hide the
// parent of the view before its own window: if the view itself had the keys, the server would then give them
// to the host's window, and to nobody once that goes.
void X11View::CreateKeyWindow() {
    DestroyKeyWindow();
    const Connection& connection = desktop.GetConnection();
    keyWindow = xcb_generate_id(connection);
    const std::uint32_t values[] = {true, XCB_EVENT_MASK_KEY_PRESS | XCB_EVENT_MASK_KEY_RELEASE |
                                              XCB_EVENT_MASK_FOCUS_CHANGE};
    xcb_create_window(connection, 0, keyWindow, keyWindowParent, -1, -1, 1, 1, 0, XCB_WINDOW_CLASS_INPUT_ONLY,
                      XCB_COPY_FROM_PARENT, XCB_CW_OVERRIDE_REDIRECT | XCB_CW_EVENT_MASK, values);
    xcb_map_window(connection, keyWindow);
}

void X11View::DestroyKeyWindow() {
    if (keyWindow != 0)
        xcb_destroy_window(desktop.GetConnection(), std::exchange(keyWindow, 0));
}

bool X11View::Deliver(const Input& input) { return IsIgnored(input) || client.OnInput(input); }

bool X11View::NeedsPaint() const { return window != 0 && visible && (!mapped || !dirty.IsEmpty()); }

void X11View::Paint() {
    const auto life = GetLife();
    const Rect bounds{0, 0, spec.rect.width, spec.rect.height};
    if (!mapped)
        dirty.Add(bounds);
    const auto rects = dirty.Take(bounds);
    const Pixels pixels = rects.empty() ? Pixels{} : client.Paint(rects);
    if (life.expired() || window == 0)
        return;
    if (!mapped)
        return Map(pixels);
    if (!pixels.data)
        return;
    // What has moved while the client painted belongs to this picture, too.
    DirtyRegion shown = dirty;
    for (const Rect& rect : rects)
        shown.Add(rect);
    isBackgroundOld = hasBackground; // this picture may be lost if the host shows its window only later
    PaintAtOnce(pixels, shown.Take(bounds));
}

// Sent to the window one by one, the rectangles would show a mix of two pictures.
void X11View::PaintAtOnce(const Pixels& pixels, std::span<const Rect> rects) {
    const Connection& connection = desktop.GetConnection();
    const Rect whole = desktop.GetPixels({0, 0, spec.rect.width, spec.rect.height});
    const Size size{int(ClampSize(whole.width)), int(ClampSize(whole.height))};
    if (buffer == 0 || bufferSize != size) {
        FreeBuffer();
        buffer = xcb_generate_id(connection);
        bufferSize = size;
        // It begins in one colour: an editor that still loads shows no more.
        const xcb_rectangle_t all{0, 0, std::uint16_t(size.width), std::uint16_t(size.height)};
        const std::uint32_t color = *pixels.data | 0xFF000000;
        xcb_create_pixmap(connection, connection.GetDepth(), buffer, window, all.width, all.height);
        xcb_change_gc(connection, graphics, XCB_GC_FOREGROUND, &color);
        xcb_poly_fill_rectangle(connection, buffer, graphics, 1, &all);
        sent.assign(std::size_t(size.width) * size.height, color);
    }
    std::vector<xcb_rectangle_t> shown;
    for (const Rect& rect : rects) {
        const Rect part =
            desktop.GetScale().ToTouchedPixels(rect).Intersect({0, 0, pixels.width, pixels.height});
        SendNews(pixels, part);
        if (!part.IsEmpty())
            shown.push_back({std::int16_t(part.x), std::int16_t(part.y), std::uint16_t(part.width),
                             std::uint16_t(part.height)});
    }
    xcb_set_clip_rectangles(connection, XCB_CLIP_ORDERING_UNSORTED, graphics, 0, 0,
                            std::uint32_t(shown.size()), shown.data());
    xcb_copy_area(connection, buffer, window, graphics, 0, 0, 0, 0, std::uint16_t(size.width),
                  std::uint16_t(size.height));
    const std::uint32_t noClip = XCB_NONE;
    xcb_change_gc(connection, graphics, XCB_GC_CLIP_MASK, &noClip);
}

// Much is painted again as it was, and over a slow line each pixel takes its time. In a large part, what is
// new may lie far apart. In a small one, more requests would cost a local screen more than they save.
void X11View::SendNews(const Pixels& pixels, const Rect& part) {
    const bool isLarge = part.width * part.height > bufferSize.width * bufferSize.height / 2;
    const int side = isLarge ? 64 : std::max(part.width, part.height);
    for (int y = 0; y < part.height; y += side)
        for (int x = 0; x < part.width; x += side)
            PutPixels(pixels, TakeNews(pixels, part.Intersect({part.x + x, part.y + y, side, side})));
}

Rect X11View::TakeNews(const Pixels& pixels, const Rect& part) {
    const Rect area = part.Intersect({0, 0, bufferSize.width, bufferSize.height});
    int left = area.width, right = 0, top = area.height, bottom = 0;
    for (int y = 0; y < area.height; ++y) {
        const std::span row(pixels.data + std::ptrdiff_t(area.y + y) * pixels.stride + area.x, area.width);
        const std::span old(sent.data() + std::ptrdiff_t(area.y + y) * bufferSize.width + area.x, area.width);
        const auto first = std::ranges::mismatch(row, old).in1;
        if (first == row.end())
            continue;
        const auto last = std::ranges::mismatch(row | std::views::reverse, old | std::views::reverse).in1;
        left = std::min(left, int(first - row.begin()));
        right = std::max(right, int(last.base() - row.begin()));
        top = std::min(top, y);
        bottom = y + 1;
        std::ranges::copy(row, old.begin());
    }
    return right == 0 ? Rect{} : Rect{area.x + left, area.y + top, right - left, bottom - top};
}

void X11View::FreeBuffer() {
    if (buffer != 0)
        xcb_free_pixmap(desktop.GetConnection(), std::exchange(buffer, 0));
}

// The server itself paints the first picture, so that nothing else ever shows.
void X11View::Map(const Pixels& pixels) {
    const Connection& connection = desktop.GetConnection();
    mapped = true;
    if (pixels.data) {
        const Rect whole{0, 0, spec.rect.width, spec.rect.height};
        PaintAtOnce(pixels, {&whole, 1});
        xcb_change_window_attributes(connection, window, XCB_CW_BACK_PIXMAP, &buffer);
        hasBackground = true;
    }
    if (spec.ignoresInput)
        connection.LetMouseThrough(window);
    if (IsManaged() && !wantsFocus)
        connection.SetWords(window, connection.GetAtom(Atom::NetUserTime), XCB_ATOM_CARDINAL, {0});
    xcb_map_window(connection, window);
    if (std::exchange(wantsFocus, false))
        desktop.RequestKeysFor(*this);
}

void X11View::PutPixels(const Pixels& pixels, const Rect& part) const {
    if (part.IsEmpty())
        return;
    const Connection& connection = desktop.GetConnection();
    constexpr std::size_t headerSize = 32;
    const std::size_t rowSize = std::size_t(part.width) * 4;
    const std::size_t largest = std::size_t(xcb_get_maximum_request_length(connection)) * 4 - headerSize;
    const int mostRows = int(std::clamp<std::size_t>(largest / rowSize, 1, std::size_t(part.height)));
    std::vector<std::uint32_t> packed;
    for (int y = 0; y < part.height; y += mostRows) {
        const int rows = std::min(mostRows, part.height - y);
        packed.resize(std::size_t(part.width) * rows);
        for (int row = 0; row < rows; ++row)
            std::copy_n(pixels.data + std::ptrdiff_t(part.y + y + row) * pixels.stride + part.x, part.width,
                        packed.data() + std::ptrdiff_t(row) * part.width);
        if (connection.GetDepth() == 32) // or the desktop would shine through where a picture isn't opaque
            for (std::uint32_t& pixel : packed)
                pixel |= 0xFF000000;
        connection.PutImage(buffer, graphics, connection.GetDepth(), {part.x, part.y + y, part.width, rows},
                            packed);
    }
}

void X11View::InvalidateAll() { Invalidate({0, 0, spec.rect.width, spec.rect.height}); }

void X11View::NoteOrigin(Point pixels) {
    origin = pixels;
    isOriginKnown = true;
}

void X11View::OnExposed(Rect pixels, bool isLast) {
    if (hasBackground) { // which the server has painted there
        const std::uint32_t none = XCB_BACK_PIXMAP_NONE;
        if (isLast)
            xcb_change_window_attributes(desktop.GetConnection(), window, XCB_CW_BACK_PIXMAP, &none);
        hasBackground = !isLast;
        if (!isBackgroundOld)
            return;
    }
    dirty.Add(desktop.GetScale().ToTouchedPoints(pixels));
}

void X11View::OnConfigured(const Event& event) {
    const auto& configured = event.As<xcb_configure_notify_event_t>();
    if (std::int32_t(event.As<xcb_generic_event_t>().full_sequence - rectRequest) < 0)
        return;
    Rect pixels{configured.x, configured.y, configured.width, configured.height};
    // The server reports a managed window's place in the manager's frame; only the manager reports its place
    // on the screen.
    if (IsManaged() && !event.IsSent()) {
        ForgetOrigin();
        const Rect onScreen = desktop.GetPixels(GetRectOnScreen());
        pixels.x = onScreen.x;
        pixels.y = onScreen.y;
    } else if (hostWindow == 0) {
        NoteOrigin({pixels.x, pixels.y});
    } else {
        ForgetOrigin();
    }
    const Point place = desktop.GetPoints({pixels.x, pixels.y});
    const Point size = desktop.GetPoints({pixels.width, pixels.height});
    const Rect old = std::exchange(spec.rect, {place.x, place.y, size.x, size.y});
    const auto life = GetLife();
    if (old.width != size.x || old.height != size.y) {
        InvalidateAll();
        client.OnResized({size.x, size.y});
    }
    if (!life.expired() && (old.x != place.x || old.y != place.y))
        client.OnChanged(Change::Moved);
}

void X11View::OnScaleChanged() {
    if (IsManaged()) { // or the manager refuses the new size
        SetSizeHints();
        ForgetOrigin();
        spec.rect = GetRectOnScreen();
    }
    TellScale(); // first, since whoever hears of the new size then reads the scale
    const Rect rect = std::exchange(spec.rect, {});
    SetRect(rect);
    SetCursor(std::exchange(cursor, {}));
    InvalidateAll();
    client.OnChanged(Change::Scale);
}

void X11View::OnDestroyed() {
    window = 0;
    visible = false;
    DestroyKeyWindow();
    DismissWaits();
    desktop.RemoveView(*this);
    client.OnChanged(Change::Destroyed);
}

void X11View::SetRect(Rect newRect) {
    if (newRect == spec.rect || window == 0)
        return;
    if (newRect.width != spec.rect.width || newRect.height != spec.rect.height)
        dirty.Add({0, 0, newRect.width, newRect.height});
    // Hosts centre the view in the room they give it, and the event that says where may still be on its way.
    // So an unchanged place isn't sent again.
    const bool isMoved = hostWindow == 0 || newRect.x != spec.rect.x || newRect.y != spec.rect.y;
    spec.rect = newRect;
    if (hostWindow == 0 && !spec.resizable)
        SetSizeHints();
    Rect pixels = desktop.GetPixels(newRect);
    if (IsManaged() && isOriginKnown && desktop.GetPoints(origin) == Point{newRect.x, newRect.y}) {
        pixels.x = origin.x; // or it would wander by a part of a point
        pixels.y = origin.y;
    }
    const std::uint32_t values[] = {std::uint32_t(pixels.x), std::uint32_t(pixels.y), ClampSize(pixels.width),
                                    ClampSize(pixels.height)};
    constexpr int place = XCB_CONFIG_WINDOW_X | XCB_CONFIG_WINDOW_Y;
    constexpr int size = XCB_CONFIG_WINDOW_WIDTH | XCB_CONFIG_WINDOW_HEIGHT;
    rectRequest = xcb_configure_window(desktop.GetConnection(), window, isMoved ? place | size : size,
                                       isMoved ? values : values + 2)
                      .sequence;
    if (hostWindow == 0)
        NoteOrigin({pixels.x, pixels.y});
    else
        ForgetOrigin();
    desktop.RequestService();
}

void X11View::AskOrigin() const {
    if (isOriginKnown || window == 0)
        return;
    const Connection& connection = desktop.GetConnection();
    const ReplyPointer<xcb_translate_coordinates_reply_t> reply(xcb_translate_coordinates_reply(
        connection, xcb_translate_coordinates(connection, window, connection.GetRoot(), 0, 0), nullptr));
    if (reply) {
        origin = {reply->dst_x, reply->dst_y};
        isOriginKnown = true;
    }
    desktop.RequestService();
}

Point X11View::GetPoint(Point pixelOnScreen) const {
    AskOrigin();
    return desktop.GetPoints({pixelOnScreen.x - origin.x, pixelOnScreen.y - origin.y});
}

Rect X11View::GetRectOnScreen() const {
    AskOrigin();
    const Point place = desktop.GetPoints(origin);
    return {place.x, place.y, spec.rect.width, spec.rect.height};
}

void X11View::Invalidate(Rect rect) {
    dirty.Add(rect);
    if (visible)
        desktop.RequestService();
}

void X11View::Show(bool show) {
    if (show == visible || window == 0)
        return;
    visible = show;
    if (!show && popup)
        desktop.DoubtKeys(); // they came through its owner's window, so no event reports the loss
    // Xwayland never hears that a finger was lifted when the window below it has gone. So a list's window
    // stays until then, unless the list opens again.
    if (mapped && (show || !popup || !desktop.GetPointer().IsHeldIn(*this)))
        Unmap();
    desktop.RequestService();
}

void X11View::Unmap() {
    mapped = false;
    hasBackground = false;
    const Connection& connection = desktop.GetConnection();
    xcb_unmap_window(connection, window);
    if (!IsManaged())
        return;
    xcb_unmap_notify_event_t event{}; // for the manager, which might not have seen the window yet
    event.response_type = XCB_UNMAP_NOTIFY;
    event.event = connection.GetRoot();
    event.window = window;
    xcb_send_event(connection, false, connection.GetRoot(),
                   XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY | XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT,
                   reinterpret_cast<const char*>(&event));
}

void X11View::SetCursor(const Cursor& newCursor) {
    if (newCursor == cursor || window == 0)
        return;
    cursor = newCursor;
    const std::uint32_t id = desktop.GetCursors().Get(cursor, desktop.GetScale());
    xcb_change_window_attributes(desktop.GetConnection(), window, XCB_CW_CURSOR, &id);
    desktop.RequestService();
}

void X11View::TakeKeys() {
    if (!CanTakeKeys())
        return;
    // Only a mapped window can have the keys. A list's come through its owner's window.
    wantsFocus = !desktop.GetFocusView(*this).mapped;
    desktop.GiveKeysTo(*this);
}

bool X11View::HasKeys() const { return desktop.GetKeyView() == this; }

float X11View::GetScale() const { return desktop.GetScale().GetFactor(); }

std::optional<float> X11View::GetRefreshRate() const {
    return window != 0 ? desktop.GetRefreshRate(GetRectOnScreen()) : std::nullopt;
}

// Waits for the server: other connections can use the id only once it has made the window.
std::uintptr_t X11View::GetNativeHandle() const {
    const Connection& connection = desktop.GetConnection();
    const ReplyPointer<xcb_get_input_focus_reply_t> reply(
        xcb_get_input_focus_reply(connection, xcb_get_input_focus(connection), nullptr));
    desktop.RequestService();
    return window;
}

DragResult X11View::Drag(const DragSpec& drag) { return DragSession(desktop, *this, drag).Run(); }

} // namespace Platform::X11
