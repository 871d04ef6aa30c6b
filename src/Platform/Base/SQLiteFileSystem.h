// How SQLite reaches the files that all of the user's processes share.
#pragma once

namespace Platform {

// Named, since a host may have set a default that shuts out every other process.
constexpr const char* SQLiteFileSystem = "unix";

} // namespace Platform
