/*
 * Tells where the monitors are, which part of each is usable and how fast the one at a point
 * refreshes. The constructor finds out whether the server has RandR 1.5; without it, the root
 * window stands in as a single monitor and no refresh rate is known. Get asks the server on each
 * call, while the refresh rates are kept until HandleEvent sees a change of the screen.
 */
#include "Platform/Window/X11/Monitors.h"

#include <xcb/randr.h>
#include <xcb/xcb.h>

#include <algorithm>

namespace Platform::X11 {

namespace {

// There is one usable part for all monitors. Cut by a panel on a low one, it may be half of the high one
// beside it, and no panel takes that much.
bool IsPlausible(const Rect& usable, const Rect& bounds) {
    // At least three quarters must be left in both directions. Of 1920 x 1080, a usable height of
    // 1040 passes, as 4160 >= 3240, but 540 gives 2160 and fails.
    return 4 * usable.width >= 3 * bounds.width && 4 * usable.height >= 3 * bounds.height;
}

} // namespace

Monitors::Monitors(const Connection& itsConnection) : connection(itsConnection) {
    // Asking an extension that isn't there would end the connection.
    const xcb_query_extension_reply_t* const extension = xcb_get_extension_data(connection, &xcb_randr_id);
    if (!extension || !extension->present)
        return;
    const ReplyPointer<xcb_randr_query_version_reply_t> version(
        xcb_randr_query_version_reply(connection, xcb_randr_query_version(connection, 1, 5), nullptr));
    // The request for monitors came with 1.5, so 1.4 is refused and any 2.x accepted.
    isSupported = version && (version->major_version > 1 || version->minor_version >= 5);
    firstEvent = extension->first_event;
    if (isSupported)
        xcb_randr_select_input(connection, connection.GetRoot(), XCB_RANDR_NOTIFY_MASK_SCREEN_CHANGE);
}

bool Monitors::HandleEvent(const Event& event) {
    if (!isSupported || event.GetType() != firstEvent + XCB_RANDR_SCREEN_CHANGE_NOTIFY)
        return false;
    // The next GetRefreshRate loads them again.
    outputs.reset();
    return true;
}

// Puts the primary monitor first: A, B, C with B as primary become B, A, C. The result is empty
// when the server can't answer.
std::vector<Rect> Monitors::FindBounds() const {
    std::vector<Rect> bounds;
    if (!isSupported)
        return bounds;
    const ReplyPointer<xcb_randr_get_monitors_reply_t> reply(xcb_randr_get_monitors_reply(
        connection, xcb_randr_get_monitors(connection, connection.GetRoot(), true), nullptr));
    if (!reply)
        return bounds;
    for (auto found = xcb_randr_get_monitors_monitors_iterator(reply.get()); found.rem > 0;
         xcb_randr_monitor_info_next(&found))
        bounds.insert(found.data->primary ? bounds.begin() : bounds.end(),
                      {found.data->x, found.data->y, found.data->width, found.data->height});
    return bounds;
}

std::vector<Monitor> Monitors::Get() {
    const auto askRoot = [&](Atom property) {
        return connection.AskWords(connection.GetRoot(), connection.GetAtom(property), XCB_ATOM_CARDINAL);
    };
    // Both questions go out before FindBounds waits for its reply; their answers are taken further
    // down.
    const unsigned areasQuestion = askRoot(Atom::NetWorkArea);
    const unsigned currentQuestion = askRoot(Atom::NetCurrentDesktop);
    // When no bounds come back, the last known ones stay in use.
    if (auto bounds = FindBounds(); !bounds.empty())
        lastBounds = std::move(bounds);
    std::vector<Monitor> monitors;
    for (const Rect& bounds : lastBounds)
        monitors.push_back({bounds, bounds});
    // Callers get at least one monitor, though its size is zero if even the root window gives no
    // answer.
    if (monitors.empty()) {
        const ReplyPointer<xcb_get_geometry_reply_t> root(
            xcb_get_geometry_reply(connection, xcb_get_geometry(connection, connection.GetRoot()), nullptr));
        const Rect whole = root ? Rect{0, 0, root->width, root->height} : Rect{};
        monitors.push_back({whole, whole});
    }

    const auto areas = connection.TakeWords(areasQuestion);
    const auto current = connection.TakeWords(currentQuestion);
    // Each desktop has four words, so desktop 2 starts at word 8 and needs 12 in all. If the list
    // is shorter, the usable parts stay equal to the bounds.
    const std::size_t place = current.empty() ? 0 : std::size_t(current.front()) * 4;
    if (areas.size() >= place + 4) {
        const Rect area{int(areas[place]), int(areas[place + 1]), int(areas[place + 2]),
                        int(areas[place + 3])};
        for (Monitor& monitor : monitors) {
            const Rect usable = monitor.bounds.Intersect(area);
            if (IsPlausible(usable, monitor.bounds))
                monitor.usable = usable;
        }
    }
    return monitors;
}

// Where outputs overlap, as with mirrored ones, the first that contains the point decides.
std::optional<float> Monitors::GetRefreshRate(Point at) {
    if (!outputs)
        LoadOutputs();
    const auto output =
        std::ranges::find_if(*outputs, [&](const Output& candidate) { return candidate.rect.Contains(at); });
    return output == outputs->end() ? std::nullopt : std::optional(output->rate);
}

void Monitors::LoadOutputs() {
    // Done before the early returns: GetRefreshRate reads the list right after this call, and an
    // empty one also stops it from asking again at each call.
    outputs.emplace();
    if (!isSupported)
        return;
    const ReplyPointer<xcb_randr_get_screen_resources_current_reply_t> resources(
        xcb_randr_get_screen_resources_current_reply(
            connection, xcb_randr_get_screen_resources_current(connection, connection.GetRoot()), nullptr));
    if (!resources)
        return;
    const xcb_randr_crtc_t* const crtcs = xcb_randr_get_screen_resources_current_crtcs(resources.get());
    for (int index = 0; index < resources->num_crtcs; ++index) {
        const ReplyPointer<xcb_randr_get_crtc_info_reply_t> crtc(xcb_randr_get_crtc_info_reply(
            connection, xcb_randr_get_crtc_info(connection, crtcs[index], resources->config_timestamp),
            nullptr));
        for (auto modes = xcb_randr_get_screen_resources_current_modes_iterator(resources.get());
             crtc && modes.rem > 0; xcb_randr_mode_info_next(&modes)) {
            const xcb_randr_mode_info_t& mode = *modes.data;
            const double pixels = double(mode.htotal) * mode.vtotal;
            // A controller that is switched off has no mode and so matches none. The rate is the
            // pixel clock divided by all pixels of a frame, blanking included: 148500000 / (2200 *
            // 1125) is 60.
            if (mode.id == crtc->mode && pixels > 0 && mode.dot_clock > 0)
                outputs->push_back(
                    {{crtc->x, crtc->y, crtc->width, crtc->height}, float(mode.dot_clock / pixels)});
        }
    }
}

} // namespace Platform::X11
