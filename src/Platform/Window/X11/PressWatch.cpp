/*
 * Asks the X Input extension to report raw button presses on the root window, and tells those
 * events from others by the extension's opcode, which Enable looks up on first use and keeps.
 */
#include "Platform/Window/X11/PressWatch.h"

#include <xcb/xcb.h>
#include <xcb/xinput.h>

#include <utility>

namespace Platform::X11 {

std::uint8_t PressWatch::FindExtension() const {
    const xcb_query_extension_reply_t* const found = xcb_get_extension_data(connection, &xcb_input_id);
    if (!found || !found->present)
        return missing;
    // Older versions hear of nothing while another program holds the mouse.
    const ReplyPointer<xcb_input_xi_query_version_reply_t> version(
        xcb_input_xi_query_version_reply(connection, xcb_input_xi_query_version(connection, 2, 1), nullptr));
    return version && version->major_version >= 2 ? found->major_opcode : missing;
}

void PressWatch::Enable(bool enable) {
    if (std::exchange(isEnabled, enable) == enable)
        return;
    if (!extension)
        extension = FindExtension();
    if (extension == missing)
        return;

    // The request reads the mask's words from right behind the head, so the two must lie together;
    // the 1 counts those words. An empty mask ends the reports.
    const struct {
        xcb_input_event_mask_t head;
        std::uint32_t events;
    } mask{{XCB_INPUT_DEVICE_ALL_MASTER, 1},
           enable * std::uint32_t(XCB_INPUT_XI_EVENT_MASK_RAW_BUTTON_PRESS)};

    xcb_input_xi_select_events(connection, connection.GetRoot(), 1, &mask.head);
}

bool PressWatch::IsPress(const Event& event) const {
    if (event.GetType() != XCB_GE_GENERIC)
        return false;
    const auto& press = event.As<xcb_input_raw_button_press_event_t>();
    constexpr std::uint32_t lastButton = 3; // the next ones are the wheel's
    // Extensions share the generic event type and number their events independently, so event_type
    // means something only once the opcode matches.
    return press.extension == extension && press.event_type == XCB_INPUT_RAW_BUTTON_PRESS &&
           press.detail <= lastButton;
}

} // namespace Platform::X11
