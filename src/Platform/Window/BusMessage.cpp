/*
 * Opens private bus connections and sends calls on them, allowing 300 ms for authentication and as
 * much for an answer. ConnectToBus opens, authenticates, says Hello and stores the name it gets,
 * in that order. It returns null at the first step that fails.
 */
#include "Platform/Window/BusMessage.h"

#include <chrono>

namespace Platform {

namespace {

constexpr std::chrono::milliseconds patience(300);

// Whatever is sent before authentication waits for it without end.
bool WaitForAuthentication(DBusConnection& connection) {
    using Clock = std::chrono::steady_clock;
    // Fixed once, so that all rounds of the loop share the 300 ms.
    const auto end = Clock::now() + patience;
    while (!dbus_connection_get_is_authenticated(&connection)) {
        const auto left = std::chrono::duration_cast<std::chrono::milliseconds>(end - Clock::now());
        if (left.count() <= 0 || !dbus_connection_read_write(&connection, int(left.count())))
            return false;
    }
    return true;
}

} // namespace

BusConnection ConnectToBus(const std::string& address) {
    BusError error;
    BusConnection connection(dbus_connection_open_private(address.c_str(), &error));
    if (!connection)
        return nullptr;
    dbus_connection_set_exit_on_disconnect(connection.get(), FALSE); // else the host would exit with it
    if (!WaitForAuthentication(*connection))
        return nullptr;
    // The library's own greeting would wait for 25 seconds.
    const auto hello = MakeBusCall(DBUS_SERVICE_DBUS, DBUS_PATH_DBUS, DBUS_INTERFACE_DBUS, "Hello");
    const auto answer = AskBus(*connection, *hello);
    const std::string name = answer ? BusReader(*answer).TakeText() : "";
    // As Hello was sent by hand, the library has to be told the name that came back.
    if (name.empty() || !dbus_bus_set_unique_name(connection.get(), name.c_str()))
        return nullptr;
    return connection;
}

// An error reply gives null just as a timeout does; the error's text is dropped.
BusMessage AskBus(DBusConnection& connection, DBusMessage& call) {
    BusError error;
    return BusMessage(
        dbus_connection_send_with_reply_and_block(&connection, &call, int(patience.count()), &error));
}

} // namespace Platform
