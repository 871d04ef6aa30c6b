// One SQLite table, since plug-ins in several hosts write the same preferences side by side.
#include "Platform/Base/Preferences.h"

#include "Platform/Base/FileLock.h"
#include "Platform/Base/HomeFolder.h"
#include "Platform/Base/SQLiteFileSystem.h"

#include <fcntl.h>
#include <sqlite3.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <stdexcept>

namespace Platform {

namespace {

namespace fs = std::filesystem;

// How long SQLite keeps trying while another connection has the database locked, before it reports
// SQLITE_BUSY.
constexpr std::chrono::milliseconds BusyTime(5000);

constexpr const char* Setup = "PRAGMA synchronous = OFF;" // a new file has nothing to lose
                              "PRAGMA journal_mode = WAL;"
                              "CREATE TABLE IF NOT EXISTS preferences ("
                              "  application TEXT NOT NULL,"
                              "  host TEXT NOT NULL," // empty for any host
                              "  key TEXT NOT NULL,"
                              "  type INTEGER NOT NULL," // the index in Preferences::Value
                              "  value NOT NULL,"
                              "  PRIMARY KEY (application, host, key)) WITHOUT ROWID;"
                              "PRAGMA synchronous = NORMAL"; // few writes wait for the disk
// SQLite keeps the journal mode and the table in the file, but this setting belongs to the
// connection and is needed at each opening.
constexpr const char* SetupOfExisting = "PRAGMA synchronous = NORMAL";

// A home folder may be shared by several machines.
std::string FindHostName() {
    std::string name;
    if (std::getline(std::ifstream("/etc/machine-id"), name) && !name.empty())
        return name;
    // The last byte stays zero, so that a name that is cut off still ends.
    char buffer[256] = {};
    gethostname(buffer, sizeof buffer - 1);
    return buffer[0] ? buffer : "localhost";
}

fs::path FindConfigurationFolder() {
    const std::string folder = GetConfigurationFolder();
    if (folder.empty())
        throw std::runtime_error("This user has no home folder");
    return folder;
}

// Lets one process at a time open, repair or create what is in a folder.
class FolderLock {
public:
    // The descriptor is initialised first, as it is declared first. A folder that can't be opened
    // counts as not taken: ":memory:" has an empty parent path, so its database is opened as if
    // alone. errno tells a lock held by another from a folder that can't be locked.
    FolderLock(const fs::path& folder, std::chrono::milliseconds patience)
        : descriptor(open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC)),
          isTaken(descriptor >= 0 && !LockFile(descriptor, patience) && errno == EWOULDBLOCK) {}

    // Closing the descriptor also releases the lock.
    ~FolderLock() {
        if (descriptor >= 0)
            close(descriptor);
    }

    FolderLock(const FolderLock&) = delete;
    FolderLock& operator=(const FolderLock&) = delete;

    // Whether another process has the lock. Otherwise this one does, where the folder can be locked.
    bool IsTaken() const { return isTaken; }

private:
    const int descriptor;
    const bool isTaken;
};

// Other errors, such as a busy database or a full disk, say nothing about the file's content and
// must not get it set aside.
bool IsDamage(int result) { return result == SQLITE_CORRUPT || result == SQLITE_NOTADB; }

// The check itself succeeds even when it finds damage, which it reports as a row of text other
// than "ok". So the callback turns such a row into an error code, and a failure of the check goes
// before it. The argument 1 ends the check at the first problem.
int CheckPages(sqlite3* database) {
    const auto noteDamage = [](void* result, int, char** columns, char**) {
        if (columns[0] && std::string_view(columns[0]) != "ok")
            *static_cast<int*>(result) = SQLITE_CORRUPT;
        return 0;
    };
    int found = SQLITE_OK;
    const int result = sqlite3_exec(database, "PRAGMA main.quick_check(1)", noteDamage, &found, nullptr);
    return result == SQLITE_OK ? found : result;
}

// The log belongs to the damaged file and would be played into a new one.
void SetAside(const std::string& path) {
    const std::string kept = path + ".damaged";
    std::error_code ignored;
    // An earlier damaged file makes way, so one is kept at most. Errors are ignored, since there
    // may be no log.
    for (const char* part : {"", "-wal"}) {
        fs::remove(kept + part, ignored);
        fs::rename(path + part, kept + part, ignored);
    }
    // Only an index to the log, which SQLite builds anew.
    fs::remove(path + "-shm", ignored);
    std::fprintf(stderr, "The damaged settings file was kept as %s\n", kept.c_str());
}

} // namespace

// SQLite refuses to close a connection that still has statements, so they must be finalised
// before.
void Preferences::Closer::operator()(sqlite3* closed) const { sqlite3_close(closed); }

void Preferences::Closer::operator()(sqlite3_stmt* finalised) const { sqlite3_finalize(finalised); }

// One run of a statement, with its arguments bound in order.
class Preferences::Query {
public:
    // The prepared statement is shared by all calls, so the caller must hold the lock for as long
    // as the query lives. Each Bind fills the next parameter, which makes the order of the
    // arguments that of the statement's parameters.
    Query(const Statement& prepared, std::initializer_list<std::string_view> arguments)
        : statement(prepared.get()) {
        for (const std::string_view argument : arguments)
            Bind(argument);
    }

