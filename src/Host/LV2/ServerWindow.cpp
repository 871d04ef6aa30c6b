/*
 * Follows and changes the editor's window through a private xcb connection that the constructor
 * opens. Questions of size and scale wait for the server's reply, while news of changes gathers in
 * the connection's queue until HasBeenConfigured empties it, which also keeps isGone up to date. A
 * null connection means that no server was reached: the questions then give nothing or a default
 * scale, and the setters do nothing.
 */
#include "Host/LV2/ServerWindow.h"

#include <xcb/xcb.h>

#include <cstdlib>

namespace {

// xcb hands out replies and events made with malloc, so delete would be wrong for them.
struct Free {
    void operator()(void* block) const { std::free(block); }
};

} // namespace

void ServerWindow::Disconnect::operator()(xcb_connection_t* connection) const { xcb_disconnect(connection); }

ServerWindow::ServerWindow(std::uint32_t windowID)
    : window(windowID), connection(xcb_connect(nullptr, nullptr)) {
    // xcb_connect returns an object even when it fails, and that too must be disconnected. The
    // reset does so and leaves the null that the other methods test for.
    if (xcb_connection_has_error(connection.get())) {
        connection.reset();
        return;
    }
    ListenTo(window);
}

ServerWindow::~ServerWindow() = default;

void ServerWindow::ListenTo(std::uint32_t toWindow) const {
    // The server keeps a mask for each client, so this leaves the host's own choice of events as
    // it is.
    const std::uint32_t events = XCB_EVENT_MASK_STRUCTURE_NOTIFY;
    xcb_change_window_attributes(connection.get(), toWindow, XCB_CW_EVENT_MASK, &events);
}

std::optional<ServerWindow::Size> ServerWindow::GetSize() const { return AskSize(window); }

std::optional<ServerWindow::Size> ServerWindow::GetParentSize() const {
    if (!connection)
        return {};
    const std::unique_ptr<xcb_query_tree_reply_t, Free> reply(
        xcb_query_tree_reply(connection.get(), xcb_query_tree(connection.get(), window), nullptr));
    if (!reply || reply->parent == reply->root)
        return {};
    ListenTo(reply->parent); // before the question, or a change between the two would be lost
    return AskSize(reply->parent);
}

std::optional<ServerWindow::Size> ServerWindow::AskSize(std::uint32_t ofWindow) const {
    if (!connection)
        return {};
    const std::unique_ptr<xcb_get_geometry_reply_t, Free> reply(
        xcb_get_geometry_reply(connection.get(), xcb_get_geometry(connection.get(), ofWindow), nullptr));
    return reply ? std::optional(Size{reply->width, reply->height}) : std::nullopt;
}

Platform::QuarterScale ServerWindow::GetScale() const {
    if (!connection)
        return {};
    // Asks for a single 32-bit item. If the property is missing or has another type, value_len is
    // 0 and the default scale is returned.
    const std::unique_ptr<xcb_get_property_reply_t, Free> reply(xcb_get_property_reply(
        connection.get(),
        xcb_get_property(connection.get(), false, window, XCB_ATOM_RESOLUTION, XCB_ATOM_CARDINAL, 0, 1),
        nullptr));
    return reply && reply->value_len == 1 ? Platform::QuarterScale(*static_cast<const std::int32_t*>(
                                                xcb_get_property_value(reply.get())))
                                          : Platform::QuarterScale();
}

void ServerWindow::SetSize(const Size& size) {
    // The server takes the values in the order of the mask's bits: width before height.
    const std::uint32_t values[] = {static_cast<std::uint32_t>(size.width),
                                    static_cast<std::uint32_t>(size.height)};
    if (!connection)
        return;
    // This only queues the request. The server handles one connection's requests in order, so the
    // reply awaited below shows that it is done.
    xcb_configure_window(connection.get(), window, XCB_CONFIG_WINDOW_WIDTH | XCB_CONFIG_WINDOW_HEIGHT,
                         values);
    WaitForServer();
}

// Until the server has handled our requests, other connections, such as the host's, may read the old state.
void ServerWindow::WaitForServer() const { GetSize(); }

bool ServerWindow::HasBeenConfigured() {
    bool isConfigured = false;
    while (connection) {
        const std::unique_ptr<xcb_generic_event_t, Free> event(xcb_poll_for_event(connection.get()));
        if (!event)
            break;
        // A sent event has the top bit set: 22, a configure event, arrives as 150 and isn't
        // counted.
        const auto type = event->response_type; // events that window managers send have another
        isConfigured |= type == XCB_CONFIGURE_NOTIFY || type == XCB_REPARENT_NOTIFY;
        // The parent's end is reported here too once GetParentSize listens to it, hence the
        // comparison.
        isGone |= type == XCB_DESTROY_NOTIFY &&
                  reinterpret_cast<const xcb_destroy_notify_event_t&>(*event).window == window;
    }
    return isConfigured;
}

bool ServerWindow::IsGone() {
    HasBeenConfigured(); // reads the news
    return isGone;
}

// Never a smallest size: with one, hosts such as Ardour 7.3 never enlarge the editor's place.
void ServerWindow::SetHints(const Size& wanted, const Size& largest) {
    constexpr std::uint32_t maxSize = 1 << 5;
    constexpr std::uint32_t baseSize = 1 << 8;

    struct { // WM_NORMAL_HINTS
        std::uint32_t flags = maxSize | baseSize;
        std::int32_t unused[6]{};
        std::int32_t maxWidth, maxHeight;
        std::int32_t increments[2]{};
        std::int32_t aspects[4]{};
        std::int32_t baseWidth, baseHeight;
        std::uint32_t gravity = 0;
    } const hints{.maxWidth = largest.width,
                  .maxHeight = largest.height,
                  .baseWidth = wanted.width,
                  .baseHeight = wanted.height};

    // The property is sent as 18 items of 32 bits, so padding or a missing field would shift the
    // rest.
    static_assert(sizeof(hints) == 18 * 4);
    if (!connection)
        return;
    xcb_change_property(connection.get(), XCB_PROP_MODE_REPLACE, window, XCB_ATOM_WM_NORMAL_HINTS,
                        XCB_ATOM_WM_SIZE_HINTS, 32, 18, &hints);
    WaitForServer();
}
