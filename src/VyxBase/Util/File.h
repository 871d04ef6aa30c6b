// A file on disk, read and written in exact byte counts.
#pragma once

#include "VyxBase/Util/FileError.h"
#include "VyxBase/Util/FilePath.h"
#include "VyxBase/Util/Result.h"
#include "VyxBase/Util/Types.h"

#include <cstdint>
#include <cstdio>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

namespace Util {

// Seconds since 1970.
struct FileTimes {
    std::int32_t lastAccess;
    std::int32_t lastModification;
};

// Nothing here throws; each failure is returned. [one thread]
class File : noncopyable {
public:
    using Error = FileError;
    using Status = Result<void, Error>;
    using Bytes = std::vector<std::uint8_t>;

    enum class OpenMode : std::uint32_t {
        Read = 0x02,
        Write = 0x04, // without Read the file is emptied, unless Append is set
        ReadWrite = 0x08,
        Append = 0x10,
        Truncate = 0x20,
        Text = 0x40,
        Exclusive = 0x80, // fail when the file exists
    };

    friend constexpr OpenMode operator|(OpenMode a, OpenMode b) {
        return OpenMode(std::uint32_t(a) | std::uint32_t(b));
    }

    explicit File(FilePath path);
    // Drops an error of closing: whoever saves calls Close and returns its error.
    ~File();

    Status Open(OpenMode mode);
    Status Close(); // the file is closed afterwards in any case
    Status Seek(std::uint64_t position);
    Status Read(void* destination, std::uint32_t count);
    Result<Bytes, Error> ReadAll(); // from the position to the end
    Status Write(const void* source, std::uint32_t count);

    bool IsOpen() const { return stream != nullptr; }

    bool IsAtEnd() const; // only after a read past the end
    std::optional<std::uint64_t> GetPosition() const;
    std::optional<std::uint64_t> GetSize() const;
    Result<FileTimes, Error> GetModificationTime() const;

    Status Remove();
    // Replaces the destination in one step.
    static Status Rename(const FilePath& source, const FilePath& destination);
    static bool Exists(const FilePath& path); // anything of that name
    static Result<Bytes, Error> ReadWholeFile(const FilePath& path);
    // Whatever fails, a file that existed keeps its old content.
    static Status WriteWholeFile(const FilePath& path, std::span<const std::uint8_t> content);
    static Status WriteWholeFile(const FilePath& path, std::string_view content);

private:
    enum class Access { None, Read, Write };

    void Prepare(Access access);
    Status Synchronize();
    Status WriteAndClose(std::span<const std::uint8_t> content);

    const FilePath path;
    std::FILE* stream = nullptr;
    Access lastAccess = Access::None;
};

} // namespace Util
