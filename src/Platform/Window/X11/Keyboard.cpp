/*
 * Turns key numbers and modifier states into characters for Input and into typed text, by way of
 * xkbcommon. The constructor picks one of two ways for the object's whole life: with the XKB
 * extension, the map comes from the server's device and its events cause reloads; without it,
 * firstEvent is 0 and the map comes from names or from the core protocol. GetCharacter and Type
 * both look symbols up through GetSymbol, which sets the whole modifier state each time. Only the
 * compose state carries over from one key to the next, and only Type feeds it.
 */
#include "Platform/Window/X11/Keyboard.h"

#include "Platform/Window/Input.h"

#include <xcb/xcb.h>
#define explicit explicitActions // the header uses the word as a name
#include <xcb/xkb.h>
#undef explicit
#include <xkbcommon/xkbcommon-compose.h>
#include <xkbcommon/xkbcommon-keysyms.h>
#include <xkbcommon/xkbcommon-x11.h>

#include <algorithm>
#include <clocale>
#include <cstdlib>
#include <sstream>
#include <utility>

namespace Platform::X11 {

namespace {

struct SpecialKey {
    xkb_keysym_t symbol;
    char16_t character;
};

// Searched before any conversion to Unicode. Keypad keys share the character of their twins,
// except that the keypad's Enter differs from Return.
constexpr SpecialKey specialKeys[] = {
    {XKB_KEY_BackSpace, KeyCharacters::Backspace},
    {XKB_KEY_Tab, KeyCharacters::Tab},
    {XKB_KEY_KP_Tab, KeyCharacters::Tab},
    {XKB_KEY_ISO_Left_Tab, KeyCharacters::BackTab},
    {XKB_KEY_Return, KeyCharacters::Return},
    {XKB_KEY_KP_Enter, KeyCharacters::Enter},
    {XKB_KEY_Escape, KeyCharacters::Escape},
    {XKB_KEY_Up, KeyCharacters::Up},
    {XKB_KEY_KP_Up, KeyCharacters::Up},
    {XKB_KEY_Down, KeyCharacters::Down},
    {XKB_KEY_KP_Down, KeyCharacters::Down},
    {XKB_KEY_Left, KeyCharacters::Left},
    {XKB_KEY_KP_Left, KeyCharacters::Left},
    {XKB_KEY_Right, KeyCharacters::Right},
    {XKB_KEY_KP_Right, KeyCharacters::Right},
    {XKB_KEY_Insert, KeyCharacters::Insert},
    {XKB_KEY_KP_Insert, KeyCharacters::Insert},
    {XKB_KEY_Delete, KeyCharacters::Delete},
    {XKB_KEY_KP_Delete, KeyCharacters::Delete},
    {XKB_KEY_Home, KeyCharacters::Home},
    {XKB_KEY_KP_Home, KeyCharacters::Home},
    {XKB_KEY_End, KeyCharacters::End},
    {XKB_KEY_KP_End, KeyCharacters::End},
    {XKB_KEY_Page_Up, KeyCharacters::PageUp},
    {XKB_KEY_KP_Page_Up, KeyCharacters::PageUp},
    {XKB_KEY_Page_Down, KeyCharacters::PageDown},
    {XKB_KEY_KP_Page_Down, KeyCharacters::PageDown},
};

// The server's real modifiers. By convention, the same ones mean Alt, Super and number lock everywhere.
constexpr std::uint16_t shiftAndNumLock = XCB_MOD_MASK_SHIFT | XCB_MOD_MASK_2;
// With one of these held, Type gives no text and GetCharacter prefers a Latin letter.
constexpr std::uint16_t commands = XCB_MOD_MASK_CONTROL | XCB_MOD_MASK_1 | XCB_MOD_MASK_4;

// XKB puts the layout into bits 13 and 14 of the state, so 0x2001 is Shift in layout 1. The result
// is 0 to 3.
unsigned GetLayout(std::uint16_t state) { return (state >> 13) & 3; }

// Gives 0 for a symbol with no character that Input could use.
char16_t GetCharacterOf(xkb_keysym_t symbol) {
    const auto special = std::ranges::find(specialKeys, symbol, &SpecialKey::symbol);
    if (special != std::end(specialKeys))
        return special->character;
    // The symbols of the function keys follow each other, so F3 becomes F1 + 2.
    if (symbol >= XKB_KEY_F1 && symbol <= XKB_KEY_F24)
        return char16_t(KeyCharacters::F1 + (symbol - XKB_KEY_F1));
    const std::uint32_t character = xkb_keysym_to_utf32(symbol);
    // Control characters are below 0x20. Surrogates begin at 0xD800, and what lies above 0xFFFF
    // wouldn't fit into one char16_t.
    return character >= 0x20 && character < 0xD800 ? char16_t(character) : char16_t(0);
}

// The caller owns the result. It is null when no table loads, and Type then works without dead
// keys.
xkb_compose_state* LoadCompose(xkb_context* context) {
    const char* locale = nullptr;
    for (const char* const name : {"LC_ALL", "LC_CTYPE", "LANG"}) {
        // The first variable that isn't empty wins, in the C library's order. An empty LC_ALL thus
        // leaves the choice to LC_CTYPE, then to LANG.
        if (!locale || !*locale)
            locale = std::getenv(name);
    }
    // Some locales have no table; the common one serves most dead keys.
    for (const char* const name : {locale ? locale : "", "en_US.UTF-8"}) {
        xkb_compose_table* const table =
            *name ? xkb_compose_table_new_from_locale(context, name, XKB_COMPOSE_COMPILE_NO_FLAGS) : nullptr;
        if (!table)
            continue;
        xkb_compose_state* const state = xkb_compose_state_new(table, XKB_COMPOSE_STATE_NO_FLAGS);
        // The state holds its own reference to the table.
        xkb_compose_table_unref(table);
        return state;
    }
    return nullptr;
}

// Reads the map that every server gives, with two levels. Older servers, such as some for VNC, have key
// numbers of their own, which they give out as keys are typed.
xkb_keymap* LoadCoreMap(xkb_context* context, const Connection& connection) {
    const int first = xcb_get_setup(connection)->min_keycode;
    // Key numbers run from 8 to 255 at most, which makes 248 keys, so the count fits into the
    // request's byte.
    const int count = xcb_get_setup(connection)->max_keycode - first + 1;
    const ReplyPointer<xcb_get_keyboard_mapping_reply_t> reply(xcb_get_keyboard_mapping_reply(
        connection, xcb_get_keyboard_mapping(connection, std::uint8_t(first), std::uint8_t(count)), nullptr));
    if (!reply)
        return nullptr;
    // The reply has one row of this many symbols for each key. Just the first two are used.
    const int levels = reply->keysyms_per_keycode;
    const xcb_keysym_t* symbols = xcb_get_keyboard_mapping_keysyms(reply.get());
    std::ostringstream codes;
    std::ostringstream keys;
    for (int key = first; key < first + count; ++key, symbols += levels) {
        // By the core protocol, a lone letter stands for its small and capital forms. Key 38 with
        // nothing but "a" is written as "key <38> { [a, A] };".
        const bool hasShift = levels > 1 && symbols[1] != 0;
        char plain[64];
        char shifted[64];
        xkb_keysym_get_name(hasShift ? symbols[0] : xkb_keysym_to_lower(symbols[0]), plain, sizeof plain);
        xkb_keysym_get_name(hasShift ? symbols[1] : xkb_keysym_to_upper(symbols[0]), shifted, sizeof shifted);
        codes << "<" << key << "> = " << key << ";";
        keys << "key <" << key << "> { [" << plain << ", " << shifted << "] };";
    }
    // The symbols come from the server, but xkbcommon reads both "complete" parts from this
    // machine's files.
    const std::string text = "xkb_keymap { xkb_keycodes { " + codes.str() +
                             " }; xkb_types { include \"complete\" }; xkb_compat { include \"complete\" }; "
                             "xkb_symbols { " +
                             keys.str() + " }; };";
    return xkb_keymap_new_from_string(context, text.c_str(), XKB_KEYMAP_FORMAT_TEXT_V1,
                                      XKB_KEYMAP_COMPILE_NO_FLAGS);
}

// The server hides its whole map from programs that it doesn't trust, as with "ssh -X", but tells all of them
// its name. The map is then read from this machine's files.
xkb_keymap* LoadNamedMap(xkb_context* context, const Connection& connection) {
    const std::string property =
        connection.GetText(connection.GetRoot(), connection.GetAtom(Atom::XkbRulesNames), XCB_ATOM_STRING);
    if (property.empty())
        return nullptr;
    std::istringstream text(property);
    // The property holds rules, model, layout, variant and options in this order, each ended by a
    // 0. Those that are absent stay empty.
    std::string names[5];
    for (std::string& name : names)
        std::getline(text, name, '\0');
    const xkb_rule_names rules{names[0].c_str(), names[1].c_str(), names[2].c_str(), names[3].c_str(),
                               names[4].c_str()};
    return xkb_keymap_new_from_names(context, &rules, XKB_KEYMAP_COMPILE_NO_FLAGS);
}

} // namespace

// The flags aren't named after the keys: Control sets Command, Alt sets Option and Super sets
// Control. State 0x05, Shift with Control, gives Shift and Command.
std::uint32_t GetModifierFlags(std::uint16_t state) {
    return (state & XCB_MOD_MASK_SHIFT ? InputFlags::Shift : 0u) |
           (state & XCB_MOD_MASK_CONTROL ? InputFlags::Command : 0u) |
           (state & XCB_MOD_MASK_1 ? InputFlags::Option : 0u) |
           (state & XCB_MOD_MASK_4 ? InputFlags::Control : 0u);
}

Keyboard::Keyboard(const Connection& itsConnection)
    : connection(itsConnection), context(xkb_context_new(XKB_CONTEXT_NO_FLAGS)) {
    if (!context)
        return;
    // FollowDevice must come before Load, which reads the map of the device found there.
    if (xkb_x11_setup_xkb_extension(connection, XKB_X11_MIN_MAJOR_XKB_VERSION, XKB_X11_MIN_MINOR_XKB_VERSION,
                                    XKB_X11_SETUP_XKB_EXTENSION_NO_FLAGS, nullptr, nullptr, &firstEvent,
                                    nullptr))
        FollowDevice();
    Load();
    compose = LoadCompose(context);
}

// Each of these functions accepts null, so members that never loaded need no check.
Keyboard::~Keyboard() {
    xkb_compose_state_unref(compose);
    xkb_state_unref(keyState);
    xkb_keymap_unref(keyMap);
    xkb_context_unref(context);
}

void Keyboard::FollowDevice() {
    device = xkb_x11_get_core_keyboard_device_id(connection);
    constexpr std::uint16_t events = XCB_XKB_EVENT_TYPE_NEW_KEYBOARD_NOTIFY | XCB_XKB_EVENT_TYPE_MAP_NOTIFY;
    constexpr std::uint16_t parts = XCB_XKB_MAP_PART_KEY_TYPES | XCB_XKB_MAP_PART_KEY_SYMS |
                                    XCB_XKB_MAP_PART_MODIFIER_MAP | XCB_XKB_MAP_PART_EXPLICIT_COMPONENTS |
                                    XCB_XKB_MAP_PART_KEY_ACTIONS | XCB_XKB_MAP_PART_VIRTUAL_MODS |
                                    XCB_XKB_MAP_PART_VIRTUAL_MOD_MAP;
    // Events and parts are each passed twice: first as what the call may change, then as what to
    // turn on.
    xcb_xkb_select_events(connection, XCB_XKB_ID_USE_CORE_KBD, events, 0, events, parts, parts, nullptr);
    // A held key then sends presses only, no releases.
    const auto repeat = xcb_xkb_per_client_flags(connection, XCB_XKB_ID_USE_CORE_KBD,
                                                 XCB_XKB_PER_CLIENT_FLAG_DETECTABLE_AUTO_REPEAT,
                                                 XCB_XKB_PER_CLIENT_FLAG_DETECTABLE_AUTO_REPEAT, 0, 0, 0);
    // Nothing depends on the answer, and an unread one would stay in xcb's queue.
    xcb_discard_reply(connection, repeat.sequence);
}

// Builds the new map and state before it lets go of the old ones, so after a failure the keys keep
// their last meaning.
void Keyboard::Load() {
    xkb_keymap* loaded = firstEvent != 0 ? xkb_x11_keymap_new_from_device(context, connection, device,
                                                                          XKB_KEYMAP_COMPILE_NO_FLAGS)
                                         : LoadNamedMap(context, connection);
    // The core map is the last resort, for servers that give no usable names.
    if (!loaded && firstEvent == 0)
        loaded = LoadCoreMap(context, connection);
    xkb_state* const state = loaded ? xkb_state_new(loaded) : nullptr;
    if (!state) {
        xkb_keymap_unref(loaded);
        return;
    }
    xkb_state_unref(keyState);
    xkb_keymap_unref(keyMap);
    keyMap = loaded;
    keyState = state;
}

// Without XKB it returns false even for events it has used, since the key press that caused a
// reload must still be typed, now with the new map.
bool Keyboard::HandleEvent(const Event& event) {
    if (firstEvent == 0) {
        // The names follow the map, and no event says when. By the next key they are there.
        if (event.GetType() == XCB_MAPPING_NOTIFY)
            isOutdated = true;
        else if (event.GetType() == XCB_KEY_PRESS && std::exchange(isOutdated, false))
            Load();
        return false;
    }
    // All of XKB's events share one number; the second byte tells them apart.
    if (event.GetType() != firstEvent)
        return false;
    const std::uint8_t kind = event.As<xcb_generic_event_t>().pad0; // where all of XKB's events have it
    if (kind == XCB_XKB_NEW_KEYBOARD_NOTIFY || kind == XCB_XKB_MAP_NOTIFY)
        Load();
    return true;
}

// Needs a keyState, which both callers check. Although const, it overwrites that state: the
// modifiers count as held, none as latched or locked, so nothing remains from the last call.
std::uint32_t Keyboard::GetSymbol(std::uint8_t key, std::uint16_t modifiers, unsigned layout) const {
    xkb_state_update_mask(keyState, modifiers, 0, 0, 0, 0, layout);
    return xkb_state_key_get_one_sym(keyState, key);
}

// Looks at no modifiers but Shift and number lock. Control+A therefore still gives "a", and caps
// lock changes nothing.
char16_t Keyboard::GetCharacter(std::uint8_t key, std::uint16_t state) const {
    if (!keyState)
        return 0;
    const auto get = [&](unsigned layout) {
        return GetCharacterOf(GetSymbol(key, state & shiftAndNumLock, layout));
    };
    const char16_t character = get(GetLayout(state));
    // Only a character outside ASCII and below KeyCharacters::Up goes on to the search. With
    // Control on a Russian layout, the key of U+0441 finds "c" if a Latin layout is also set up.
    if (!(state & commands) || character < 0x80 || character >= KeyCharacters::Up)
        return character;
    // Shortcuts have Latin letters; another layout may have one for this key.
    for (unsigned layout = 0; layout < xkb_keymap_num_layouts(keyMap); ++layout) {
        if (const char16_t latin = get(layout); latin != 0 && latin < 0x80)
            return latin;
    }
    return character;
}

std::string Keyboard::Type(std::uint8_t key, std::uint16_t state) {
    // The compose state isn't fed here, so a shortcut leaves a pending dead key as it was.
    if (!keyState || (state & commands))
        return {};
    // The low eight bits are the real modifiers, so caps lock counts here, unlike in GetCharacter.
    // The higher bits hold mouse buttons and the layout.
    const xkb_keysym_t symbol = GetSymbol(key, state & 0xFF, GetLayout(state));
    // Modifier keys are not accepted, so pressing Shift between a dead key and its letter doesn't
    // break the sequence.
    if (compose && xkb_compose_state_feed(compose, symbol) == XKB_COMPOSE_FEED_ACCEPTED) {
        switch (xkb_compose_state_get_status(compose)) {
        // A dead acute types nothing by itself, and "e" after it gives "é". A key that breaks the
        // sequence is lost along with it.
        case XKB_COMPOSE_COMPOSING:
        case XKB_COMPOSE_CANCELLED: return {};
        case XKB_COMPOSE_COMPOSED: {
            char text[64];
            const int length = xkb_compose_state_get_utf8(compose, text, sizeof text);
            xkb_compose_state_reset(compose);
            // The length leaves out the final 0. A length of 64 or more means the text was cut,
            // and then nothing is typed.
            return length > 0 && std::size_t(length) < sizeof text ? std::string(text, length)
                                                                   : std::string();
        }
        case XKB_COMPOSE_NOTHING: break;
        }
    }
    char text[8];
    const int length = xkb_keysym_to_utf8(symbol, text, sizeof text); // counts the final 0
    // Return and its like convert to control characters, which aren't text. Without the cast, the
    // first byte of "é", 0xC3, could be negative and pass for one.
    const bool isControl = length > 0 && (std::uint8_t(text[0]) < 0x20 || text[0] == 0x7F);
    return length > 1 && !isControl ? std::string(text) : std::string();
}

} // namespace Platform::X11
