// Answers assistive programs on their message bus, and tells them of changes.
#pragma once

#include "Platform/Base/Timer.h"
#include "Platform/Base/Watch.h"
#include "Platform/Window/AccessibleNode.h"
#include "Platform/Window/BusMessage.h"

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>

namespace Platform {

class AccessibilityServer {
public:
    using Node = AccessibleNode::Pointer;

    struct Call {
        AccessibilityServer& server;
        Node node;
        AccessibleControl control;
        BusReader arguments;
        BusWriter reply;
    };

    // Null when the bus doesn't answer.
    static std::unique_ptr<AccessibilityServer> Connect(const std::string& address, Node root,
                                                        const std::shared_ptr<RunLoopGuard>& guard);

    AccessibilityServer(BusConnection itsConnection, Node itsRoot,
                        const std::shared_ptr<RunLoopGuard>& itsGuard);

    const Node& GetRoot() const { return root; }

    // Tells callers what has changed, since they remember most of what they were told.
    void Update();

    void AddReference(BusWriter& writer, const Node& node);
    // Numbered as on the bus.
    std::uint64_t GetStates(const Node& node, const AccessibleControl& control) const;
    // Runs the action later, since it may close the editor and destroy this object.
    void Act(const Node& node, std::function<void(const AccessibleControl&)> action);

private:
    struct Told {
        std::weak_ptr<AccessibleNode> node;
        std::uint64_t states;
        std::string name, valueText;
        double value;
        std::size_t caret;
    };

    struct Event {
        const char* kind;
        const char* name;
        std::string detail{};
        std::int32_t first = 0, second = 0;
    };

    void Serve();
    DBusHandlerResult Answer(DBusMessage& message);
    Node Find(std::string_view path) const;
    std::string GetPath(unsigned number) const;
    // From then on the node's changes are reported, starting with the untold states.
    Told& Meet(const Node& node, std::uint64_t untold = 0);
    void Tell(unsigned number, Told& told);
    // The value is a text or a number.
    template <typename T>
    void Report(unsigned number, const Event& event, const T& value);
    // What was typed, pasted or taken away.
    void ReportText(unsigned number, std::string_view old, std::string_view text);

    const BusConnection connection;
    const Node root;
    const std::shared_ptr<RunLoopGuard> guard;
    const std::shared_ptr<char> life = std::make_shared<char>();
    std::map<unsigned, Told> known; // to callers, by number
    Timer timer;
    std::unique_ptr<Watch> watch; // destroyed first
};

// Answers the methods and properties of each interface; false for unknown ones.
bool AnswerAccessibilityCall(AccessibilityServer::Call& call, std::string_view interface,
                             const std::string& member);

} // namespace Platform
