/*
 * Picks the MessagePack form for integers, text, binary data and container headers, and appends it
 * to one growing byte buffer. The methods try the forms from the smallest up and end in a single
 * byte, or in a marker with a big-endian number after it. An array or map header carries just a
 * count, and the writer doesn't track what follows, so the caller must write exactly that many
 * elements or pairs.
 */
#include "IPC/Codec/MsgpackWriter.h"

#include <limits>
#include <stdexcept>

namespace IPC {

namespace {

template <typename T>
constexpr bool Fits(std::uint64_t value) {
    return value <= std::numeric_limits<T>::max();
}

} // namespace

// Values below 128 are their own byte; 200 becomes cc c8, and 300 becomes cd 01 2c.
void MsgpackWriter::WriteUnsigned(std::uint64_t value) {
    if (value < 0x80)
        bytes.push_back(static_cast<std::uint8_t>(value));
    else if (Fits<std::uint8_t>(value))
        Append(0xcc, static_cast<std::uint8_t>(value));
    else if (Fits<std::uint16_t>(value))
        Append(0xcd, static_cast<std::uint16_t>(value));
    else if (Fits<std::uint32_t>(value))
        Append(0xce, static_cast<std::uint32_t>(value));
    else
        Append(0xcf, value);
}

void MsgpackWriter::WriteSigned(std::int64_t value) {
    // In two's complement the low bytes stay right when the pattern is cut: -5 becomes the single
    // byte fb, and -100 becomes d0 9c.
    const auto pattern = static_cast<std::uint64_t>(value);
    if (value >= 0)
        WriteUnsigned(pattern);
    else if (value >= -32)
        bytes.push_back(static_cast<std::uint8_t>(pattern));
    else if (value >= std::numeric_limits<std::int8_t>::min())
        Append(0xd0, static_cast<std::uint8_t>(pattern));
    else if (value >= std::numeric_limits<std::int16_t>::min())
        Append(0xd1, static_cast<std::uint16_t>(pattern));
    else if (value >= std::numeric_limits<std::int32_t>::min())
        Append(0xd2, static_cast<std::uint32_t>(pattern));
    else
        Append(0xd3, pattern);
}

void MsgpackWriter::WriteText(std::string_view text) {
    // Up to 31 bytes, the length shares a byte with the marker: a text of three bytes starts with
    // a3.
    if (text.size() < 32)
        bytes.push_back(static_cast<std::uint8_t>(0xa0 | text.size()));
    else if (Fits<std::uint8_t>(text.size()))
        Append(0xd9, static_cast<std::uint8_t>(text.size()));
    else
        WriteSize(text.size(), 0xda, 0xdb);
    AppendBytes(text.data(), text.size());
}

void MsgpackWriter::WriteBytes(BytesView value) {
    // Binary data has no one-byte header, so even an empty value takes c4 00.
    if (Fits<std::uint8_t>(value.size()))
        Append(0xc4, static_cast<std::uint8_t>(value.size()));
    else
        WriteSize(value.size(), 0xc5, 0xc6);
    AppendBytes(value.data(), value.size());
}

void MsgpackWriter::WriteArrayHeader(std::size_t size) {
    if (size < 16)
        bytes.push_back(static_cast<std::uint8_t>(0x90 | size));
    else
        WriteSize(size, 0xdc, 0xdd);
}

void MsgpackWriter::WriteMapHeader(std::size_t size) {
    if (size < 16)
        bytes.push_back(static_cast<std::uint8_t>(0x80 | size));
    else
        WriteSize(size, 0xde, 0xdf);
}

void MsgpackWriter::WriteSize(std::size_t size, std::uint8_t marker16, std::uint8_t marker32) {
    // Arrays and maps come here from 16 elements on, as they have no 8-bit count. A size beyond 32
    // bits throws before anything is appended, which leaves the buffer as it was.
    if (Fits<std::uint16_t>(size))
        Append(marker16, static_cast<std::uint16_t>(size));
    else if (Fits<std::uint32_t>(size))
        Append(marker32, static_cast<std::uint32_t>(size));
    else
        throw std::length_error("container size overflow");
}

void MsgpackWriter::AppendBytes(const void* data, std::size_t size) {
    const auto* const first = static_cast<const std::uint8_t*>(data);
    bytes.insert(bytes.end(), first, first + size);
}

} // namespace IPC
