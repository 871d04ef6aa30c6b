// Keeps messages on disk until the analytics service has them.
#pragma once

#include "Analytics/MixpanelMessage.h"

#include <memory>
#include <optional>

class FilePath;
struct sqlite3;
struct sqlite3_stmt;

namespace Analytics {

// Other processes may use the same file: each operation waits a little for them, and gives up silently.
// [one thread at a time]
class MixpanelDatabase {
public:
    struct Message {
        MixpanelMessageType type;
        std::int64_t time; // when it was stored, in seconds since 1970
        std::string data;  // MixpanelEncodedData
    };

    struct StoredMessage {
        std::int64_t id;
        Message message;
    };

    // Nothing when the file can't be opened or made.
    static std::optional<MixpanelDatabase> Open(const FilePath& path);

    // The new message's id, or nothing when it wasn't stored.
    std::optional<std::int64_t> Insert(const Message& message);
    // Only if it holds the data: a new message may have the number of a deleted one.
    void Delete(std::int64_t id, const std::string& data);
    void DeleteOlderThan(std::int64_t time);
    void DeleteAll();

    // The oldest message with a greater id.
    std::optional<StoredMessage> GetOneMessage(std::int64_t afterID) const;

private:
    struct Closer {
        void operator()(sqlite3* opened) const;
        void operator()(sqlite3_stmt* prepared) const;
    };

    using Connection = std::unique_ptr<sqlite3, Closer>;
    using Statement = std::unique_ptr<sqlite3_stmt, Closer>;

    explicit MixpanelDatabase(Connection opened) : connection(std::move(opened)) {}

    Statement Prepare(const char* sql) const;
    void Execute(const char* sql, std::int64_t argument);

    Connection connection;
};

} // namespace Analytics
