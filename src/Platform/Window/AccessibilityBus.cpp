#include "Platform/Window/AccessibilityBus.h"

#include "Platform/Base/Watch.h"

#include <dbus/dbus.h>

#include <algorithm>
#include <atomic>
#include <cstdlib>
#include <filesystem>
#include <map>
#include <string_view>
#include <unordered_map>

namespace Platform {

namespace {

using NodePointer = std::shared_ptr<AccessibleNode>;

constexpr const char* interfacePrefix = "org.a11y.atspi.";
constexpr const char* nodePrefix = "/org/a11y/atspi/accessible/";
constexpr const char* rootPath = "/org/a11y/atspi/accessible/root";
constexpr const char* nullPath = "/org/a11y/atspi/null";
constexpr int timeout = 300; // ms

template <auto release>
struct Releaser {
    template <typename T>
    void operator()(T* object) const {
        release(object);
    }
};

using Message = std::unique_ptr<DBusMessage, Releaser<dbus_message_unref>>;

void Close(DBusConnection* connection) {
    dbus_connection_close(connection);
    dbus_connection_unref(connection);
}

using Connection = std::unique_ptr<DBusConnection, Releaser<Close>>;

class Error : public DBusError {
public:
    Error() { dbus_error_init(this); }

    ~Error() { dbus_error_free(this); }

    Error(const Error&) = delete;
    Error& operator=(const Error&) = delete;
};

// ---- Arguments

class Writer {
public:
    explicit Writer(DBusMessage& message) { dbus_message_iter_init_append(&message, &place); }

    void Add(const std::string& text) { AddText(DBUS_TYPE_STRING, text); }

    void AddPath(const std::string& path) { AddText(DBUS_TYPE_OBJECT_PATH, path); }

    void Add(std::int32_t number) { AddBasic(DBUS_TYPE_INT32, number); }

    void Add(std::uint32_t number) { AddBasic(DBUS_TYPE_UINT32, number); }

    void Add(std::int16_t number) { AddBasic(DBUS_TYPE_INT16, number); }

    void Add(double number) { AddBasic(DBUS_TYPE_DOUBLE, number); }

    void Add(bool value) { AddBasic(DBUS_TYPE_BOOLEAN, dbus_bool_t{value}); }

    // The signature is that of an array's elements or of a variant's value.
    template <typename Fill>
    void AddContainer(int type, const char* signature, Fill fill) {
        Writer inner;
        dbus_message_iter_open_container(&place, type, signature, &inner.place);
        fill(inner);
        dbus_message_iter_close_container(&place, &inner.place);
    }

private:
    Writer() = default;

    template <typename T>
    void AddBasic(int type, T value) {
        dbus_message_iter_append_basic(&place, type, &value);
    }

    void AddText(int type, const std::string& text) {
        const char* const bytes = dbus_validate_utf8(text.c_str(), nullptr) ? text.c_str() : "";
        dbus_message_iter_append_basic(&place, type, &bytes);
    }

    DBusMessageIter place{};
};

// Gives nothing where the caller sent something else.
class Reader {
public:
    explicit Reader(DBusMessage& message) { dbus_message_iter_init(&message, &place); }

    std::string TakeText() {
        const auto* text = Take<const char*>(DBUS_TYPE_STRING).value_or("");
        return text;
    }

    int TakeInt() { return Take<std::int32_t>(DBUS_TYPE_INT32).value_or(-1); }

    std::optional<double> TakeVariantNumber() {
        if (dbus_message_iter_get_arg_type(&place) != DBUS_TYPE_VARIANT)
            return std::nullopt;
        DBusMessageIter inner;
        dbus_message_iter_recurse(&place, &inner);
        place = inner;
        return Take<double>(DBUS_TYPE_DOUBLE);
    }

private:
    template <typename T>
    std::optional<T> Take(int type) {
        if (dbus_message_iter_get_arg_type(&place) != type)
            return std::nullopt;
        T value;
        dbus_message_iter_get_basic(&place, &value);
        dbus_message_iter_next(&place);
        return value;
    }

