// Typed values in and out of a stream of bytes.
#pragma once

#include "VyxBase/Util/Exception.h"
#include "VyxBase/Util/Types.h"

#include <bit>
#include <concepts>
#include <cstdint>
#include <vector>

namespace Util {

namespace Exception {

class DataStreamIO : public ::Exception::Base {
public:
    using Base::Base;
    String GetDescription() const override;
};

} // namespace Exception

// Numbers and bools of up to eight bytes.
template <typename T>
concept StreamValue =
    (std::integral<T> || std::same_as<T, float> || std::same_as<T, double>) && sizeof(T) <= 8;

// Every failure throws DataStreamIO and leaves the stream usable, after the bytes that did move. [one thread]
class DataStream : noncopyable {
public:
    using Bytes = std::vector<std::uint8_t>;

    virtual ~DataStream() = default;

    std::endian GetByteOrder() const { return byteOrder; }

    void SetByteOrder(std::endian order) { byteOrder = order; }

    // Whether WriteString puts the length in front, which ReadString always expects.
    bool GetWriteStringLengths() const { return writesStringLengths; }

    void SetWriteStringLengths(bool write) { writesStringLengths = write; }

    template <StreamValue T>
    DataStream& operator>>(T& value);
    template <StreamValue T>
    DataStream& operator<<(T value);

    template <StreamValue T>
    T Read() {
        T value{};
        *this >> value;
        return value;
    }

    // Reads as many bytes as the vector holds.
    DataStream& operator>>(Bytes& bytes);
    DataStream& operator<<(const Bytes& bytes);
    // ReadString gives null for an empty text, drops what follows a zero byte and refuses more than 200000
    // bytes; WriteString takes any length.
    DataStream& ReadString(String& text);
    DataStream& WriteString(const String& text);
    void ReadBytes(std::uint32_t count, void* buffer);
    void WriteBytes(std::uint32_t count, const void* buffer);

    virtual bool IsAtEnd() const = 0; // only after a read past the end
    virtual std::int64_t GetPosition() const = 0;
    virtual std::uint64_t GetSize() const = 0;
    virtual void Seek(std::int64_t position) = 0;
    std::uint64_t GetBytesRemaining() const;

    void Skip(std::uint32_t count) { Seek(GetPosition() + count); }

protected:
    // What went wrong, or null. The count is never 0.
    virtual String TryRead(void* buffer, std::uint32_t count) = 0;
    virtual String TryWrite(const void* buffer, std::uint32_t count) = 0;

private:
    void ReadReordered(void* value, std::uint32_t width, String (*describe)(const void*));
    void WriteReordered(const void* value, std::uint32_t width, String (*describe)(const void*));

    template <StreamValue T>
    static String Describe(const void* value);

    std::endian byteOrder = std::endian::little;
    bool writesStringLengths = true;
};

template <StreamValue T>
DataStream& DataStream::operator>>(T& value) {
    if constexpr (std::same_as<T, bool>)
        value = Read<std::uint8_t>() != 0;
    else
        ReadReordered(&value, sizeof(T), &Describe<T>);
    return *this;
}

template <StreamValue T>
DataStream& DataStream::operator<<(T value) {
    WriteReordered(&value, sizeof(T), &Describe<T>);
    return *this;
}

template <StreamValue T>
String DataStream::Describe(const void* address) {
    const T value = *static_cast<const T*>(address);
    if constexpr (std::same_as<T, char>)
        return String(std::string(1, value));
    else if constexpr (std::floating_point<T>)
        return String::FromDouble(value);
    else if constexpr (std::signed_integral<T>)
        return String::FromInt64(value);
    else
        return String::FromUInt64(value);
}

} // namespace Util
