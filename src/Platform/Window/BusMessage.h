// Messages of the desktop's message bus, and connections to it.
#pragma once

#include <dbus/dbus.h>

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

namespace Platform {

// With the function in its type the deleter has no state, so the pointers below can be made from a
// bare pointer alone.
template <auto release>
struct BusReleaser {
    template <typename T>
    void operator()(T* object) const {
        release(object);
    }
};

// A private connection has to be closed before its last reference is given up.
inline void CloseBus(DBusConnection* connection) {
    dbus_connection_close(connection);
    dbus_connection_unref(connection);
}

using BusMessage = std::unique_ptr<DBusMessage, BusReleaser<dbus_message_unref>>;
using BusConnection = std::unique_ptr<DBusConnection, BusReleaser<CloseBus>>;

// Derives from the C struct so that its address can go straight to the library. A copy would free
// the same texts twice.
class BusError : public DBusError {
public:
    BusError() { dbus_error_init(this); }

    ~BusError() { dbus_error_free(this); }

    BusError(const BusError&) = delete;
    BusError& operator=(const BusError&) = delete;
};

// Appends arguments in the order of the calls. The message has to outlive the writer, which only
// keeps a place in it.
class BusWriter {
public:
    explicit BusWriter(DBusMessage& message) { dbus_message_iter_init_append(&message, &place); }

    void Add(const std::string& text) { AddText(DBUS_TYPE_STRING, text); }

    void AddPath(const std::string& path) { AddText(DBUS_TYPE_OBJECT_PATH, path); }

    void Add(std::int32_t number) { AddBasic(DBUS_TYPE_INT32, number); }

    void Add(std::uint32_t number) { AddBasic(DBUS_TYPE_UINT32, number); }

    void Add(std::int16_t number) { AddBasic(DBUS_TYPE_INT16, number); }

    void Add(double number) { AddBasic(DBUS_TYPE_DOUBLE, number); }

    // The library reads a boolean as 32 bits through a pointer, so the value is widened first.
    void Add(bool value) { AddBasic(DBUS_TYPE_BOOLEAN, dbus_bool_t{value}); }

    // The signature is that of an array's elements or of a variant's value.
    template <typename Fill>
    void AddContainer(int type, const char* signature, Fill fill) {
        // Has no place of its own until the container is opened. Until it is closed, fill may
        // write only to the writer that it is given, not to the outer one.
        BusWriter inner;
        dbus_message_iter_open_container(&place, type, signature, &inner.place);
        fill(inner);
        dbus_message_iter_close_container(&place, &inner.place);
    }

private:
    BusWriter() = default;

    template <typename T>
    void AddBasic(int type, T value) {
        dbus_message_iter_append_basic(&place, type, &value);
    }

    void AddText(int type, const std::string& text) {
        // The library demands valid UTF-8, so other text goes out empty. It wants the address of
        // the pointer to the text, hence the variable.
        const char* const bytes = dbus_validate_utf8(text.c_str(), nullptr) ? text.c_str() : "";
        dbus_message_iter_append_basic(&place, type, &bytes);
    }

    DBusMessageIter place{};
};

// Returns a default where the sender has put another type.
class BusReader {
public:
    // Without arguments the place has a type that matches nothing, so every Take function gives
    // its default.
    explicit BusReader(DBusMessage& message) { dbus_message_iter_init(&message, &place); }

    // Copies the text, as the library hands out a pointer into the message.
    std::string TakeText() { return Take<const char*>(DBUS_TYPE_STRING).value_or(""); }

    int TakeInt() { return Take<std::int32_t>(DBUS_TYPE_INT32).value_or(-1); }

    bool TakeBool() { return Take<dbus_bool_t>(DBUS_TYPE_BOOLEAN).value_or(FALSE); }

    std::optional<double> TakeNumber() { return Take<double>(DBUS_TYPE_DOUBLE); }

    // What is read from then on is in the variant.
    void EnterVariant() {
        if (dbus_message_iter_get_arg_type(&place) != DBUS_TYPE_VARIANT)
            return;
        DBusMessageIter inner;
        dbus_message_iter_recurse(&place, &inner);
        // The outer place is lost, so what follows the variant can't be read with this reader any
        // more.
        place = inner;
    }

private:
    template <typename T>
    std::optional<T> Take(int type) {
        // The place stays where it is on a mismatch, so the next call looks at the same argument
        // again.
        if (dbus_message_iter_get_arg_type(&place) != type)
            return std::nullopt;
        T value;
        dbus_message_iter_get_basic(&place, &value);
        dbus_message_iter_next(&place);
        return value;
    }

    DBusMessageIter place{};
};

inline BusMessage MakeBusCall(const char* service, const char* path, const char* interface,
                              const char* method) {
    return BusMessage(dbus_message_new_method_call(service, path, interface, method));
}

// Null when the bus doesn't answer: the editor waits meanwhile, so both functions give up soon.
BusConnection ConnectToBus(const std::string& address);
BusMessage AskBus(DBusConnection& connection, DBusMessage& call);

} // namespace Platform
