#include "VyxBase/Util/FileStream.h"

namespace Util {

namespace {

String GetProblem(const File::Status& status) {
    return status ? String() : status.GetError().GetDescription();
}

void ThrowUnlessOk(const File::Status& status, const String& message, int line) {
    if (!status)
        throw Exception::DataStreamIO(message.Arg(GetProblem(status)), "VyxBase/Util/FileStream", line);
}

} // namespace

FileStream::FileStream(const FilePath& path, File::OpenMode mode) : file(path) {
    ThrowUnlessOk(file.Open(mode), "Can't open file: %1", __LINE__);
}

void FileStream::Close() { ThrowUnlessOk(file.Close(), "Can't close file: %1", __LINE__); }

std::int64_t FileStream::GetPosition() const {
    return static_cast<std::int64_t>(file.GetPosition().value_or(0));
}

std::uint64_t FileStream::GetSize() const { return file.GetSize().value_or(0); }

void FileStream::Seek(std::int64_t position) {
    const auto target = static_cast<std::uint64_t>(position);
    ThrowUnlessOk(file.Seek(target), String("Can't seek to %1: %2").Arg(String::FromUInt64(target)),
                  __LINE__);
}

String FileStream::TryRead(void* buffer, std::uint32_t count) { return GetProblem(file.Read(buffer, count)); }

String FileStream::TryWrite(const void* buffer, std::uint32_t count) {
    return GetProblem(file.Write(buffer, count));
}

} // namespace Util
