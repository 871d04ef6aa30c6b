#include "VyxBase/Util/File.h"

#include "VyxBase/Util/VyxUUID.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <limits>
#include <memory>

namespace Util {

namespace {

bool Has(File::OpenMode mode, File::OpenMode flag) { return std::uint32_t(mode) & std::uint32_t(flag); }

struct OpenWay {
    const char* letters;
    int flags;
};

OpenWay ChooseWay(File::OpenMode mode) {
    using enum File::OpenMode;
    const bool both = Has(mode, ReadWrite);
    if (!both && !Has(mode, Write) && !Has(mode, Append))
        return {"rb", O_RDONLY};
    if (!both && !Has(mode, Read))
        return Has(mode, Append) ? OpenWay{"ab", O_WRONLY | O_APPEND | O_CREAT}
                                 : OpenWay{"wb", O_WRONLY | O_CREAT | O_TRUNC};
    if (Has(mode, Truncate))
        return {"w+b", O_RDWR | O_CREAT | O_TRUNC};
    if (Has(mode, Append))
        return {"a+b", O_RDWR | O_APPEND | O_CREAT};
    return {"r+b", O_RDWR | O_CREAT};
}

// The path for system calls: empty for null and for the root, so that nothing happens to either.
String SystemName(const FilePath& path) { return path.ToPortableNoTrailingSlash(); }

FilePath ResolveLink(const FilePath& path) {
    const std::unique_ptr<char, decltype(&std::free)> resolved(
        realpath(SystemName(path).GetCString(), nullptr), &std::free);
    return resolved ? FilePath::FromCString(resolved.get()) : path;
}

constexpr std::string_view temporaryStart = ".";
constexpr std::string_view temporaryEnd = ".tmp";

// Random, since one of a crashed process may still be there.
FilePath MakeTemporaryName(const FilePath& target) {
    return FilePath::Combine(target.GetParentFolder(), String(temporaryStart) +
                                                           VyxUUID::MakeRandom().ToString() +
                                                           String(temporaryEnd));
}

bool IsTemporaryName(std::string_view name) {
    if (!name.starts_with(temporaryStart))
        return false;
    name.remove_prefix(temporaryStart.size());
    if (!name.ends_with(temporaryEnd))
        return false;
    name.remove_suffix(temporaryEnd.size());
    const String text(name);
    return VyxUUID::FromText(text).ToString() == text;
}

// Removes temporary files of processes that were killed while writing. Those of the last day may be in use.
void RemoveForgottenFiles(const FilePath& folder) {
    namespace fs = std::filesystem;
    const auto newest = fs::file_time_type::clock::now() - std::chrono::hours(24);
    std::error_code error;
    for (fs::directory_iterator entry(SystemName(folder).GetCString(), error), end; !error && entry != end;
         entry.increment(error)) {
        std::error_code ignored;
        if (IsTemporaryName(entry->path().filename().native()) &&
            entry->symlink_status(ignored).type() == fs::file_type::regular &&
            entry->last_write_time(ignored) < newest && !ignored)
            fs::remove(entry->path(), ignored);
    }
}

} // namespace

File::File(FilePath filePath) : path(std::move(filePath)) {}

File::~File() { (void)Close(); }

File::Status File::Open(OpenMode openMode) {
    if (auto closed = Close(); !closed)
        return closed;
    const OpenWay way = ChooseWay(openMode);
    const int exclusive = Has(openMode, OpenMode::Exclusive) ? O_CREAT | O_EXCL : 0;
    // Non-blocking, or opening a pipe would wait for somebody at its other end.
    const int descriptor = open(SystemName(path).GetCString(), way.flags | exclusive | O_CLOEXEC | O_NONBLOCK,
                                0666); // less the umask
    if (descriptor >= 0) {
        fcntl(descriptor, F_SETFL, way.flags); // only opening mustn't block
        stream = fdopen(descriptor, way.letters);
        if (!stream) {
            const int error = errno;
            close(descriptor);
            errno = error;
        }
    }
    if (!stream)
        return Error(Error::Open, "Error opening file", path, errno);
    lastAccess = Access::None;
    return {};
}

File::Status File::Close() {
    if (!stream)
        return {};
    const int result = std::fclose(std::exchange(stream, nullptr));
    if (result != 0)
        return Error(Error::Close, "Close failed", path, errno);
    return {};
}

File::Status File::Seek(std::uint64_t position) {
    if (!stream)
        return Error(Error::Query, "Attempt to seek to %1 when not open", path).AddArgument(position);
    if (fseeko(stream, static_cast<off_t>(position), SEEK_SET) != 0)
        return Error(Error::Query, "Seek to %1 failed", path, errno).AddArgument(position);
    lastAccess = Access::None;
    return {};
}

void File::Prepare(Access access) {
    // Streams need a seek between reading and writing.
    if (lastAccess != Access::None && lastAccess != access)
        fseeko(stream, 0, SEEK_CUR);
    lastAccess = access;
}

File::Status File::Read(void* destination, std::uint32_t count) {
    if (count == 0 || !destination)
        return {};
    if (!stream)
        return Error(Error::Read, "Attempt to read %1 bytes when not open", path).AddArgument(count);
    Prepare(Access::Read);
    errno = 0;
    const auto obtained = static_cast<std::uint32_t>(std::fread(destination, 1, count, stream));
    if (obtained != count)
        return Error(Error::Read, "Attempt to read %1 bytes, only read %2 bytes", path, errno)
            .AddArgument(count)
            .AddArgument(obtained);
    return {};
}

Result<File::Bytes, File::Error> File::ReadAll() {
    const std::uint64_t size = GetSize().value_or(0);
    const auto position = GetPosition(); // none unless it is open
    const std::uint64_t remaining = size - std::min(size, position.value_or(0));
    if (!position || remaining > std::numeric_limits<std::uint32_t>::max())
        return Error(Error::Read, "Could not get the number of bytes remaining", path);
    Bytes bytes(remaining);
    if (auto read = Read(bytes.data(), static_cast<std::uint32_t>(bytes.size())); !read)
        return read.GetError();
    return bytes;
}

File::Status File::Write(const void* source, std::uint32_t count) {
    if (count == 0 || !source)
        return {};
    if (!stream)
        return Error(Error::Write, "Attempt to write %1 bytes when not open", path).AddArgument(count);
    Prepare(Access::Write);
    errno = 0;
    const auto written = static_cast<std::uint32_t>(std::fwrite(source, 1, count, stream));
    if (written != count)
        return Error(Error::Write, "Attempt to write %1 bytes, only wrote %2 bytes", path, errno)
            .AddArgument(count)
            .AddArgument(written);
    return {};
}

bool File::IsAtEnd() const { return stream && std::feof(stream); }

std::optional<std::uint64_t> File::GetPosition() const {
    const off_t position = stream ? ftello(stream) : -1;
    return position < 0 ? std::nullopt : std::optional<std::uint64_t>(position);
}

std::optional<std::uint64_t> File::GetSize() const {
    struct stat status;
    if ((stream ? fstat(fileno(stream), &status) : stat(SystemName(path).GetCString(), &status)) != 0)
        return {};
    const auto size = static_cast<std::uint64_t>(status.st_size);
    // What was just written may still wait in the stream's buffer.
    return lastAccess == Access::Write ? std::max(size, GetPosition().value_or(0)) : size;
}

Result<FileTimes, File::Error> File::GetModificationTime() const {
    struct stat status;
    if (stat(SystemName(path).GetCString(), &status) != 0)
        return Error(Error::Query, "Error getting file time", path);
    return FileTimes{static_cast<std::int32_t>(status.st_atime), static_cast<std::int32_t>(status.st_mtime)};
}

File::Status File::Remove() {
    if (auto closed = Close(); !closed)
        return closed;
    if (std::remove(SystemName(path).GetCString()) != 0)
        return Error(Error::Remove, "Remove failed", path, errno);
    return {};
}

File::Status File::Rename(const FilePath& source, const FilePath& destination) {
    if (std::rename(SystemName(source).GetCString(), SystemName(destination).GetCString()) != 0)
        return Error(Error::Rename, "Rename failed", source, errno);
    return {};
}

bool File::Exists(const FilePath& path) { return access(SystemName(path).GetCString(), F_OK) == 0; }

Result<File::Bytes, File::Error> File::ReadWholeFile(const FilePath& path) {
    File file(path);
    if (auto opened = file.Open(OpenMode::Read); !opened)
        return opened.GetError();
    auto content = file.ReadAll();
    if (!content)
        return content;
    if (auto closed = file.Close(); !closed)
        return closed.GetError();
    return content;
}

File::Status File::Synchronize() {
    // Devices and pipes have nothing to wait for.
    if (std::fflush(stream) != 0 || (fsync(fileno(stream)) != 0 && errno != EINVAL))
        return Error(Error::Close, "Close failed", path, errno);
    return {};
}

File::Status File::WriteWholeFile(const FilePath& path, std::span<const std::uint8_t> content) {
    struct stat existing;
    const bool replaces = stat(SystemName(path).GetCString(), &existing) == 0;
    if (replaces && !S_ISREG(existing.st_mode)) { // a device or a pipe
        File file(path);
        const auto opened = file.Open(OpenMode::Write);
        return opened ? file.WriteAndClose(content) : opened;
    }
    const FilePath target = ResolveLink(path);
    if (replaces && access(SystemName(target).GetCString(), W_OK) != 0)
        return Error(Error::Open, "Error opening file", path, errno);

    File temporary(MakeTemporaryName(target));
    if (auto opened = temporary.Open(OpenMode::Write | OpenMode::Exclusive); !opened)
        return Error(Error::Open, "Error opening file", path, opened.GetError().GetSystemError());
    if (replaces)
        (void)fchmod(fileno(temporary.stream), existing.st_mode & 07777);

    Status status = temporary.WriteAndClose(content);
    if (status)
        status = Rename(temporary.path, target);
    if (!status) {
        (void)temporary.Remove();
        return status.GetError().ForPath(path);
    }
    RemoveForgottenFiles(target.GetParentFolder());
    return status;
}

File::Status File::WriteAndClose(std::span<const std::uint8_t> content) {
    constexpr std::size_t largestPart = 1u << 30;
    for (; !content.empty(); content = content.subspan(std::min(content.size(), largestPart))) {
        const auto count = static_cast<std::uint32_t>(std::min(content.size(), largestPart));
        if (auto written = Write(content.data(), count); !written)
            return written;
    }
    if (auto synchronized = Synchronize(); !synchronized)
        return synchronized;
    return Close();
}

File::Status File::WriteWholeFile(const FilePath& path, std::string_view content) {
    return WriteWholeFile(path,
                          std::span(reinterpret_cast<const std::uint8_t*>(content.data()), content.size()));
}

} // namespace Util