    DBusMessageIter place{};
};

Message MakeCall(const char* service, const char* path, const char* interface, const char* method) {
    return Message(dbus_message_new_method_call(service, path, interface, method));
}

Message Send(DBusConnection& connection, DBusMessage& call) {
    Error error;
    return Message(dbus_connection_send_with_reply_and_block(&connection, &call, timeout, &error));
}

// ---- Finding the bus

// Without one that runs, the library would start it.
bool HasSessionBus() {
    if (std::getenv("DBUS_SESSION_BUS_ADDRESS"))
        return true;
    const char* const runtimeFolder = std::getenv("XDG_RUNTIME_DIR");
    std::error_code error;
    return runtimeFolder && std::filesystem::exists(std::filesystem::path(runtimeFolder) / "bus", error);
}

// Empty while it isn't in use.
std::string FindAccessibilityBus() {
    if (!HasSessionBus())
        return {};
    Error error;
    const Connection session(dbus_bus_get_private(DBUS_BUS_SESSION, &error));
    if (!session)
        return {};
    dbus_connection_set_exit_on_disconnect(session.get(), FALSE); // else the host would end with the bus
    const char* const service = "org.a11y.Bus";
    const char* const path = "/org/a11y/bus";
    const auto ask = MakeCall(service, path, DBUS_INTERFACE_PROPERTIES, "Get");
    dbus_message_set_auto_start(ask.get(), FALSE);
    Writer question(*ask);
    question.Add(std::string("org.a11y.Status"));
    question.Add(std::string("IsEnabled"));
    const auto answer = Send(*session, *ask);
    DBusMessageIter place, variant;
    dbus_bool_t isEnabled = FALSE;
    if (!answer || !dbus_message_iter_init(answer.get(), &place) ||
        dbus_message_iter_get_arg_type(&place) != DBUS_TYPE_VARIANT)
        return {};
    dbus_message_iter_recurse(&place, &variant);
    if (dbus_message_iter_get_arg_type(&variant) == DBUS_TYPE_BOOLEAN)
        dbus_message_iter_get_basic(&variant, &isEnabled);
    if (!isEnabled)
        return {};
    const auto address = Send(*session, *MakeCall(service, path, service, "GetAddress"));
    return address ? Reader(*address).TakeText() : std::string();
}

// ---- Answers

std::string GetPath(const AccessibleNode& node, const AccessibleNode& root) {
    return &node == &root ? rootPath : nodePrefix + std::to_string(node.number);
}

std::string GetRoleName(AccessibleRole role) {
    switch (role) {
    case AccessibleRole::CheckBox: return "check box";
    case AccessibleRole::ComboBox: return "combo box";
    case AccessibleRole::Label: return "label";
    case AccessibleRole::Panel: return "panel";
    case AccessibleRole::PushButton: return "push button";
    case AccessibleRole::RadioButton: return "radio button";
    case AccessibleRole::Slider: return "slider";
    case AccessibleRole::ToggleButton: return "toggle button";
    case AccessibleRole::Application: return "application";
    case AccessibleRole::Entry: return "entry";
    }
    return "unknown";
}

using States = std::uint64_t;

// Numbered as the bus does it.
constexpr struct {
    States checked = 1ull << 4, enabled = 1ull << 8, focusable = 1ull << 11, focused = 1ull << 12,
           sensitive = 1ull << 24, showing = 1ull << 25, visible = 1ull << 30, checkable = 1ull << 41;
} State;

States GetStates(AccessibleNode& node, const AccessibleControl& control) {
    States states = State.showing | State.visible;
    if (node.IsEnabled())
        states |= State.enabled | State.sensitive;
    if (control.press || control.range)
        states |= State.focusable;
    if (node.HasFocus())
        states |= State.focused;
    if (control.isChecked)
        states |= State.checkable | (*control.isChecked ? State.checked : 0);
    return states;
}

class Bus final : public AccessibilityBus {
public:
    Bus(Connection itsConnection, NodePointer itsRoot, std::shared_ptr<RunLoopGuard> itsGuard)
        : connection(std::move(itsConnection)), root(std::move(itsRoot)), guard(std::move(itsGuard)) {
        DBusObjectPathVTable handlers{};
        handlers.message_function = [](DBusConnection*, DBusMessage* call, void* bus) {
            return static_cast<Bus*>(bus)->Answer(*call);
        };
        dbus_connection_register_fallback(connection.get(), "/org/a11y/atspi", &handlers, this);
        const auto embed = MakeCall("org.a11y.atspi.Registry", rootPath, "org.a11y.atspi.Socket", "Embed");
        Writer writer(*embed);
        AddReference(writer, root);
        dbus_connection_send(connection.get(), embed.get(), nullptr);
        int descriptor = -1;
        if (dbus_connection_get_unix_fd(connection.get(), &descriptor))
            watch = std::make_unique<Watch>(
                descriptor, [this] { Serve(); }, guard);
        dbus_connection_flush(connection.get());
    }

