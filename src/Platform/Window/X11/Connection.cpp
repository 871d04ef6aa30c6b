/*
 * Connects to the X server, settles once on the visual, colour map and atoms that the program
 * uses, and then wraps the requests for properties, messages, images and the window tree. Open
 * runs the constructor, which looks for a visual first and asks for the atoms after that; a visual
 * of 0 is the one sign of failure. Later methods rely on the root, masks and atoms stored then.
 * Those that read from the server wait for its reply and give an empty value, 0 or false if it
 * fails, while those that write just queue a request and don't flush it.
 */
#include "Platform/Window/X11/Connection.h"

#include <xcb/shape.h>
#include <xcb/xcb.h>

#include <algorithm>
#include <bit>
#include <cstring>

namespace Platform::X11 {

namespace {

// In the order of the enumeration.
constexpr std::string_view atomNames[] = {
    "CLIPBOARD",
    "INCR",
    "MANAGER",
    "_MOTIF_WM_HINTS",
    "MULTIPLE",
    "_NET_ACTIVE_WINDOW",
    "_NET_CURRENT_DESKTOP",
    "_NET_FRAME_EXTENTS",
    "_NET_WM_NAME",
    "_NET_WM_WINDOW_OPACITY",
    "_NET_WM_PID",
    "_NET_WM_PING",
    "_NET_WM_STATE",
    "_NET_WM_STATE_ABOVE",
    "_NET_WM_STATE_FULLSCREEN",
    "_NET_WM_STATE_HIDDEN",
    "_NET_WM_STATE_MAXIMIZED_HORZ",
    "_NET_WM_STATE_MAXIMIZED_VERT",
    "_NET_WM_WINDOW_TYPE",
    "_NET_WM_WINDOW_TYPE_DND",
    "_NET_WM_WINDOW_TYPE_POPUP_MENU",
    "_NET_WM_WINDOW_TYPE_NORMAL",
    "_NET_WM_WINDOW_TYPE_TOOLTIP",
    "_NET_WM_WINDOW_TYPE_UTILITY",
    "_NET_WM_USER_TIME",
    "_NET_WORKAREA",
    "text/plain;charset=utf-8",
    "_SELECTION_DATA",
    "TARGETS",
    "TEXT",
    "TIMESTAMP",
    "UTF8_STRING",
    "WM_CHANGE_STATE",
    "WM_DELETE_WINDOW",
    "WM_PROTOCOLS",
    "WM_STATE",
    "XdndActionCopy",
    "XdndActionLink",
    "XdndActionMove",
    "XdndAware",
    "XdndDrop",
    "XdndEnter",
    "XdndFinished",
    "XdndLeave",
    "XdndPosition",
    "XdndProxy",
    "XdndSelection",
    "XdndStatus",
    "XdndTypeList",
    "_XKB_RULES_NAMES",
};
// Catches a name too many or too few, but not two that are swapped: atoms are looked up by
// position, so a new one must go to the same place in both lists.
static_assert(std::size(atomNames) == std::size_t(Atom::Count));

// A message has room for five words of 32 bits, so the list must not be longer. Words that aren't
// given stay 0.
xcb_client_message_event_t MakeMessage(WindowID window, AtomID type,
                                       std::initializer_list<std::uint32_t> words) {
    xcb_client_message_event_t message{};
    message.response_type = XCB_CLIENT_MESSAGE;
    message.format = 32;
    message.window = window;
    message.type = type;
    std::ranges::copy(words, message.data.data32);
    return message;
}

// The server lists its visuals under their depth, and the visual itself doesn't tell it, so both
// are kept together.
struct Visual {
    std::uint8_t depth;
    xcb_visualtype_t type;
};

std::vector<Visual> GetVisuals(const xcb_screen_t& screen) {
    std::vector<Visual> visuals;
    for (auto depths = xcb_screen_allowed_depths_iterator(&screen); depths.rem > 0; xcb_depth_next(&depths))
        for (auto types = xcb_depth_visuals_iterator(depths.data); types.rem > 0; xcb_visualtype_next(&types))
            visuals.push_back({depths.data->depth, *types.data});
    return visuals;
}

// True where a pixel is laid out as 0xRRGGBB, so that our pixels can be sent without moving their
// colours.
bool HasOurColors(const xcb_visualtype_t& type) {
    return type.red_mask == 0xFF0000 && type.green_mask == 0xFF00 && type.blue_mask == 0xFF;
}

} // namespace

// xcb_connect gives an object even when it fails, and that needs xcb_disconnect too. So it is
// wrapped first and checked afterwards: the destructor then cleans up in either case.
std::unique_ptr<Connection> Connection::Open() {
    int screenNumber = 0;
    xcb_connection_t* const opened = xcb_connect(nullptr, &screenNumber);
    std::unique_ptr<Connection> connection(new Connection(opened, screenNumber));
    return connection->visual == 0 ? nullptr : std::move(connection);
}

Connection::Connection(xcb_connection_t* opened, int screenNumber) : connection(opened) {
    if (!xcb_connection_has_error(opened) && FindVisual(screenNumber))
        LoadAtoms();
}

Connection::~Connection() { xcb_disconnect(connection); }

// Sets the root, the screen's masks, the visual with its depth, and the colour map. If it returns
// false, the visual is still 0, which is what Open checks.
bool Connection::FindVisual(int screenNumber) {
    const xcb_setup_t* const setup = xcb_get_setup(connection);
    auto screens = xcb_setup_roots_iterator(setup);
    // Stops at the last screen if the number is too high.
    for (; screenNumber > 0 && screens.rem > 1; --screenNumber)
        xcb_screen_next(&screens);
    if (screens.rem == 0)
        return false;
    const xcb_screen_t& screen = *screens.data;
    root = screen.root;
    const auto visuals = GetVisuals(screen);
    // The root's visual tells how the screen's own pixels are made up, which GetPixel needs even
    // if we draw with another visual.
    const auto own = std::ranges::find(visuals, screen.root_visual,
                                       [](const Visual& known) { return known.type.visual_id; });
    if (own == visuals.end())
        return false;
    std::ranges::copy(std::initializer_list{own->type.red_mask, own->type.green_mask, own->type.blue_mask},
                      screenMasks);
    // A depth of 24 is tried first, and 32 just when that gave nothing. If the screen has 24 bits
    // but its root visual has red and blue exchanged, 24 is passed over and a visual of 32 bits is
    // taken.
    for (const std::uint8_t wanted : {24, 32}) {
        // The server shows all visuals of the screen's depth in the screen's colours.
        if (visual != 0 || (wanted == screen.root_depth && !HasOurColors(own->type)))
            continue;
        depth = wanted;
        for (const auto& [itsDepth, type] : visuals) {
            // The first visual that fits is taken, but the root's own replaces it if it fits too,
            // as that one can use the screen's default colour map.
            if (itsDepth == wanted && type._class == XCB_VISUAL_CLASS_TRUE_COLOR && HasOurColors(type) &&
                (visual == 0 || type.visual_id == screen.root_visual))
                visual = type.visual_id;
        }
    }
    if (visual == 0)
        return false;
    colorMap = screen.default_colormap;
    // A window can't be created with a colour map made for another visual, so a visual that isn't
    // the root's needs its own. True colour has fixed entries, so none are allocated.
    if (visual != screen.root_visual) {
        colorMap = xcb_generate_id(connection);
        xcb_create_colormap(connection, XCB_COLORMAP_ALLOC_NONE, colorMap, root, visual);
    }
    return true;
}

bool Connection::IsSwapped() const {
    constexpr auto ours =
        std::endian::native == std::endian::little ? XCB_IMAGE_ORDER_LSB_FIRST : XCB_IMAGE_ORDER_MSB_FIRST;
    return xcb_get_setup(connection)->image_byte_order != ours;
}

// The request knows no stride, so the pixels must be exactly width times height, row after row.
// Bytes are swapped in place, which saves a copy but spoils the caller's pixels.
void Connection::PutImage(std::uint32_t target, std::uint32_t graphics, std::uint8_t targetDepth,
                          const Rect& place, std::span<std::uint32_t> pixels) const {
    if (IsSwapped())
        std::ranges::transform(pixels, pixels.begin(),
                               [](std::uint32_t pixel) { return __builtin_bswap32(pixel); });
    xcb_put_image(connection, XCB_IMAGE_FORMAT_Z_PIXMAP, target, graphics, std::uint16_t(place.width),
                  std::uint16_t(place.height), std::int16_t(place.x), std::int16_t(place.y), 0, targetDepth,
                  std::uint32_t(pixels.size_bytes()), reinterpret_cast<const std::uint8_t*>(pixels.data()));
}

// Reads an image of one pixel from the root, which has the screen's depth and masks rather than
// those of our visual.
std::optional<std::uint32_t> Connection::GetPixel(Point at) const {
    const ReplyPointer<xcb_get_image_reply_t> reply(
        xcb_get_image_reply(connection,
                            xcb_get_image(connection, XCB_IMAGE_FORMAT_Z_PIXMAP, root, std::int16_t(at.x),
                                          std::int16_t(at.y), 1, 1, ~0u),
                            nullptr));
    if (!reply || xcb_get_image_data_length(reply.get()) < 4)
        return std::nullopt;
    std::uint32_t pixel = 0;
    std::memcpy(&pixel, xcb_get_image_data(reply.get()), 4);
    // A pixel of up to 16 bits fills just the first bytes of the four. On a little-endian machine,
    // 0x1234 from a big-endian server is read as 0x3412 in the low half, and swapping all four
    // bytes puts 0x1234 in the high half, so it is shifted down.
    if (IsSwapped())
        pixel = __builtin_bswap32(pixel) >> (reply->depth <= 16 ? 16 : 0);
    // Becomes the opaque alpha: the three rounds below each push it up by 8 bits.
    std::uint32_t color = 0xFF;
    for (const std::uint32_t mask : screenMasks) {
        if (mask == 0)
            return std::nullopt; // the pixel is a number in a table of colours
        const int shift = std::countr_zero(mask);
        // Scales each part to 0 to 255, rounded to the nearest. With a mask of 0xF800 the shift is
        // 11 and the most is 31, so a red of 16 gives (16 * 255 + 15) / 31 = 132.
        const std::uint32_t most = mask >> shift;
        color = color << 8 | (((pixel & mask) >> shift) * 255 + most / 2) / most;
    }
    return color;
}

// Takes one round trip.
void Connection::LoadAtoms() {
    // All questions are sent before the first answer is awaited; asking and waiting in one loop
    // would take a round trip for each name.
    xcb_intern_atom_cookie_t cookies[std::size(atomNames)];
    for (std::size_t index = 0; index < std::size(atomNames); ++index)
        cookies[index] = xcb_intern_atom(connection, false, std::uint16_t(atomNames[index].size()),
                                         atomNames[index].data());
    for (std::size_t index = 0; index < std::size(atomNames); ++index) {
        const ReplyPointer<xcb_intern_atom_reply_t> reply(
            xcb_intern_atom_reply(connection, cookies[index], nullptr));
        // 0 is no atom in X, so a name that failed can't be mistaken for another.
        atoms[index] = reply ? reply->atom : 0;
    }
}

// Names in the table cost no round trip. Others are created on the server if it doesn't know them
// yet.
AtomID Connection::GetAtom(const std::string& name) const {
    const auto known = std::ranges::find(atomNames, name);
    if (known != std::end(atomNames))
        return atoms[known - std::begin(atomNames)];
    const ReplyPointer<xcb_intern_atom_reply_t> reply(xcb_intern_atom_reply(
        connection, xcb_intern_atom(connection, false, std::uint16_t(name.size()), name.data()), nullptr));
    return reply ? reply->atom : 0;
}

std::string Connection::GetAtomName(AtomID atom) const {
    const auto known = std::ranges::find(atoms, atom);
    if (known != std::end(atoms))
        return std::string(atomNames[known - std::begin(atoms)]);
    const ReplyPointer<xcb_get_atom_name_reply_t> reply(
        xcb_get_atom_name_reply(connection, xcb_get_atom_name(connection, atom), nullptr));
    if (!reply)
        return {};
    // The name in the reply has no terminating zero, so its length must be given.
    return {xcb_get_atom_name_name(reply.get()), std::size_t(xcb_get_atom_name_name_length(reply.get()))};
}

std::vector<std::uint32_t> Connection::GetWords(WindowID window, AtomID property, AtomID type,
                                                std::uint32_t most) const {
    return TakeWords(AskWords(window, property, type, most));
}

// The number returned is all that xcb needs to find the answer later, so TakeWords can rebuild the
// cookie from it. The limit counts units of four bytes.
unsigned Connection::AskWords(WindowID window, AtomID property, AtomID type, std::uint32_t most) const {
    return xcb_get_property(connection, false, window, property, type, 0, most).sequence;
}

std::vector<std::uint32_t> Connection::TakeWords(unsigned question) const {
    const ReplyPointer<xcb_get_property_reply_t> reply(
        xcb_get_property_reply(connection, {question}, nullptr));
    // A missing property has format 0. One of another type reports its own format but comes
    // without a value, so both end up empty.
    if (!reply || reply->format != 32)
        return {};
    const auto* const words = static_cast<const std::uint32_t*>(xcb_get_property_value(reply.get()));
    return {words, words + reply->value_len};
}

// The limit is in words here too, though the text is in bytes: 1 << 20 words are 4 MiB, and longer
// text is cut off there.
std::string Connection::GetText(WindowID window, AtomID property, AtomID type) const {
    const ReplyPointer<xcb_get_property_reply_t> reply(xcb_get_property_reply(
        connection, xcb_get_property(connection, false, window, property, type, 0, mostWords), nullptr));
    if (!reply || reply->format != 8)
        return {};
    return {static_cast<const char*>(xcb_get_property_value(reply.get())), reply->value_len};
}

// Format 32 lets the server swap the bytes of each word for clients of another byte order. SetText
// uses 8, which leaves bytes as they are. Both replace what the property held.
void Connection::SetWords(WindowID window, AtomID property, AtomID type,
                          std::span<const std::uint32_t> words) const {
    xcb_change_property(connection, XCB_PROP_MODE_REPLACE, window, property, type, 32,
                        std::uint32_t(words.size()), words.data());
}

void Connection::SetText(WindowID window, AtomID property, AtomID type, std::string_view text) const {
    xcb_change_property(connection, XCB_PROP_MODE_REPLACE, window, property, type, 8,
                        std::uint32_t(text.size()), text.data());
}

// The message names the window even when it goes to the recipient, so a proxy can tell which
// window is meant. Without an event mask it reaches the client that created the window it is sent
// to.
void Connection::SendMessage(WindowID window, AtomID type, std::initializer_list<std::uint32_t> words,
                             WindowID recipient) const {
    const auto message = MakeMessage(window, type, words);
    xcb_send_event(connection, false, recipient != 0 ? recipient : window, XCB_EVENT_MASK_NO_EVENT,
                   reinterpret_cast<const char*>(&message));
}

// Window managers select these two kinds of events on the root, so a message sent there with both
// masks reaches them, although it is about another window.
void Connection::SendToManager(WindowID window, AtomID type,
                               std::initializer_list<std::uint32_t> words) const {
    const auto message = MakeMessage(window, type, words);
    xcb_send_event(connection, false, root,
                   XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY | XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT,
                   reinterpret_cast<const char*>(&message));
}

// Sets an input shape of no rectangles at all, so no point of the window takes the mouse. What it
// shows is untouched, as that is a separate shape.
void Connection::LetMouseThrough(WindowID window) const {
    const xcb_query_extension_reply_t* const extension = xcb_get_extension_data(connection, &xcb_shape_id);
    if (extension && extension->present)
        xcb_shape_rectangles(connection, XCB_SHAPE_SO_SET, XCB_SHAPE_SK_INPUT, XCB_CLIP_ORDERING_UNSORTED,
                             window, 0, 0, 0, nullptr);
}

// 0 for the root, which has no parent, and for a window that is gone. Loops that climb the tree
// end on either.
WindowID Connection::GetParent(WindowID window) const {
    const ReplyPointer<xcb_query_tree_reply_t> tree(
        xcb_query_tree_reply(connection, xcb_query_tree(connection, window), nullptr));
    return tree ? tree->parent : 0;
}

// Toolkits embed windows that the manager knew once, so the highest counts.
WindowID Connection::FindTopLevel(WindowID window) const {
    const AtomID state = GetAtom(Atom::WMState);
    WindowID highest = window;
    WindowID known = 0;
    // Climbs to the root and overwrites the find on the way. For a view inside a host inside the
    // manager's frame, where just the host has the state, known stays the host while highest
    // becomes the frame, and the host is returned.
    while (window != 0 && window != root) {
        highest = window;
        // One word is enough to see whether the property is there.
        const auto question = xcb_get_property(connection, false, window, state, state, 0, 1);
        const WindowID parent = GetParent(window); // both answers come at once
        const ReplyPointer<xcb_get_property_reply_t> answer(
            xcb_get_property_reply(connection, question, nullptr));
        if (answer && answer->value_len > 0)
            known = window;
        window = parent;
    }
    return known != 0 ? known : highest; // without a window manager
}

// A window counts as inside itself, and 0 is inside nothing. Each level takes a round trip, so
// this is not for tight loops.
bool Connection::IsInside(WindowID window, WindowID outer) const {
    while (window != 0 && window != outer)
        window = GetParent(window);
    return window != 0;
}

// Asks the parent which of its children has the pointer. The server names the topmost one there,
// so a sibling that covers the window gives false.
bool Connection::IsMouseIn(WindowID window) const {
    const ReplyPointer<xcb_query_pointer_reply_t> mouse(
        xcb_query_pointer_reply(connection, xcb_query_pointer(connection, GetParent(window)), nullptr));
    return mouse && mouse->child == window;
}

} // namespace Platform::X11
