// Writes MessagePack, each value in its shortest form, but floats always as 32-bit floats.
#pragma once

#include "IPC/MessageClientInterface.h"

#include <bit>
#include <string_view>

namespace IPC {

// Throws std::length_error for what the format can't hold.
class MsgpackWriter {
public:
    void WriteNil() { bytes.push_back(0xc0); }

    void WriteBool(bool value) { bytes.push_back(value ? 0xc3 : 0xc2); }

    void WriteUnsigned(std::uint64_t value);
    void WriteSigned(std::int64_t value);

    void WriteFloat(float value) { Append<std::uint32_t>(0xca, std::bit_cast<std::uint32_t>(value)); }

    void WriteText(std::string_view text);
    void WriteBytes(BytesView value);

    // The elements follow, of a map each key before its value.
    void WriteArrayHeader(std::size_t size);
    void WriteMapHeader(std::size_t size);

    Bytes Take() { return std::move(bytes); }

private:
    // Big-endian, after its marker.
    template <typename T>
    void Append(std::uint8_t marker, T value) {
        std::uint8_t form[1 + sizeof value];
        form[0] = marker;
        for (std::size_t i = sizeof value; i > 0; --i, value = static_cast<T>(value >> 4 >> 4))
            form[i] = static_cast<std::uint8_t>(value);
        bytes.insert(bytes.end(), std::begin(form), std::end(form));
    }

    void WriteSize(std::size_t size, std::uint8_t marker16, std::uint8_t marker32);
    void AppendBytes(const void* data, std::size_t size);

    Bytes bytes;
};

} // namespace IPC