    void ReportFocus(const NodePointer& node) override {
        Report(
            *node, "StateChanged", "focused", 1, [](Writer& value) { value.Add(std::int32_t(0)); }, "i");
        dbus_connection_flush(connection.get());
    }

private:
    struct Call {
        Bus& bus;
        NodePointer node;
        AccessibleControl control;
        Reader arguments;
        Writer reply;
    };

    using Method = void (*)(Call&);

    struct Property {
        const char* signature;
        void (*write)(Call&, Writer&);
    };

    static const std::unordered_map<std::string_view, Method> methods; // by interface and name
    static const std::map<std::string_view, Property> properties;      // the same
    static constexpr const char* referenceSignature = "(so)";

    void Serve() {
        if (!dbus_connection_read_write(connection.get(), 0))
            watch.reset(); // the bus has gone
        while (dbus_connection_dispatch(connection.get()) == DBUS_DISPATCH_DATA_REMAINS) {
        }
        dbus_connection_flush(connection.get());
    }

    void AddReference(Writer& writer, const NodePointer& node) {
        writer.AddContainer(DBUS_TYPE_STRUCT, nullptr, [&](Writer& reference) {
            reference.Add(std::string(node ? dbus_bus_get_unique_name(connection.get()) : ""));
            reference.AddPath(node ? GetPath(*node, *root) : nullPath);
        });
        if (node)
            nodes[node->number] = node;
    }

    NodePointer Find(std::string_view path) const {
        if (path == rootPath)
            return root;
        if (!path.starts_with(nodePrefix))
            return nullptr;
        const std::string number(path.substr(std::string_view(nodePrefix).size()));
        const auto found = nodes.find(static_cast<unsigned>(std::strtoul(number.c_str(), nullptr, 10)));
        return found == nodes.end() ? nullptr : found->second.lock();
    }

    DBusHandlerResult Answer(DBusMessage& message) {
        if (dbus_message_get_type(&message) != DBUS_MESSAGE_TYPE_METHOD_CALL)
            return DBUS_HANDLER_RESULT_NOT_YET_HANDLED;
        const std::string_view interface = dbus_message_get_interface(&message) ?: "";
        const std::string member = dbus_message_get_member(&message);
        const Message reply(dbus_message_new_method_return(&message));
        if (interface == "org.a11y.atspi.Cache" && member == "GetItems") {
            // Callers then ask for each node.
            Writer(*reply).AddContainer(DBUS_TYPE_ARRAY, "((so)(so)(so)iiassusau)", [](Writer&) {});
        } else {
            const auto node = Find(dbus_message_get_path(&message));
            if (!node)
                return DBUS_HANDLER_RESULT_NOT_YET_HANDLED;
            Call call{*this, node, node->Describe(), Reader(message), Writer(*reply)};
            const bool isKnown = interface == DBUS_INTERFACE_PROPERTIES
                                     ? AnswerProperties(call, member)
                                     : AnswerMethod(call, interface, member);
            if (!isKnown)
                return DBUS_HANDLER_RESULT_NOT_YET_HANDLED;
        }
        dbus_connection_send(connection.get(), reply.get(), nullptr);
        return DBUS_HANDLER_RESULT_HANDLED;
    }

