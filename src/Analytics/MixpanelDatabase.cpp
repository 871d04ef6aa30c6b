/*
 * Keeps messages in one SQLite table, from which they are read one at a time in the order of their
 * IDs. Open gives an object only if the connection and the table are both ready. Each method
 * prepares its own statement, which is finalized on return.
 */
#include "Analytics/MixpanelDatabase.h"

#include "Platform/Base/SQLiteFileSystem.h"
#include "VyxBase/Util/FilePath.h"

#include <sqlite3.h>

namespace Analytics {

namespace {

constexpr int BusyMilliseconds = 500;

constexpr const char* Setup = "CREATE TABLE IF NOT EXISTS messages_v1 (id INTEGER PRIMARY KEY, data TEXT NOT "
                              "NULL, time INTEGER NOT NULL, type INTEGER NOT NULL);";

} // namespace

// sqlite3_close refuses while statements are still open, so each must be finalized before the
// connection goes.
void MixpanelDatabase::Closer::operator()(sqlite3* opened) const { sqlite3_close(opened); }

void MixpanelDatabase::Closer::operator()(sqlite3_stmt* prepared) const { sqlite3_finalize(prepared); }

std::optional<MixpanelDatabase> MixpanelDatabase::Open(const FilePath& path) {
    sqlite3* opened = nullptr;
    const int result =
        sqlite3_open_v2(path.ToPortableNoTrailingSlash().GetCString(), &opened,
                        SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE, Platform::SQLiteFileSystem);
    // Takes ownership before the result is checked, as SQLite usually hands out a connection to be
    // closed even when opening fails.
    Connection connection(opened);
    if (result != SQLITE_OK)
        return {};
    // Set before the table is created, so that this too waits up to 500 ms for another
    // connection's lock.
    sqlite3_busy_timeout(opened, BusyMilliseconds);
    if (sqlite3_exec(opened, Setup, nullptr, nullptr, nullptr) != SQLITE_OK)
        return {};
    return MixpanelDatabase(std::move(connection));
}

std::optional<std::int64_t> MixpanelDatabase::Insert(const Message& message) {
    const auto statement = Prepare("INSERT INTO messages_v1 (data, time, type) VALUES (?, ?, ?)");
    // SQLITE_STATIC means that SQLite makes no copy. The message outlives the statement, which is
    // local.
    sqlite3_bind_text64(statement.get(), 1, message.data.data(), message.data.size(), SQLITE_STATIC,
                        SQLITE_UTF8);
    sqlite3_bind_int64(statement.get(), 2, message.time);
    sqlite3_bind_int64(statement.get(), 3, static_cast<std::int64_t>(message.type));
    if (sqlite3_step(statement.get()) != SQLITE_DONE)
        return {};
    // The id column is an INTEGER PRIMARY KEY, so it is the rowid itself.
    return sqlite3_last_insert_rowid(connection.get());
}

void MixpanelDatabase::Delete(std::int64_t id, const std::string& data) {
    // SQLite can give the ID of a deleted last row to a new one, so the ID alone might hit another
    // message. The data has to match too, and the cast compares it as text.
    const auto statement = Prepare("DELETE FROM messages_v1 WHERE id = ? AND CAST(data AS TEXT) = ?");
    sqlite3_bind_int64(statement.get(), 1, id);
    sqlite3_bind_text64(statement.get(), 2, data.data(), data.size(), SQLITE_STATIC, SQLITE_UTF8);
    sqlite3_step(statement.get());
}

void MixpanelDatabase::DeleteOlderThan(std::int64_t time) {
    // A message with exactly this time stays.
    Execute("DELETE FROM messages_v1 WHERE time < ?", time);
}

void MixpanelDatabase::DeleteAll() {
    sqlite3_exec(connection.get(), "DELETE FROM messages_v1", nullptr, nullptr, nullptr);
}

// To go through all messages, pass the ID of the last one: with IDs 3 and 7, 3 gives 7, and 7
// gives nothing. A failed read gives nothing as well.
std::optional<MixpanelDatabase::StoredMessage> MixpanelDatabase::GetOneMessage(std::int64_t afterID) const {
    const auto statement =
        Prepare("SELECT id, type, time, data FROM messages_v1 WHERE id > ? ORDER BY id LIMIT 1");
    sqlite3_bind_int64(statement.get(), 1, afterID);
    if (sqlite3_step(statement.get()) != SQLITE_ROW)
        return {};
    // The text is fetched before its size, as fetching may convert the value and change its
    // length. Both are copied before the statement is finalized, which ends the pointer's life.
    const auto* data = reinterpret_cast<const char*>(sqlite3_column_text(statement.get(), 3));
    const auto size = static_cast<std::size_t>(sqlite3_column_bytes(statement.get(), 3));
    return StoredMessage{sqlite3_column_int64(statement.get(), 0),
                         {MixpanelMessageType(sqlite3_column_int64(statement.get(), 1)),
                          sqlite3_column_int64(statement.get(), 2), std::string(data ? data : "", size)}};
}

// If it can't be prepared, the statement is null, and SQLite's functions fail on it.
MixpanelDatabase::Statement MixpanelDatabase::Prepare(const char* sql) const {
    sqlite3_stmt* statement = nullptr;
    sqlite3_prepare_v2(connection.get(), sql, -1, &statement, nullptr);
    return Statement(statement);
}

void MixpanelDatabase::Execute(const char* sql, std::int64_t argument) {
    const auto statement = Prepare(sql);
    // SQLite counts parameters from 1.
    sqlite3_bind_int64(statement.get(), 1, argument);
    sqlite3_step(statement.get());
}

} // namespace Analytics
