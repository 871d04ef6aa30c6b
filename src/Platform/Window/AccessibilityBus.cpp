/*
 * Keeps an accessibility server running for as long as the session bus says that assistive
 * technology is in use. A session connects to the user's bus, subscribes to two signals and asks
 * for the current state; from then on a watch on the connection's descriptor leads through Serve
 * and the message filter to Follow, which starts or drops the server. Without a session bus it
 * stays idle, and updates do nothing.
 */
#include "Platform/Window/AccessibilityBus.h"

#include "Platform/Base/Watch.h"
#include "Platform/Window/AccessibilityServer.h"

#include <atomic>
#include <cstdlib>
#include <filesystem>

namespace Platform {

namespace {

constexpr const char* busService = "org.a11y.Bus";
constexpr const char* busPath = "/org/a11y/bus";

// Empty if no session bus runs: the library would start one.
std::string GetSessionAddress() {
    if (const char* const address = std::getenv("DBUS_SESSION_BUS_ADDRESS"); address && *address)
        return address;
    const char* const runtimeFolder = std::getenv("XDG_RUNTIME_DIR");
    const auto path = std::filesystem::path(runtimeFolder ? runtimeFolder : "") / "bus";
    std::error_code error;
    // With no address in the environment, the bus is looked for at its usual socket in the runtime
    // folder.
    if (!runtimeFolder || !std::filesystem::exists(path, error))
        return {};
    const std::unique_ptr<char, BusReleaser<dbus_free>> escaped(dbus_address_escape_value(path.c_str()));
    return std::string("unix:path=") + escaped.get();
}

bool IsTechnologyInUse(DBusConnection& session) {
    const auto question = MakeBusCall(busService, busPath, DBUS_INTERFACE_PROPERTIES, "Get");
    // Asking mustn't start the service; if it isn't running, no answer comes and that counts as
    // not in use.
    dbus_message_set_auto_start(question.get(), FALSE);
    BusWriter writer(*question);
    writer.Add(std::string("org.a11y.Status"));
    writer.Add(std::string("IsEnabled"));
    const auto answer = AskBus(session, *question);
    if (!answer)
        return false;
    BusReader reader(*answer);
    reader.EnterVariant();
    return reader.TakeBool();
}

} // namespace

// The user's message bus, which says where that of assistive technology is, and whether it is in use.
class AccessibilityBus::Session {
public:
    Session(AccessibleNode::Pointer itsRoot, std::shared_ptr<RunLoopGuard> itsGuard)
        : root(std::move(itsRoot)), guard(std::move(itsGuard)) {
        if (const auto address = GetSessionAddress(); !address.empty())
            connection = ConnectToBus(address);
        if (!connection)
            return;
        const auto filter = [](DBusConnection*, DBusMessage* message, void* session) {
            // The signals' contents aren't read: either one only prompts Follow to ask for the
            // state afresh.
            if (dbus_message_is_signal(message, DBUS_INTERFACE_PROPERTIES, "PropertiesChanged") ||
                dbus_message_is_signal(message, DBUS_INTERFACE_DBUS, "NameOwnerChanged"))
                static_cast<Session*>(session)->Follow();
            return DBUS_HANDLER_RESULT_HANDLED;
        };
        dbus_connection_add_filter(connection.get(), filter, this, nullptr);
        // Without an error to fill in, the library sends the rule and doesn't wait for a reply.
        dbus_bus_add_match(connection.get(),
                           "type='signal',path='/org/a11y/bus',interface='org.freedesktop.DBus.Properties'",
                           nullptr);
        // A service that starts later may know from the last time that it is in use, and announce no change.
        dbus_bus_add_match(connection.get(),
                           "type='signal',sender='org.freedesktop.DBus',member='NameOwnerChanged',"
                           "arg0='org.a11y.Bus'",
                           nullptr);
        // Comes after the rules, so that a change just after this question is still announced.
        Follow();
        int descriptor = -1;
        if (dbus_connection_get_unix_fd(connection.get(), &descriptor))
            watch = std::make_unique<Watch>(descriptor, [this] { Serve(); }, guard);
    }

    bool IsInUse() const { return server != nullptr; }

    // The caller may be in the middle of a change.
    void UpdateSoon() {
        if (server)
            RunLoop::Get().Post(
                [this] {
                    // Follow may have dropped the server between the posting and now.
                    if (server)
                        server->Update();
                },
                guard, life);
    }

private:
    void Serve() {
        // A timeout of 0 only moves what is ready, so the run loop isn't held up.
        if (!dbus_connection_read_write(connection.get(), 0))
            watch.reset(); // the bus has gone
        // One read can bring several messages. They must all be dispatched now, since the
        // descriptor only reports new bytes, not messages already queued.
        while (dbus_connection_dispatch(connection.get()) == DBUS_DISPATCH_DATA_REMAINS) {
        }
    }

    // Does nothing when the server's presence already matches the state, so repeated signals are
    // harmless. If the address can't be had, the server stays null and the next signal tries
    // again.
    void Follow() {
        const bool isInUse = IsTechnologyInUse(*connection);
        if (isInUse == (server != nullptr))
            return;
        server.reset();
        const auto address =
            isInUse ? AskBus(*connection, *MakeBusCall(busService, busPath, busService, "GetAddress"))
                    : nullptr;
        if (address)
            server = AccessibilityServer::Connect(BusReader(*address).TakeText(), root, guard);
    }

    const AccessibleNode::Pointer root;
    const std::shared_ptr<RunLoopGuard> guard;
    const std::shared_ptr<char> life = std::make_shared<char>();
    BusConnection connection;
    std::unique_ptr<AccessibilityServer> server;
    // Its callback uses the connection and the server, so it has to end before they do.
    std::unique_ptr<Watch> watch; // destroyed first
};

AccessibleNode::AccessibleNode()
    : number([] {
          // Atomic, so nodes made on different threads get different numbers; the first is 1.
          static std::atomic<unsigned> last{0};
          return ++last;
      }()) {}

AccessibilityBus::AccessibilityBus(AccessibleNode::Pointer root, std::shared_ptr<RunLoopGuard> guard)
    : session(std::make_unique<Session>(std::move(root), std::move(guard))) {}

AccessibilityBus::~AccessibilityBus() = default;

bool AccessibilityBus::IsInUse() const { return session->IsInUse(); }

void AccessibilityBus::Update() { session->UpdateSoon(); }

} // namespace Platform