    static bool AnswerMethod(Call& call, std::string_view interface, const std::string& member) {
        if (!interface.starts_with(interfacePrefix))
            return false;
        interface.remove_prefix(std::string_view(interfacePrefix).size());
        const auto method = methods.find(std::string(interface) + '.' + member);
        if (method == methods.end())
            return false;
        method->second(call);
        return true;
    }

    static bool AnswerProperties(Call& call, const std::string& member) {
        std::string interface = call.arguments.TakeText();
        interface.erase(0, std::string_view(interfacePrefix).size());
        if (member == "GetAll") {
            call.reply.AddContainer(DBUS_TYPE_ARRAY, "{sv}", [&](Writer& all) {
                for (const auto& [name, property] : properties)
                    if (name.starts_with(interface + '.'))
                        all.AddContainer(DBUS_TYPE_DICT_ENTRY, nullptr, [&](Writer& entry) {
                            entry.Add(std::string(name.substr(interface.size() + 1)));
                            AddValue(call, entry, property);
                        });
            });
            return true;
        }
        const std::string name = interface + '.' + call.arguments.TakeText();
        if (member == "Set") {
            const auto number = call.arguments.TakeVariantNumber();
            if (name == "Value.CurrentValue" && number)
                call.bus.Act(call.node, [number](const AccessibleControl& control) {
                    if (control.range && control.range->set)
                        control.range->set(*number);
                });
            return true;
        }
        const auto property = properties.find(name);
        if (member != "Get" || property == properties.end())
            return false;
        AddValue(call, call.reply, property->second);
        return true;
    }

    static void AddValue(Call& call, Writer& writer, const Property& property) {
        writer.AddContainer(DBUS_TYPE_VARIANT, property.signature,
                            [&](Writer& value) { property.write(call, value); });
    }

    template <typename WriteValue>
    void Report(const AccessibleNode& node, const char* event, const char* detail, std::int32_t number,
                WriteValue writeValue, const char* signature) {
        const Message signal(
            dbus_message_new_signal(GetPath(node, *root).c_str(), "org.a11y.atspi.Event.Object", event));
        Writer writer(*signal);
        writer.Add(std::string(detail));
        writer.Add(number);
        writer.Add(std::int32_t(0));
        writer.AddContainer(DBUS_TYPE_VARIANT, signature, writeValue);
        writer.AddContainer(DBUS_TYPE_ARRAY, "{sv}", [](Writer&) {});
        dbus_connection_send(connection.get(), signal.get(), nullptr);
    }

    // Later, since it may end the editor and with it this. Callers remember the state and are told of a
    // change.
    void Act(const NodePointer& node, std::function<void(const AccessibleControl&)> action) {
        const auto act = [this, node, action = std::move(action), alive = std::weak_ptr(life)] {
            if (!node->IsEnabled())
                return;
            const AccessibleControl control = node->Describe();
            action(control);
            const auto isChecked = node->Describe().isChecked;
            if (alive.expired() || isChecked == control.isChecked)
                return;
            Report(
                *node, "StateChanged", "checked", isChecked.value_or(false),
                [](Writer& value) { value.Add(std::int32_t(0)); }, "i");
            dbus_connection_flush(connection.get());
        };
        RunLoop::Get().Post(act, guard, life);
    }

