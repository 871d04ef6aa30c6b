// The user's preferences: flat typed keys per application, shared by all processes of the user.
#pragma once

#include <chrono>
#include <cstdint>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

struct sqlite3;
struct sqlite3_stmt;

namespace Platform {

// Every change is one transaction and is there for other processes at once. [any thread]
class Preferences {
public:
    using Data = std::vector<std::uint8_t>;
    using Value = std::variant<std::string, std::int32_t, std::int64_t, double, bool, Data>;

    enum class Host { Any, Current };

    // The store in the user's configuration folder; open for as long as somebody holds it. Lives in memory if
    // it can't be opened there.
    static std::shared_ptr<Preferences> GetShared();

    // A damaged file is kept under another name, and a new one begun. ":memory:" needs no file. Throws a
    // std::runtime_error when the file can't be opened. While another process opens its preferences, this one
    // waits. After patience it only opens a file that exists and is sound.
    explicit Preferences(const std::string& path,
                         std::chrono::milliseconds patience = std::chrono::seconds(1));
    ~Preferences();
    Preferences(const Preferences&) = delete;
    Preferences& operator=(const Preferences&) = delete;

    // A host is a computer here. The current host's value wins over the one for any host.
    std::optional<Value> Get(std::string_view application, std::string_view key) const;
    std::vector<std::string> GetKeys(std::string_view application) const;

    // False when nothing was changed because the disk is full, damaged or write-protected, or another process
    // kept the file busy for 5 seconds.
    bool Set(std::string_view application, std::string_view key, const Value& value, Host host = Host::Any);
    bool Remove(std::string_view application, std::string_view key, Host host = Host::Any);

    // Waits until everything written so far would survive a power cut.
    void Synchronize();

private:
    struct Closer {
        void operator()(sqlite3* closed) const;
        void operator()(sqlite3_stmt* finalised) const;
    };

    using Database = std::unique_ptr<sqlite3, Closer>;
    using Statement = std::unique_ptr<sqlite3_stmt, Closer>;
    class Query;

    // An SQLite result code.
    int Open(const std::string& path, bool mayCreate, std::chrono::milliseconds patience);
    std::string_view GetHostName(Host host) const;

    const std::string currentHost;
    mutable std::mutex lock; // the statements have one set of arguments each
    Database database;
    Statement getValue, getKeys, setValue, removeValue;
    bool hasUnsafeChanges = false;
};

} // namespace Platform