    ~Query() {
        // Ends the statement's hold on the database and readies it for the next run. Clearing the
        // bindings drops the pointers to the caller's texts, which SQLite didn't copy.
        sqlite3_reset(statement);
        sqlite3_clear_bindings(statement);
    }

    Query(const Query&) = delete;
    Query& operator=(const Query&) = delete;

    // The texts and data must live as long as the query; an empty one may have a null pointer.
    void Bind(std::string_view text) {
        // A null pointer would bind NULL instead of an empty text. The host column refuses NULL,
        // and a comparison with it would find no row.
        sqlite3_bind_text64(statement, ++bound, text.data() ? text.data() : "", text.size(), SQLITE_STATIC,
                            SQLITE_UTF8);
    }

    void Bind(const Data& data) {
        sqlite3_bind_blob64(statement, ++bound, data.empty() ? "" : static_cast<const void*>(data.data()),
                            data.size(), SQLITE_STATIC);
    }

    void Bind(std::int64_t number) { sqlite3_bind_int64(statement, ++bound, number); }

    void Bind(double number) { sqlite3_bind_double(statement, ++bound, number); }

    // Each call moves on to the next row. An error ends the rows just as their end does.
    bool HasRow() { return sqlite3_step(statement) == SQLITE_ROW; }

    // For statements without rows. Deleting what isn't there succeeds, too.
    bool Execute() { return sqlite3_step(statement) == SQLITE_DONE; }

    std::string GetText(int column) const {
        // The text is fetched before its size, since fetching may convert the value and so change
        // the number of bytes.
        const auto* text = reinterpret_cast<const char*>(sqlite3_column_text(statement, column));
        return text ? std::string(text, Size(column)) : std::string();
    }

    // The cases are the indices that Set stores, so the order of the types in Value can't change
    // without misreading existing files. An unknown type gives nothing.
    std::optional<Value> GetValue(int typeColumn, int column) const {
        switch (sqlite3_column_int(statement, typeColumn)) {
        case 0: return GetText(column);
        case 1: return sqlite3_column_int(statement, column);
        case 2: return std::int64_t{sqlite3_column_int64(statement, column)};
        case 3: return sqlite3_column_double(statement, column);
        case 4: return sqlite3_column_int(statement, column) != 0;
        case 5: {
            const auto* data = static_cast<const std::uint8_t*>(sqlite3_column_blob(statement, column));
            return data ? Data(data, data + Size(column)) : Data();
        }
        default: return {};
        }
    }

private:
    std::size_t Size(int column) const {
        return static_cast<std::size_t>(sqlite3_column_bytes(statement, column));
    }

    sqlite3_stmt* const statement;
    int bound = 0;
};

// Everyone shares one connection while anyone holds it. The weak pointer lets it close with its
// last user, and a later call opens it again. The lock is held while opening, so that two threads
// don't both open the file.
std::shared_ptr<Preferences> Preferences::GetShared() {
    static std::mutex sharedLock;
    static std::weak_ptr<Preferences> shared;
    const std::lock_guard guard(sharedLock);
    if (auto open = shared.lock())
        return open;

    std::shared_ptr<Preferences> opened;
    // Errors of std::filesystem are runtime errors as well, so a folder that can't be created also
    // leads to the database in memory. That one is shared in the same way and lasts as long as its
    // users.
    try {
        const fs::path folder = FindConfigurationFolder() / "quellmark";
        fs::create_directories(folder);
        opened = std::make_shared<Preferences>(folder / "settings.sqlite");
    } catch (const std::runtime_error& error) {
        std::fprintf(stderr, "Settings will not be kept: %s\n", error.what());
        opened = std::make_shared<Preferences>(":memory:");
    }
    shared = opened;
    return opened;
}

// The folder stays locked until the constructor ends, so that no other process creates or repairs
// the file meanwhile. If another still has the lock when patience runs out, this opens an existing
// file but neither creates nor replaces one. A damaged file is set aside and a new one tried once;
// what fails after that is thrown.
Preferences::Preferences(const std::string& path, std::chrono::milliseconds patience)
    : currentHost(FindHostName()) {
    const FolderLock others(fs::path(path).parent_path(), patience);
    const bool isAlone = !others.IsTaken();
    int result = Open(path, isAlone, isAlone ? BusyTime : patience);
    if (isAlone && IsDamage(result)) {
        SetAside(path);
        result = Open(path, true, BusyTime);
    }
    if (result != SQLITE_OK)
        throw std::runtime_error(path + ": " + sqlite3_errstr(result));
}

Preferences::~Preferences() = default;