    const Connection connection;
    const NodePointer root;
    const std::shared_ptr<RunLoopGuard> guard;
    const std::shared_ptr<char> life = std::make_shared<char>();
    std::unordered_map<unsigned, std::weak_ptr<AccessibleNode>> nodes; // that callers know
    std::unique_ptr<Watch> watch;                                      // goes first
};

const std::unordered_map<std::string_view, Bus::Method> Bus::methods = {
    {"Accessible.GetChildAtIndex",
     [](Call& call) {
         const auto children = call.node->GetChildren();
         const auto index = static_cast<std::size_t>(call.arguments.TakeInt());
         call.bus.AddReference(call.reply, index < children.size() ? children[index] : nullptr);
     }},
    {"Accessible.GetChildren",
     [](Call& call) {
         call.reply.AddContainer(DBUS_TYPE_ARRAY, referenceSignature, [&](Writer& list) {
             for (const auto& child : call.node->GetChildren())
                 call.bus.AddReference(list, child);
         });
     }},
    {"Accessible.GetIndexInParent",
     [](Call& call) {
         const auto parent = call.node->GetParent();
         const auto siblings = parent ? parent->GetChildren() : std::vector<NodePointer>();
         const auto found = std::ranges::find(siblings, call.node);
         call.reply.Add(found == siblings.end() ? -1 : static_cast<std::int32_t>(found - siblings.begin()));
     }},
    {"Accessible.GetRole", [](Call& call) { call.reply.Add(static_cast<std::uint32_t>(call.control.role)); }},
    {"Accessible.GetRoleName", [](Call& call) { call.reply.Add(GetRoleName(call.control.role)); }},
    {"Accessible.GetLocalizedRoleName", [](Call& call) { call.reply.Add(GetRoleName(call.control.role)); }},
    {"Accessible.GetState",
     [](Call& call) {
         const States states = GetStates(*call.node, call.control);
         call.reply.AddContainer(DBUS_TYPE_ARRAY, "u", [states](Writer& words) {
             words.Add(static_cast<std::uint32_t>(states));
             words.Add(static_cast<std::uint32_t>(states >> 32));
         });
     }},
    {"Accessible.GetAttributes",
     [](Call& call) {
         call.reply.AddContainer(DBUS_TYPE_ARRAY, "{ss}", [&](Writer& attributes) {
             if (!call.control.valueText.empty())
                 attributes.AddContainer(DBUS_TYPE_DICT_ENTRY, nullptr, [&](Writer& entry) {
                     entry.Add(std::string("valuetext"));
                     entry.Add(call.control.valueText);
                 });
         });
     }},
    {"Accessible.GetRelationSet",
     [](Call& call) { call.reply.AddContainer(DBUS_TYPE_ARRAY, "(ua(so))", [](Writer&) {}); }},
    {"Accessible.GetApplication", [](Call& call) { call.bus.AddReference(call.reply, call.bus.root); }},
    {"Accessible.GetInterfaces",
     [](Call& call) {
         call.reply.AddContainer(DBUS_TYPE_ARRAY, "s", [&](Writer& interfaces) {
             const auto add = [&interfaces](const char* name) {
                 interfaces.Add(std::string(interfacePrefix) + name);
             };
             add("Accessible");
             add(call.node == call.bus.root ? "Application" : "Component");
             if (call.control.press)
                 add("Action");
             if (call.control.range)
                 add("Value");
         });
     }},

    {"Component.GetExtents",
     [](Call& call) {
         const Rect rect = call.node->GetRectOnScreen();
         call.reply.AddContainer(DBUS_TYPE_STRUCT, nullptr, [&rect](Writer& extents) {
             for (const int number : {rect.x, rect.y, rect.width, rect.height})
                 extents.Add(std::int32_t(number));
         });
     }},
    {"Component.GetPosition",
     [](Call& call) {
         call.reply.Add(std::int32_t(call.node->GetRectOnScreen().x));
         call.reply.Add(std::int32_t(call.node->GetRectOnScreen().y));
     }},
    {"Component.GetSize",
     [](Call& call) {
         call.reply.Add(std::int32_t(call.node->GetRectOnScreen().width));
         call.reply.Add(std::int32_t(call.node->GetRectOnScreen().height));
     }},
    {"Component.Contains",
     [](Call& call) {
         const int x = call.arguments.TakeInt(), y = call.arguments.TakeInt();
         call.reply.Add(call.node->GetRectOnScreen().Contains({x, y}));
     }},
    {"Component.GetAccessibleAtPoint",
     [](Call& call) {
         const Point point{call.arguments.TakeInt(), call.arguments.TakeInt()};
         const auto children = call.node->GetChildren();
         const auto hit = std::ranges::find_if(
             children, [&](const auto& child) { return child->GetRectOnScreen().Contains(point); });
         call.bus.AddReference(call.reply, hit == children.end() ? nullptr : *hit);
     }},
    {"Component.GetLayer", [](Call& call) { call.reply.Add(std::uint32_t(3)); }}, // that of widgets
    {"Component.GetMDIZOrder", [](Call& call) { call.reply.Add(std::int16_t(0)); }},
    {"Component.GetAlpha", [](Call& call) { call.reply.Add(1.); }},
    {"Component.GrabFocus",
     [](Call& call) {
         call.node->TakeFocus();
         call.reply.Add(call.node->HasFocus());
     }},

    {"Action.DoAction",
     [](Call& call) {
         call.reply.Add(call.control.press && call.node->IsEnabled());
         call.bus.Act(call.node, [](const AccessibleControl& control) {
             if (control.press)
                 control.press();
         });
     }},
    {"Action.GetName", [](Call& call) { call.reply.Add(std::string("press")); }},
    {"Action.GetLocalizedName", [](Call& call) { call.reply.Add(std::string("press")); }},
    {"Action.GetDescription", [](Call& call) { call.reply.Add(std::string()); }},
    {"Action.GetKeyBinding", [](Call& call) { call.reply.Add(std::string()); }},
    {"Application.GetLocale", [](Call& call) { call.reply.Add(std::string("en")); }},
};

const std::map<std::string_view, Bus::Property> Bus::properties = {
    {"Accessible.Name", {"s", [](Call& call, Writer& value) { value.Add(call.control.name); }}},
    {"Accessible.Description", {"s", [](Call& call, Writer& value) { value.Add(call.control.help); }}},
    {"Accessible.Parent",
     {referenceSignature,
      [](Call& call, Writer& value) { call.bus.AddReference(value, call.node->GetParent()); }}},
    {"Accessible.ChildCount",
     {"i", [](Call& call,
              Writer& value) { value.Add(static_cast<std::int32_t>(call.node->GetChildren().size())); }}},
    {"Accessible.Locale", {"s", [](Call&, Writer& value) { value.Add(std::string("en")); }}},
    {"Accessible.AccessibleId", {"s", [](Call&, Writer& value) { value.Add(std::string()); }}},
    {"Application.ToolkitName", {"s", [](Call& call, Writer& value) { value.Add(call.control.name); }}},
    {"Application.Version", {"s", [](Call&, Writer& value) { value.Add(std::string("1")); }}},
    {"Application.AtspiVersion", {"s", [](Call&, Writer& value) { value.Add(std::string("2.1")); }}},
    {"Application.Id", {"i", [](Call&, Writer& value) { value.Add(std::int32_t(0)); }}},
    {"Action.NActions",
     {"i", [](Call& call, Writer& value) { value.Add(std::int32_t(call.control.press ? 1 : 0)); }}},
    {"Value.MinimumValue",
     {"d",
      [](Call& call, Writer& value) { value.Add(call.control.range ? call.control.range->minimum : 0); }}},
    {"Value.MaximumValue",
     {"d",
      [](Call& call, Writer& value) { value.Add(call.control.range ? call.control.range->maximum : 0); }}},
    {"Value.CurrentValue",
     {"d", [](Call& call, Writer& value) { value.Add(call.control.range ? call.control.range->value : 0); }}},
    {"Value.MinimumIncrement", {"d", [](Call&, Writer& value) { value.Add(0.); }}},
    {"Value.Text", {"s", [](Call& call, Writer& value) { value.Add(call.control.valueText); }}},
};

} // namespace

AccessibleNode::AccessibleNode()
    : number([] {
          static std::atomic<unsigned> last{0};
          return ++last;
      }()) {}

std::unique_ptr<AccessibilityBus> AccessibilityBus::Connect(std::shared_ptr<AccessibleNode> root,
                                                            std::shared_ptr<RunLoopGuard> guard) {
    const std::string address = FindAccessibilityBus();
    if (address.empty())
        return nullptr;
    Error error;
    Connection connection(dbus_connection_open_private(address.c_str(), &error));
    if (!connection)
        return nullptr;
    dbus_connection_set_exit_on_disconnect(connection.get(), FALSE);
    if (!dbus_bus_register(connection.get(), &error))
        return nullptr;
    return std::make_unique<Bus>(std::move(connection), std::move(root), std::move(guard));
}

} // namespace Platform
