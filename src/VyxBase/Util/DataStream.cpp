/*
 * Moves numbers, texts and raw bytes through the TryRead and TryWrite of a derived stream, and
 * turns the problem text they return into an exception. Numbers pass through a small buffer, where
 * their bytes are reversed if the stream's order differs from the machine's. Texts and byte blocks
 * keep their order, though a text's length is written as a number and follows the stream's.
 */
#include "VyxBase/Util/DataStream.h"

#include <algorithm>
#include <array>
#include <cstring>

namespace Util {

namespace {

constexpr std::uint32_t longestString = 200'000;

[[noreturn]] void Throw(const String& message, int line) {
    throw Exception::DataStreamIO(message, "VyxBase/Util/FileStream", line);
}

void Copy(void* destination, const void* source, std::uint32_t width, bool reversed) {
    const auto* from = static_cast<const std::uint8_t*>(source);
    auto* to = static_cast<std::uint8_t*>(destination);
    if (reversed)
        std::reverse_copy(from, from + width, to);
    else
        std::copy(from, from + width, to);
}

String ToText(std::size_t number) { return String::FromUInt64(number); }

} // namespace

String Exception::DataStreamIO::GetDescription() const { return Base::GetDescription() + "\nDataStreamIO\n"; }

void DataStream::ReadReordered(void* value, std::uint32_t width, String (*describe)(const void*)) {
    // Eight bytes hold the widest type that StreamValue admits. The caller's value is set only
    // after a successful read, so the error message describes what it held before.
    std::array<std::uint8_t, 8> bytes;
    if (const String problem = TryRead(bytes.data(), width); !problem.IsNull())
        Throw(String("Can't extract %1: %2").Arg(describe(value)).Arg(problem), __LINE__);
    Copy(value, bytes.data(), width, byteOrder != std::endian::native);
}

void DataStream::WriteReordered(const void* value, std::uint32_t width, String (*describe)(const void*)) {
    std::array<std::uint8_t, 8> bytes;
    Copy(bytes.data(), value, width, byteOrder != std::endian::native);
    if (const String problem = TryWrite(bytes.data(), width); !problem.IsNull())
        Throw(String("Can't insert %1: %2").Arg(describe(value)).Arg(problem), __LINE__);
}

DataStream& DataStream::ReadString(String& text) {
    const auto length = Read<std::uint32_t>();
    // Checked before the allocation, so that a damaged length can't demand up to 4 GiB.
    if (length > longestString)
        Throw(String("Improbable string length %1").Arg(ToText(length)), __LINE__);
    if (length == 0) {
        text = String();
        return *this;
    }
    std::string bytes(length, '\0');
    if (const String problem = TryRead(bytes.data(), length); !problem.IsNull())
        Throw(String("Can't extract string: %2").Arg(problem), __LINE__);
    // Cuts the text at its first zero byte, though all the bytes have been consumed: length 3 with
    // a, b and 0 gives ab.
    bytes.resize(std::strlen(bytes.c_str()));
    text = String(std::move(bytes));
    return *this;
}

DataStream& DataStream::WriteString(const String& text) {
    const auto length = text.GetLength();
    // Without the length, ReadString can't read the text back, and the reader must know its size
    // by other means. An empty text still writes a length of 0.
    if (writesStringLengths)
        *this << std::uint32_t(length);
    if (length == 0)
        return *this;
    if (const String problem = TryWrite(text.GetCString(), length); !problem.IsNull())
        Throw(String("Can't insert %1: %2").Arg(text).Arg(problem), __LINE__);
    return *this;
}

DataStream& DataStream::operator>>(Bytes& bytes) {
    if (bytes.empty())
        return *this;
    const String problem = TryRead(bytes.data(), static_cast<std::uint32_t>(bytes.size()));
    if (!problem.IsNull())
        Throw(String("Can't extract %1 bytes: %2").Arg(ToText(bytes.size())).Arg(problem), __LINE__);
    return *this;
}

DataStream& DataStream::operator<<(const Bytes& bytes) {
    if (bytes.empty())
        return *this;
    const String problem = TryWrite(bytes.data(), static_cast<std::uint32_t>(bytes.size()));
    if (!problem.IsNull())
        Throw(String("Can't insert %1 bytes: %2").Arg(ToText(bytes.size())).Arg(problem), __LINE__);
    return *this;
}

void DataStream::ReadBytes(std::uint32_t count, void* buffer) {
    // Keeps the promise made to TryRead that its count is never 0.
    if (count == 0)
        return;
    if (const String problem = TryRead(buffer, count); !problem.IsNull())
        Throw(String("Can't read %1 bytes: %2").Arg(ToText(count)).Arg(problem), __LINE__);
}

void DataStream::WriteBytes(std::uint32_t count, const void* buffer) {
    if (count == 0)
        return;
    if (const String problem = TryWrite(buffer, count); !problem.IsNull())
        Throw(String("Can't write %1 bytes: %2").Arg(ToText(count)).Arg(problem), __LINE__);
}

// A position past the end gives 0 instead of wrapping around: with size 10 and position 12, the
// smaller value 10 is subtracted.
std::uint64_t DataStream::GetBytesRemaining() const {
    const std::uint64_t size = GetSize();
    return size - std::min<std::uint64_t>(size, GetPosition());
}

} // namespace Util
