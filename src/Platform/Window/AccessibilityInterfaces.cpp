// What assistive programs can ask of a node, by interface and name.
#include "Platform/Base/Text.h"
#include "Platform/Window/AccessibilityServer.h"

#include <algorithm>
#include <unordered_map>

namespace Platform {

namespace {

using Call = AccessibilityServer::Call;
using Node = AccessibilityServer::Node;
using Action = std::function<void(const AccessibleControl&)>;

// Is cut off incoming interface names before the tables are searched, and put back in front of the
// names that GetInterfaces replies with. The tables can so use short keys such as
// "Action.DoAction".
constexpr std::string_view interfacePrefix = "org.a11y.atspi.";
// A reference is a bus name and an object path. AddReference writes both parts for a null node
// too, so the signature holds for a missing parent or child.
constexpr const char* referenceSignature = "(so)";

// There is no default case, so compilers can warn when a new role isn't listed. A value without a
// case leaves the switch and is called "unknown".
std::string GetRoleName(AccessibleRole role) {
    switch (role) {
    case AccessibleRole::CheckBox: return "check box";
    case AccessibleRole::ComboBox: return "combo box";
    case AccessibleRole::Frame: return "frame";
    case AccessibleRole::Label: return "label";
    case AccessibleRole::MenuItem: return "menu item";
    case AccessibleRole::Panel: return "panel";
    case AccessibleRole::PushButton: return "push button";
    case AccessibleRole::RadioButton: return "radio button";
    case AccessibleRole::Slider: return "slider";
    case AccessibleRole::ToggleButton: return "toggle button";
    case AccessibleRole::Application: return "application";
    case AccessibleRole::Entry: return "entry";
    case AccessibleRole::TreeItem: return "tree item";
    }
    return "unknown";
}

// ---- Actions

bool HasSteps(const AccessibleControl& control) { return control.range && control.range->step > 0; }

// Moves the value by one step and stops at the ends of the range: from 9.5 with a step of 1 and a
// maximum of 10, going up gives 10, not 10.5. Without a range or a positive step nothing happens.
void Step(const AccessibleControl& control, int direction) {
    if (HasSteps(control)) {
        const auto& range = *control.range;
        range.set(std::clamp(range.value + direction * range.step, range.minimum, range.maximum));
    }
}

// An empty run means that there is no such action. TakeAction returns it that way, and DoAction
// tests for it.
struct NamedAction {
    std::string name;
    Action run;
};

// Callers name an action by its place in this list, so the order matters. With press and steps, 0
// is press, 1 increment and 2 decrement; without press, increment becomes 0. NActions, the names
// and DoAction all use this list and thus agree.
std::vector<NamedAction> GetActions(const AccessibleControl& control) {
    std::vector<NamedAction> actions;
    if (control.press)
        actions.push_back({"press", [](const AccessibleControl& present) {
                               // The action runs later, on a control described anew, which may
                               // have lost its press function by then. Step checks the range again
                               // for the same reason.
                               if (present.press)
                                   present.press();
                           }});
    if (HasSteps(control)) {
        actions.push_back({"increment", [](const AccessibleControl& present) { Step(present, 1); }});
        actions.push_back({"decrement", [](const AccessibleControl& present) { Step(present, -1); }});
    }
    return actions;
}

// Reads the index from the call's arguments, so it can be used once per call. A negative index
// becomes a huge unsigned one, fails the same comparison as one past the end, and yields an action
// with no name and nothing to run.
NamedAction TakeAction(Call& call) {
    const auto actions = GetActions(call.control);
    const auto index = static_cast<std::size_t>(call.arguments.TakeInt());
    return index < actions.size() ? actions[index] : NamedAction();
}

// Serves both the plain and the localized name, since names aren't translated. An index out of
// range gives an empty name.
void ReplyActionName(Call& call) { call.reply.Add(TakeAction(call).name); }

// ---- Texts

// A negative end is that of the text.
std::string GetCharacters(std::string_view text, int start, int end) {
    std::string part;
    // TakeCodePoint shortens the text from the front, so i counts characters, not bytes. From
    // "aéb", start 1 and end 2 skip "a", append "é" and stop before "b". An end past the text just
    // stops where the text does.
    for (int i = 0; !text.empty() && (end < 0 || i < end); ++i)
        if (const char32_t character = TakeCodePoint(text); i >= start)
            AppendUTF8(part, character);
    return part;
}

// Replies with the whole text, whichever part is asked for: it has one line.
void ReplyLine(Call& call) {
    // The line is followed by its start and end, counted in characters: "né" gives 0 and 2,
    // although it has three bytes in UTF-8.
    call.reply.Add(call.control.valueText);
    call.reply.Add(std::int32_t(0));
    call.reply.Add(CountCodePoints(call.control.valueText));
}

// The answer goes out before the text is set, because Act only posts the change. The new text is
// taken from the arguments now and kept in the function, as the call is gone when that runs. The
// function looks for setText again, since the control may have changed in between.
void ReplySetText(Call& call) {
    call.reply.Add(call.control.setText && call.node->IsEnabled());
    call.server.Act(call.node, [text = call.arguments.TakeText()](const AccessibleControl& control) {
        if (control.setText)
            control.setText(text);
    });
}

// ---- Others

void ReplyNodes(Call& call, const std::vector<Node>& nodes) {
    // Each reference written here also makes the server remember the node, which is what lets
    // callers ask for it by its path afterwards.
    call.reply.AddContainer(DBUS_TYPE_ARRAY, referenceSignature, [&](BusWriter& list) {
        for (const auto& node : nodes)
            call.server.AddReference(list, node);
    });
}

// Tells callers which interfaces are worth asking for. The root has no place on the screen and is
// the Application; the other nodes are Components. Action is listed under the same conditions that
// give GetActions at least one entry, so keep the two in step.
std::vector<std::string> GetInterfaces(const Call& call) {
    std::vector<std::string> names{"Accessible"};
    names.emplace_back(call.node == call.server.GetRoot() ? "Application" : "Component");
    if (call.control.press || HasSteps(call.control))
        names.emplace_back("Action");
    if (call.control.range)
        names.emplace_back("Value");
    if (call.control.HasText())
        names.insert(names.end(), {"Text", "EditableText"});
    if (call.control.role == AccessibleRole::ComboBox)
        names.emplace_back("Selection");
    return names;
}

// Writes an array of dictionary entries, each a pair of strings. An empty list still gives a valid
// empty array, which the text attributes rely on.
void ReplyAttributes(Call& call, const std::vector<std::pair<std::string, std::string>>& attributes) {
    call.reply.AddContainer(DBUS_TYPE_ARRAY, "{ss}", [&](BusWriter& list) {
        for (const auto& [name, value] : attributes)
            list.AddContainer(DBUS_TYPE_DICT_ENTRY, nullptr, [&](BusWriter& entry) {
                entry.Add(name);
                entry.Add(value);
            });
    });
}

// Adds the numbers one after another as separate values, not as an array or struct. The reply's
// signature therefore grows by one "i" for each.
void ReplyNumbers(Call& call, std::initializer_list<int> numbers) {
    for (const int number : numbers)
        call.reply.Add(std::int32_t(number));
}

// The text looks the same everywhere.
void ReplyTextAttributes(Call& call) {
    // No attributes, followed by the stretch they hold for: from 0 to the end of the text. The
    // offset that callers send doesn't matter, so it isn't read.
    ReplyAttributes(call, {});
    ReplyNumbers(call, {0, CountCodePoints(call.control.valueText)});
}

using Method = void (*)(Call&);

// Keys are the interface without its prefix, a dot and the member. They view string literals,
// which live as long as the program. Each function must read its arguments in the order they were
// sent and add values in the order and types that callers expect, as nothing here checks the
// reply's signature.
const std::unordered_map<std::string_view, Method> methods = {
    {"Accessible.GetChildAtIndex",
     [](Call& call) {
         const auto children = call.node->GetChildren();
         // A negative index turns into a huge one, so the one comparison catches both ends and the
         // reply is the null reference.
         const auto index = static_cast<std::size_t>(call.arguments.TakeInt());
         call.server.AddReference(call.reply, index < children.size() ? children[index] : nullptr);
     }},
    {"Accessible.GetChildren", [](Call& call) { ReplyNodes(call, call.node->GetChildren()); }},
    {"Accessible.GetIndexInParent",
     [](Call& call) {
         const auto parent = call.node->GetParent();
         const auto siblings = parent ? parent->GetChildren() : std::vector<Node>();
         const auto found = std::ranges::find(siblings, call.node);
         // The selected item gets 0, since callers take -1 for gone.
         const bool isItem = parent && parent->GetSelectedItem() == call.node;
         // A node among the children gets its place. For any other, isItem counts as 1 or 0, so
         // the selected item gets 1 - 1 = 0 and the rest 0 - 1 = -1.
         call.reply.Add(found != siblings.end() ? static_cast<std::int32_t>(found - siblings.begin())
                                                : isItem - 1);
     }},
    {"Accessible.GetRole", [](Call& call) { call.reply.Add(static_cast<std::uint32_t>(call.control.role)); }},
    {"Accessible.GetRoleName", [](Call& call) { call.reply.Add(GetRoleName(call.control.role)); }},
    {"Accessible.GetLocalizedRoleName", [](Call& call) { call.reply.Add(GetRoleName(call.control.role)); }},
    {"Accessible.GetState",
     [](Call& call) {
         const auto states = call.server.GetStates(call.node, call.control);
         // The 64 states travel as two words of 32 bits, the lower one first. Checkable, bit 41,
         // is thus bit 9 of the second word.
         call.reply.AddContainer(DBUS_TYPE_ARRAY, "u", [states](BusWriter& words) {
             words.Add(static_cast<std::uint32_t>(states));
             words.Add(static_cast<std::uint32_t>(states >> 32));
         });
     }},
    {"Accessible.GetAttributes",
     [](Call& call) {
         // Works on a copy, to which the text of the value is added as one more attribute if there
         // is any.
         auto attributes = call.control.attributes;
         if (!call.control.valueText.empty())
             attributes.emplace_back("valuetext", call.control.valueText);
         ReplyAttributes(call, attributes);
     }},
    {"Accessible.GetRelationSet",
     [](Call& call) { call.reply.AddContainer(DBUS_TYPE_ARRAY, "(ua(so))", [](BusWriter&) {}); }},
    {"Accessible.GetApplication",
     [](Call& call) { call.server.AddReference(call.reply, call.server.GetRoot()); }},
    {"Accessible.GetInterfaces",
     [](Call& call) {
         call.reply.AddContainer(DBUS_TYPE_ARRAY, "s", [&call](BusWriter& names) {
             for (const auto& name : GetInterfaces(call))
                 names.Add(std::string(interfacePrefix) + name);
         });
     }},

    {"Component.GetExtents",
     [](Call& call) {
         const Rect rect = call.node->GetRectOnScreen();
         // The four numbers go into one struct here, while GetPosition and GetSize below add
         // theirs as separate values.
         call.reply.AddContainer(DBUS_TYPE_STRUCT, nullptr, [&rect](BusWriter& extents) {
             for (const int number : {rect.x, rect.y, rect.width, rect.height})
                 extents.Add(std::int32_t(number));
         });
     }},
    {"Component.GetPosition",
     [](Call& call) {
         const Rect rect = call.node->GetRectOnScreen();
         ReplyNumbers(call, {rect.x, rect.y});
     }},
    {"Component.GetSize",
     [](Call& call) {
         const Rect rect = call.node->GetRectOnScreen();
         ReplyNumbers(call, {rect.width, rect.height});
     }},
    {"Component.Contains",
     [](Call& call) {
         // Two declarators are initialized from left to right, so x is read before y. As arguments
         // of a single function call, their order would be open.
         const int x = call.arguments.TakeInt(), y = call.arguments.TakeInt();
         call.reply.Add(call.node->GetRectOnScreen().Contains({x, y}));
     }},
    {"Component.GetAccessibleAtPoint",
     [](Call& call) {
         const int x = call.arguments.TakeInt(), y = call.arguments.TakeInt();
         Node hit = call.node;
         // Goes down one level per round, to the first child that contains the point, until no
         // child does. Where children overlap, the earlier one wins. If none contains the point at
         // the start, the node asked is itself the answer.
         for (bool isDeeper = true; isDeeper;) {
             const auto children = hit->GetChildren();
             const auto child = std::ranges::find_if(
                 children, [&](const auto& each) { return each->GetRectOnScreen().Contains({x, y}); });
             isDeeper = child != children.end();
             if (isDeeper)
                 hit = *child;
         }
         call.server.AddReference(call.reply, hit);
     }},
    {"Component.GetLayer", [](Call& call) { call.reply.Add(std::uint32_t(3)); }}, // that of widgets
    {"Component.GetMDIZOrder", [](Call& call) { call.reply.Add(std::int16_t(0)); }},
    {"Component.GetAlpha", [](Call& call) { call.reply.Add(1.); }},
    {"Component.GrabFocus",
     [](Call& call) {
         call.reply.Add(call.node->IsEnabled());
         // The function holds its own pointer to the node, which keeps the node alive until the
         // focus is taken.
         call.server.Act(call.node, [node = call.node](const AccessibleControl&) { node->TakeFocus(); });
     }},

    {"Action.DoAction",
     [](Call& call) {
         const auto action = TakeAction(call);
         // Answers whether the action exists and the node is enabled, before it has run. Act
         // checks the node again when the action's turn comes.
         call.reply.Add(action.run && call.node->IsEnabled());
         if (action.run)
             call.server.Act(call.node, action.run);
     }},
    {"Action.GetName", ReplyActionName},
    {"Action.GetLocalizedName", ReplyActionName},
    {"Action.GetDescription", [](Call& call) { call.reply.Add(std::string()); }},
    {"Action.GetKeyBinding", [](Call& call) { call.reply.Add(std::string()); }},

    {"Text.GetText",
     [](Call& call) {
         // Start comes before end in the message, and separate initializers keep that order.
         const int start = call.arguments.TakeInt(), end = call.arguments.TakeInt();
         call.reply.Add(GetCharacters(call.control.valueText, start, end));
     }},
    {"Text.GetTextAtOffset", ReplyLine},
    {"Text.GetStringAtOffset", ReplyLine},
    {"Text.GetCharacterAtOffset",
     [](Call& call) {
         const int offset = call.arguments.TakeInt();
         // Cuts out one character as UTF-8 and then decodes it to its code point: for "né", offset
         // 1 gives 233. Past the end the piece is empty and the answer is 0.
         const std::string character = GetCharacters(call.control.valueText, offset, offset + 1);
         std::string_view rest = character;
         call.reply.Add(rest.empty() ? 0 : static_cast<std::int32_t>(TakeCodePoint(rest)));
     }},
    {"Text.GetAttributes", ReplyTextAttributes},
    {"Text.GetAttributeRun", ReplyTextAttributes},
    {"Text.GetDefaultAttributes", [](Call& call) { ReplyAttributes(call, {}); }},
    {"Text.GetNSelections", [](Call& call) { call.reply.Add(std::int32_t(0)); }},
    {"Text.GetSelection", [](Call& call) { ReplyNumbers(call, {0, 0}); }},
    {"Text.SetCaretOffset", [](Call& call) { call.reply.Add(false); }},
    {"EditableText.SetTextContents", ReplySetText},

    {"Selection.GetSelectedChild",
     [](Call& call) { call.server.AddReference(call.reply, call.node->GetSelectedItem()); }},

    {"Application.GetLocale", [](Call& call) { call.reply.Add(std::string("en")); }},
};

// The signature must match the type that write adds, since the variant around the value is opened
// with it. The writer is passed separately because the value goes inside that variant, not
// straight into the reply.
struct Property {
    const char* signature;
    void (*write)(Call&, BusWriter&);
};

// One function for each number of a range, chosen by member pointer at compile time. A control
// without a range answers 0, so that the variant still gets its "d".
template <double AccessibleControl::Range::* member>
constexpr Property RangeProperty{"d", [](Call& call, BusWriter& value) {
                                     value.Add(call.control.range ? (*call.control.range).*member : 0);
                                 }};

// Has the same kind of keys as the methods. GetAll walks through the whole table and Get looks up
// a single entry, so a new property needs only a line here.
const std::map<std::string_view, Property> properties = {
    {"Accessible.Name", {"s", [](Call& call, BusWriter& value) { value.Add(call.control.name); }}},
    {"Accessible.Description", {"s", [](Call& call, BusWriter& value) { value.Add(call.control.help); }}},
    {"Accessible.Parent",
     {referenceSignature,
      [](Call& call, BusWriter& value) { call.server.AddReference(value, call.node->GetParent()); }}},
    {"Accessible.ChildCount",
     {"i", [](Call& call,
              BusWriter& value) { value.Add(static_cast<std::int32_t>(call.node->GetChildren().size())); }}},
    {"Accessible.Locale", {"s", [](Call&, BusWriter& value) { value.Add(std::string("en")); }}},
    {"Accessible.AccessibleId", {"s", [](Call&, BusWriter& value) { value.Add(std::string()); }}},
    {"Application.ToolkitName", {"s", [](Call& call, BusWriter& value) { value.Add(call.control.name); }}},
    {"Application.Version", {"s", [](Call&, BusWriter& value) { value.Add(std::string("1")); }}},
    {"Application.AtspiVersion", {"s", [](Call&, BusWriter& value) { value.Add(std::string("2.1")); }}},
    {"Application.Id", {"i", [](Call&, BusWriter& value) { value.Add(std::int32_t(0)); }}},
    {"Action.NActions",
     {"i", [](Call& call,
              BusWriter& value) { value.Add(static_cast<std::int32_t>(GetActions(call.control).size())); }}},
    {"Selection.NSelectedChildren",
     {"i", [](Call& call,
              BusWriter& value) { value.Add(std::int32_t(call.node->GetSelectedItem() != nullptr)); }}},
    {"Text.CaretOffset",
     {"i",
      [](Call& call, BusWriter& value) {
          // The caret is kept as a byte offset, but callers count characters. In "né", a caret
          // after byte 3 is reported as 2.
          value.Add(CountCodePoints(std::string_view(call.control.valueText).substr(0, call.control.caret)));
      }}},
    {"Text.CharacterCount",
     {"i", [](Call& call, BusWriter& value) { value.Add(CountCodePoints(call.control.valueText)); }}},
    {"Value.MinimumValue", RangeProperty<&AccessibleControl::Range::minimum>},
    {"Value.MaximumValue", RangeProperty<&AccessibleControl::Range::maximum>},
    {"Value.CurrentValue", RangeProperty<&AccessibleControl::Range::value>},
    {"Value.MinimumIncrement", RangeProperty<&AccessibleControl::Range::step>},
    {"Value.Text", {"s", [](Call& call, BusWriter& value) { value.Add(call.control.valueText); }}},
};

// Property values travel as variants, both alone for Get and inside the entries for GetAll.
void AddValue(Call& call, BusWriter& writer, const Property& property) {
    writer.AddContainer(DBUS_TYPE_VARIANT, property.signature,
                        [&](BusWriter& value) { property.write(call, value); });
}

// Only the current value can be set, and only to a number; other requests change nothing. As the
// change runs later, the range is looked up again in the control described then.
void SetProperty(Call& call, const std::string& name) {
    call.arguments.EnterVariant();
    const auto number = call.arguments.TakeNumber();
    if (name == "Value.CurrentValue" && number)
        call.server.Act(call.node, [number](const AccessibleControl& control) {
            if (control.range)
                control.range->set(*number);
        });
}

bool AnswerProperties(Call& call, const std::string& member) {
    std::string interface = call.arguments.TakeText();
    // "org.a11y.atspi.Value" becomes "Value", which starts the keys in the table.
    interface.erase(0, interfacePrefix.size());
    if (member == "GetAll") {
        call.reply.AddContainer(DBUS_TYPE_ARRAY, "{sv}", [&](BusWriter& all) {
            // The added dot makes the whole interface name match, not just the beginning of a
            // longer one. An interface without properties here gets an empty array.
            for (const auto& [name, property] : properties)
                if (name.starts_with(interface + '.'))
                    all.AddContainer(DBUS_TYPE_DICT_ENTRY, nullptr, [&](BusWriter& entry) {
                        // Callers get the bare property name: "Value.Text" loses the six
                        // characters of "Value." and leaves "Text".
                        entry.Add(std::string(name.substr(interface.size() + 1)));
                        AddValue(call, entry, property);
                    });
        });
        return true;
    }
    // The property name is the second argument, so it can only be taken after the interface.
    // GetAll sends none and has returned by now.
    const std::string name = interface + '.' + call.arguments.TakeText();
    if (member == "Set") {
        SetProperty(call, name);
        return true;
    }
    const auto property = properties.find(name);
    // Returning false before anything is added leaves the call unhandled, so the prepared reply
    // isn't sent.
    if (member != "Get" || property == properties.end())
        return false;
    AddValue(call, call.reply, property->second);
    return true;
}

} // namespace

// Properties come through an interface of their own, which names the real one in its arguments, so
// they are split off before the prefix is checked. Otherwise "org.a11y.atspi.Action" and
// "DoAction" become the key "Action.DoAction". A call without an interface arrives with an empty
// one and gets false.
bool AnswerAccessibilityCall(Call& call, std::string_view interface, const std::string& member) {
    if (interface == DBUS_INTERFACE_PROPERTIES)
        return AnswerProperties(call, member);
    if (!interface.starts_with(interfacePrefix))
        return false;
    interface.remove_prefix(interfacePrefix.size());
    const auto method = methods.find(std::string(interface) + '.' + member);
    if (method == methods.end())
        return false;
    method->second(call);
    return true;
}

} // namespace Platform
