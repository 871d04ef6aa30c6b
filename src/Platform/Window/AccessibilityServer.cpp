/*
 * Puts a tree of accessible nodes on the accessibility bus, answers calls to them and signals
 * their changes. The watch calls Serve, which dispatches messages to Answer; that finds the node
 * by its path, describes it and lets AnswerAccessibilityCall fill the reply. Apart from the root,
 * only nodes in the known map can be found, and a node gets there through Meet, mostly when a
 * reference to it is written. Update compares these nodes with what callers were last told and
 * reports the differences. Actions are posted to the run loop, so a call is answered before its
 * action runs.
 */
#include "Platform/Window/AccessibilityServer.h"

#include "Platform/Base/Text.h"

#include <algorithm>
#include <charconv>
#include <type_traits>

namespace Platform {

namespace {

using namespace std::chrono_literals;

// A node's path is this prefix and its number, as in ".../accessible/12"; the root has a fixed
// path instead. GetPath and Find must stay the inverse of each other.
constexpr std::string_view nodePrefix = "/org/a11y/atspi/accessible/";
constexpr const char* rootPath = "/org/a11y/atspi/accessible/root";
constexpr const char* nullPath = "/org/a11y/atspi/null";
constexpr auto updateInterval = 100ms;

using States = std::uint64_t;

// The bit is for the mask that GetStates builds, the name for the StateChanged signal.
struct StateName {
    States bit;
    const char* name;
};

// The 1 is widened before the shift. As a plain int it couldn't reach bit 41.
constexpr States Bit(unsigned number) { return States(1) << number; }

// Numbered and named as on the bus.
constexpr struct {
    StateName active{Bit(1), "active"}, checked{Bit(4), "checked"}, collapsed{Bit(5), "collapsed"},
        editable{Bit(7), "editable"}, enabled{Bit(8), "enabled"}, expandable{Bit(9), "expandable"},
        expanded{Bit(10), "expanded"}, focusable{Bit(11), "focusable"}, focused{Bit(12), "focused"},
        horizontal{Bit(14), "horizontal"}, selectable{Bit(22), "selectable"}, selected{Bit(23), "selected"},
        sensitive{Bit(24), "sensitive"}, showing{Bit(25), "showing"}, singleLine{Bit(26), "single-line"},
        vertical{Bit(29), "vertical"}, visible{Bit(30), "visible"}, checkable{Bit(41), "checkable"};
} State;

// Changes of these states are signalled, for each node in this order. The others, such as
// focusable, are only seen by callers who ask for the states.
constexpr StateName changingStates[] = {State.checked,  State.enabled, State.expanded,  State.collapsed,
                                        State.selected, State.showing, State.sensitive, State.visible,
                                        State.active,   State.focused};

// Without a range the value is 0, the same as the Value properties answer.
double GetValue(const AccessibleControl& control) { return control.range ? control.range->value : 0; }

} // namespace

std::unique_ptr<AccessibilityServer>
AccessibilityServer::Connect(const std::string& address, Node root,
                             const std::shared_ptr<RunLoopGuard>& guard) {
    auto connection = ConnectToBus(address);
    if (!connection)
        return nullptr;
    return std::make_unique<AccessibilityServer>(std::move(connection), std::move(root), guard);
}

// Handlers are registered before the root is announced, so that questions following the
// announcement find an answer. The timer is given the guard member, which is declared earlier and
// hence already set.
AccessibilityServer::AccessibilityServer(BusConnection itsConnection, Node itsRoot,
                                         const std::shared_ptr<RunLoopGuard>& itsGuard)
    : connection(std::move(itsConnection)),
      root(std::move(itsRoot)),
      guard(itsGuard),
      timer([this] { Update(); }, updateInterval, guard) {
    DBusObjectPathVTable handlers{};
    handlers.message_function = [](DBusConnection*, DBusMessage* call, void* server) {
        return static_cast<AccessibilityServer*>(server)->Answer(*call);
    };
    // A fallback takes the calls for all paths below this one, so nodes needn't be registered one
    // by one.
    dbus_connection_register_fallback(connection.get(), "/org/a11y/atspi", &handlers, this);
    // Offers the root to the registry as a new application. AddReference also makes the root
    // known, so its own changes are reported from now on. The registry's answer isn't awaited.
    const auto embed = MakeBusCall("org.a11y.atspi.Registry", rootPath, "org.a11y.atspi.Socket", "Embed");
    BusWriter writer(*embed);
    AddReference(writer, root);
    dbus_connection_send(connection.get(), embed.get(), nullptr);
    int descriptor = -1;
    if (dbus_connection_get_unix_fd(connection.get(), &descriptor))
        watch = std::make_unique<Watch>(descriptor, [this] { Serve(); }, guard);
    dbus_connection_flush(connection.get());
}

// Reads without waiting, as it runs on the run loop.
void AccessibilityServer::Serve() {
    if (!dbus_connection_read_write(connection.get(), 0))
        watch.reset(); // the bus has gone
    // One dispatch handles one message. The queue must be emptied here, since the descriptor
    // doesn't signal again for messages that have already been read.
    while (dbus_connection_dispatch(connection.get()) == DBUS_DISPATCH_DATA_REMAINS) {
    }
    dbus_connection_flush(connection.get());
}

// ---- References

std::string AccessibilityServer::GetPath(unsigned number) const {
    return number == root->number ? rootPath : std::string(nodePrefix) + std::to_string(number);
}

// Writes the connection's bus name and the node's path, or an empty name and the null path for no
// node. Meeting the node is essential: Find wouldn't know the path just given out.
void AccessibilityServer::AddReference(BusWriter& writer, const Node& node) {
    writer.AddContainer(DBUS_TYPE_STRUCT, nullptr, [&](BusWriter& reference) {
        reference.Add(std::string(node ? dbus_bus_get_unique_name(connection.get()) : ""));
        reference.AddPath(node ? GetPath(node->number) : nullPath);
    });
    if (node)
        Meet(node);
}

// A node already known keeps its record, and untold is then ignored. For a new one the present
// state counts as told, except for the untold bits: a focused node met with the focused bit untold
// is recorded as unfocused, so the next Tell reports the focus.
AccessibilityServer::Told& AccessibilityServer::Meet(const Node& node, States untold) {
    const auto [place, isNew] = known.try_emplace(node->number);
    if (isNew) {
        const auto control = node->Describe();
        place->second = {node,
                         GetStates(node, control) & ~untold,
                         control.name,
                         control.valueText,
                         GetValue(control),
                         control.caret};
    }
    return place->second;
}

AccessibilityServer::Node AccessibilityServer::Find(std::string_view path) const {
    if (path == rootPath)
        return root;
    if (!path.starts_with(nodePrefix))
        return nullptr;
    path.remove_prefix(nodePrefix.size());
    unsigned number = 0;
    std::from_chars(path.data(), path.data() + path.size(), number);
    const auto found = known.find(number);
    // The map holds weak pointers, so a node that has been destroyed gives null even before Update
    // removes its entry.
    return found == known.end() ? nullptr : found->second.node.lock();
}

// ---- Calls

DBusHandlerResult AccessibilityServer::Answer(DBusMessage& message) {
    if (dbus_message_get_type(&message) != DBUS_MESSAGE_TYPE_METHOD_CALL)
        return DBUS_HANDLER_RESULT_NOT_YET_HANDLED;
    // The interface is optional in a method call and may be null, while the member is required.
    const std::string_view interface = dbus_message_get_interface(&message) ?: "";
    const std::string member = dbus_message_get_member(&message);
    const BusMessage reply(dbus_message_new_method_return(&message));
    if (interface == "org.a11y.atspi.Cache" && member == "GetItems") {
        // Callers then ask for each node.
        BusWriter(*reply).AddContainer(DBUS_TYPE_ARRAY, "((so)(so)(so)iiassusau)", [](BusWriter&) {});
    } else {
        // The cache is answered above because its path isn't that of a node. A call left unhandled
        // makes libdbus reply with an error.
        const auto node = Find(dbus_message_get_path(&message));
        if (!node)
            return DBUS_HANDLER_RESULT_NOT_YET_HANDLED;
        // The node is described once, so everything in one reply comes from the same moment.
        Call call{*this, node, node->Describe(), BusReader(message), BusWriter(*reply)};
        if (!AnswerAccessibilityCall(call, interface, member))
            return DBUS_HANDLER_RESULT_NOT_YET_HANDLED;
    }
    dbus_connection_send(connection.get(), reply.get(), nullptr);
    return DBUS_HANDLER_RESULT_HANDLED;
}

std::uint64_t AccessibilityServer::GetStates(const Node& node, const AccessibleControl& control) const {
    States states = 0;
    // Sets all the given bits together if the condition holds, such as showing and visible for a
    // visible node.
    const auto add = [&states](bool applies, auto... state) { states |= applies ? (state.bit | ...) : 0; };
    add(node->IsVisible(), State.showing, State.visible);
    add(node->IsEnabled() && control.isUsable, State.enabled, State.sensitive);
    add(node->IsActive(), State.active);
    add(control.press || control.range || control.setText || control.isSelected ||
            control.role == AccessibleRole::Slider,
        State.focusable);
    add(root->FindFocus() == node, State.focused);
    add(control.role == AccessibleRole::Entry, State.editable, State.singleLine);
    add(control.isChecked.has_value(), State.checkable);
    add(control.isChecked.value_or(false), State.checked);
    add(control.isSelected.has_value(), State.selectable);
    add(control.isSelected.value_or(false), State.selected);
    add(control.isExpanded.has_value(), State.expandable);
    add(control.isExpanded.value_or(false), State.expanded);
    // Collapsed needs a value that is false. Without one, value_or(true) keeps the bit off, so a
    // node that can't expand is neither expanded nor collapsed. Horizontal works the same way.
    add(!control.isExpanded.value_or(true), State.collapsed);
    add(control.isVertical.value_or(false), State.vertical);
    add(!control.isVertical.value_or(true), State.horizontal);
    return states;
}

// The posted function owns the node and describes it again, as it may have been disabled since the
// call. Once the action has run, this object may be gone; the weak pointer to life tells, and must
// be checked before any member is used.
void AccessibilityServer::Act(const Node& node, std::function<void(const AccessibleControl&)> action) {
    const auto act = [this, node, action = std::move(action), alive = std::weak_ptr(life)] {
        const AccessibleControl control = node->Describe();
        if (node->IsEnabled() && control.isUsable)
            action(control);
        if (!alive.expired())
            Update();
    };
    RunLoop::Get().Post(act, guard, life);
}

// ---- Changes

template <typename T>
void AccessibilityServer::Report(unsigned number, const Event& event, const T& value) {
    // The signature has to name the very type that Add writes into the variant below.
    constexpr const char* signature = std::is_same_v<T, std::string> ? "s"
                                      : std::is_same_v<T, double>    ? "d"
                                                                     : "i";
    const std::string interface = std::string("org.a11y.atspi.Event.") + event.kind;
    const BusMessage signal(dbus_message_new_signal(GetPath(number).c_str(), interface.c_str(), event.name));
    BusWriter writer(*signal);
    // The order is fixed for all events: detail, two numbers, the value as a variant and a
    // dictionary, which stays empty.
    writer.Add(event.detail);
    writer.Add(event.first);
    writer.Add(event.second);
    writer.AddContainer(DBUS_TYPE_VARIANT, signature, [&value](BusWriter& inner) { inner.Add(value); });
    writer.AddContainer(DBUS_TYPE_ARRAY, "{sv}", [](BusWriter&) {});
    dbus_connection_send(connection.get(), signal.get(), nullptr);
}

// Strips what both texts share at the start and at the end and reports the rest. "cat" to "cart"
// shares "ca" and "t", so "r" is inserted at 2; "cat" to "cut" deletes "a" and inserts "u", both
// at 1.
void AccessibilityServer::ReportText(unsigned number, std::string_view old, std::string_view text) {
    std::int32_t start = 0;
    while (!old.empty() && !text.empty()) {
        std::string_view oldRest = old, rest = text;
        if (TakeCodePoint(oldRest) != TakeCodePoint(rest))
            break;
        old = oldRest;
        text = rest;
        ++start;
    }
    std::size_t same = 0;
    while (same < std::min(old.size(), text.size()) &&
           old[old.size() - same - 1] == text[text.size() - same - 1])
        ++same;
    // The ends were compared by bytes and may agree on just the last byte of two different
    // characters, as with "é" and "ĩ". The shared part is cut back to begin at a whole character.
    if (same < text.size())
        same = text.size() - GetCharacterEnd(text, text.size() - same - 1);
    old.remove_suffix(same);
    text.remove_suffix(same);
    for (const auto& [what, part] : {std::pair("delete", old), {"insert", text}})
        if (!part.empty())
            Report(number, {"Object", "TextChanged", what, start, CountCodePoints(part)}, std::string(part));
}

// Compares a node with its record, stores the new state and signals what differs, so a second call
// without changes sends nothing. For a destroyed node it does nothing.
void AccessibilityServer::Tell(unsigned number, Told& told) {
    constexpr std::int32_t nothing = 0;
    const auto node = told.node.lock();
    if (!node)
        return;
    const auto control = node->Describe();
    // The exclusive or leaves the bits that differ, whether they were set or cleared.
    const States states = GetStates(node, control), changed = states ^ told.states;
    told.states = states;
    for (const auto& state : changingStates)
        if (changed & state.bit) {
            const bool isOn = states & state.bit;
            if (state.bit == State.active.bit)
                Report(number, {"Window", isOn ? "Activate" : "Deactivate"}, control.name);
            Report(number, {"Object", "StateChanged", state.name, isOn}, nothing);
        }
    if (std::exchange(told.name, control.name) != control.name)
        Report(number, {"Object", "PropertyChange", "accessible-name"}, control.name);

    // The old text is kept because ReportText needs both versions.
    const std::string oldText = std::exchange(told.valueText, control.valueText);
    const double value = GetValue(control);
    const bool isNewText = oldText != control.valueText;
    // A new text is reported as a new value even if the number is the same, because the text is
    // part of what the value shows.
    if (std::exchange(told.value, value) != value || isNewText)
        Report(number, {"Object", "PropertyChange", "accessible-value"}, value);
    if (isNewText && control.HasText())
        ReportText(number, oldText, control.valueText);
    if (isNewText && node->GetSelectedItem())
        Report(number, {"Object", "SelectionChanged"}, nothing);
    // Comes after the text changes, since the position counts characters in the new text.
    if (std::exchange(told.caret, control.caret) != control.caret)
        Report(number,
               {"Object", "TextCaretMoved", "",
                CountCodePoints(std::string_view(control.valueText).substr(0, control.caret))},
               nothing);
}

// Windows are told at once, so a window's activation is signalled before the focus inside it. The
// focus is then met with its focused bit untold, and the last loop reports it along with all other
// changes.
void AccessibilityServer::Update() {
    // Windows first. Perhaps nobody has asked for these nodes yet.
    for (const auto& window : root->GetChildren())
        Tell(window->number, Meet(window, State.active.bit));
    if (const auto focus = root->FindFocus())
        Meet(focus, State.focused.bit);
    std::erase_if(known, [this](const auto& entry) {
        const bool isGone = entry.second.node.expired();
        // The node is gone, but its number is enough for the path. This is the last signal for it,
        // as the entry is erased right after.
        if (isGone)
            Report(entry.first, {"Object", "StateChanged", "defunct", 1}, std::int32_t(0));
        return isGone;
    });
    for (auto& [number, told] : known)
        Tell(number, told);
    dbus_connection_flush(connection.get());
}

} // namespace Platform