int Preferences::Open(const std::string& path, bool mayCreate, std::chrono::milliseconds patience) {
    // The old statements go first, since their connection couldn't be closed with them.
    for (Statement* statement : {&getValue, &getKeys, &setValue, &removeValue})
        statement->reset();
    sqlite3* opened = nullptr;
    const int creation = mayCreate ? SQLITE_OPEN_CREATE : 0;
    // SQLite does no locking of its own with NOMUTEX, so the methods that use the connection take
    // the lock.
    int result = sqlite3_open_v2(path.c_str(), &opened,
                                 SQLITE_OPEN_READWRITE | SQLITE_OPEN_NOMUTEX | creation, SQLiteFileSystem);
    // Owned before the result is looked at, because SQLite usually hands out a connection to be
    // closed even when opening fails.
    database.reset(opened);
    if (result != SQLITE_OK)
        return result;
    // Set-up and check wait only as long as the caller allows; the usual time is set again at the
    // end.
    sqlite3_busy_timeout(opened, static_cast<int>(patience.count()));
    result = sqlite3_exec(opened, mayCreate ? Setup : SetupOfExisting, nullptr, nullptr, nullptr);
    if (result == SQLITE_OK)
        result = CheckPages(opened);

    const struct {
        Statement& statement;
        const char* text;
    } statements[] = {
        // Two look-ups: a list of hosts and its order would each take a temporary table.
        {getValue, "SELECT type, value FROM preferences WHERE application = ?1 AND key = ?2 AND host = ?3"
                   " UNION ALL "
                   "SELECT type, value FROM preferences WHERE application = ?1 AND key = ?2 AND host = ''"},
        {getKeys, "SELECT DISTINCT key FROM preferences WHERE application = ? AND host IN ('', ?)"},
        {setValue, "REPLACE INTO preferences (application, key, host, type, value) VALUES (?, ?, ?, ?, ?)"},
        {removeValue, "DELETE FROM preferences WHERE application = ? AND key = ? AND host = ?"},
    };

    // After the first error nothing more is prepared. The remaining statements become null, and
    // that error is returned.
    for (const auto& [statement, text] : statements) {
        sqlite3_stmt* prepared = nullptr;
        if (result == SQLITE_OK)
            result = sqlite3_prepare_v3(opened, text, -1, SQLITE_PREPARE_PERSISTENT, &prepared, nullptr);
        statement.reset(prepared);
    }
    sqlite3_busy_timeout(opened, static_cast<int>(BusyTime.count()));
    return result;
}

// The empty name stands for any host, as in the table.
std::string_view Preferences::GetHostName(Host host) const {
    return host == Host::Current ? std::string_view(currentHost) : std::string_view();
}

// Takes the first row, which is this host's value if there is one and otherwise that for any host.
// With 5 stored for any host and 7 for this one it returns 7, and 5 again once the 7 is removed.
std::optional<Preferences::Value> Preferences::Get(std::string_view application, std::string_view key) const {
    const std::lock_guard guard(lock);
    Query query(getValue, {application, key, currentHost});
    return query.HasRow() ? query.GetValue(0, 1) : std::nullopt;
}

std::vector<std::string> Preferences::GetKeys(std::string_view application) const {
    const std::lock_guard guard(lock);
    Query query(getKeys, {application, currentHost});
    std::vector<std::string> keys;
    // Each key is copied, since the next step invalidates SQLite's text.
    while (query.HasRow())
        keys.push_back(query.GetText(0));
    return keys;
}

// Replaces the value that has the same application, key and host; one stored for the other kind of
// host stays.
bool Preferences::Set(std::string_view application, std::string_view key, const Value& value, Host host) {
    const std::lock_guard guard(lock);
    Query query(setValue, {application, key, GetHostName(host)});
    // Type and value are the fourth and fifth parameters, so they are bound after the three texts,
    // in this order.
    query.Bind(static_cast<std::int64_t>(value.index()));
    std::visit(
        [&query](const auto& content) {
            // Both sizes of integer and bool are stored as 64 bits, and the type tells them apart
            // again: true becomes 1 with type 4, which GetValue turns back into true.
            if constexpr (std::is_integral_v<std::remove_cvref_t<decltype(content)>>)
                query.Bind(std::int64_t{content});
            else
                query.Bind(content);
        },
        value);
    // Set even if the statement then fails, which costs no more than a needless checkpoint.
    hasUnsafeChanges = true;
    return query.Execute();
}

bool Preferences::Remove(std::string_view application, std::string_view key, Host host) {
    const std::lock_guard guard(lock);
    hasUnsafeChanges = true;
    // The temporary query ends with this statement, before the guard releases the lock.
    return Query(removeValue, {application, key, GetHostName(host)}).Execute();
}

// In WAL mode with synchronous at NORMAL, a commit may be lost with the power until the log is
// synced, which a checkpoint does. A passive one doesn't wait for other readers or writers.
void Preferences::Synchronize() {
    const std::lock_guard guard(lock);
    if (!hasUnsafeChanges)
        return;
    const int result =
        sqlite3_wal_checkpoint_v2(database.get(), nullptr, SQLITE_CHECKPOINT_PASSIVE, nullptr, nullptr);
    // After an error the changes still count as unsafe, so the next call tries again.
    hasUnsafeChanges = result != SQLITE_OK;
}

} // namespace Platform
