// Records that travel as MessagePack maps: one list of fields says how each is written and read.
#pragma once

#include "IPC/MessageClientInterface.h"
#include "VyxBase/Util/VyxUUID.h"

#include <msgpack.hpp>

#include <algorithm>
#include <array>
#include <bit>
#include <map>
#include <optional>
#include <string_view>
#include <tuple>
#include <vector>

namespace IPC {

// Ties a key of the map to the member that holds its value. The key is only a view, so its
// characters must outlive the field, as those of a string literal do.
template <typename Member, typename Record>
struct Field {
    std::string_view key;
    Member Record::* member;
};

// The fields in the order of writing; specialised for each record.
template <typename Record>
inline constexpr std::nullptr_t fieldsOf = nullptr;

// A type becomes a record when fieldsOf is specialised for it. The specialisation must be visible
// before the first use with that type, or the null default would be taken.
template <typename T>
concept IsRecord = !std::is_same_v<decltype(fieldsOf<T>), const std::nullptr_t>;

using Packer = msgpack::packer<msgpack::sbuffer>;

// How values of one type are written and read. Read throws for what is of another type or out of range.
template <typename T>
struct ValueCodec;

template <typename T>
    requires std::is_arithmetic_v<T>
struct ValueCodec<T> {
    static void Write(Packer& packer, T value) { packer.pack(value); }

    // The range check is that of as(): a stored 300 throws when T is an 8-bit integer, instead of
    // being cut.
    static void Read(const msgpack::object& object, T& value) { value = object.as<T>(); }
};

template <>
struct ValueCodec<float> {
    // Always as a float, while the packer makes integers of whole numbers.
    static void Write(Packer& packer, float value) {
        const auto bits = std::bit_cast<std::uint32_t>(value);
        // pack_bin_body appends bytes without a header, so marker and big-endian bits are put
        // together here: 1.0f becomes ca 3f 80 00 00.
        const char form[] = {char(0xca), char(bits >> 24), char(bits >> 16), char(bits >> 8), char(bits)};
        packer.pack_bin_body(form, sizeof form);
    }

    static void Read(const msgpack::object& object, float& value) { value = object.as<float>(); }
};

template <>
struct ValueCodec<String> {
    static void Write(Packer& packer, const String& value) { packer.pack(value.GetView()); }

    static void Read(const msgpack::object& object, String& value) {
        value = String(object.as<std::string>());
    }
};

template <>
struct ValueCodec<Bytes> {
    static void Write(Packer& packer, const Bytes& value) { packer.pack(value); }

    static void Read(const msgpack::object& object, Bytes& value) {
        // The view accepts strings as well as binary data. It points into the unpacked data, hence
        // the copy that follows.
        const auto text = object.as<std::string_view>();
        value.assign(text.begin(), text.end());
    }
};

template <>
struct ValueCodec<Util::VyxUUID> {
    static void Write(Packer& packer, const Util::VyxUUID& value) { packer.pack(value.bytes); }

    // Bytes that aren't a UUID give a new one, which nobody has.
    static void Read(const msgpack::object& object, Util::VyxUUID& value) {
        Bytes bytes;
        // An object that is neither string nor binary throws here, and so doesn't lead to a new
        // UUID.
        ValueCodec<Bytes>::Read(object, bytes);
        value = Util::VyxUUID::FromBytes(bytes);
    }
};

template <typename T>
struct ValueCodec<std::optional<T>> {
    static void Write(Packer& packer, const std::optional<T>& value) {
        if (value)
            ValueCodec<T>::Write(packer, *value);
        else
            packer.pack_nil();
    }

    static void Read(const msgpack::object& object, std::optional<T>& value) {
        // Emptied first, so nil leaves no value, and a present one is read into a fresh T instead
        // of over the former content.
        value.reset();
        if (!object.is_nil())
            ValueCodec<T>::Read(object, value.emplace());
    }
};

inline const msgpack::object_array& GetArray(const msgpack::object& object) {
    // The type must be checked before the union is read, as the other members of the union share
    // its memory.
    if (object.type != msgpack::type::ARRAY)
        throw msgpack::type_error();
    return object.via.array;
}

inline const msgpack::object_map& GetMap(const msgpack::object& object) {
    if (object.type != msgpack::type::MAP)
        throw msgpack::type_error();
    return object.via.map;
}

template <typename T, std::size_t size>
struct ValueCodec<std::array<T, size>> {
    static void Write(Packer& packer, const std::array<T, size>& values) {
        packer.pack_array(size);
        for (const T& value : values)
            ValueCodec<T>::Write(packer, value);
    }

    // The stored array may be shorter.
    static void Read(const msgpack::object& object, std::array<T, size>& values) {
        const auto& array = GetArray(object);
        // A longer array is refused, since its end would have no place. After a shorter one the
        // rest keeps its values: three stored elements for an array of five leave values[3] and
        // values[4] untouched.
        if (array.size > size)
            throw msgpack::type_error();
        for (std::size_t i = 0; i < array.size; ++i)
            ValueCodec<T>::Read(array.ptr[i], values[i]);
    }
};

template <typename T>
struct ValueCodec<std::vector<T>> {
    static void Write(Packer& packer, const std::vector<T>& values) {
        // The format counts elements in 32 bits. The library's check throws for more, where a
        // plain cast would write a wrong count.
        packer.pack_array(msgpack::checked_get_container_size(values.size()));
        for (const T& value : values)
            ValueCodec<T>::Write(packer, value);
    }

    static void Read(const msgpack::object& object, std::vector<T>& values) {
        const auto& array = GetArray(object);
        // Elements that already exist are read over, not made anew, so a record among them keeps
        // its members for missing keys.
        values.resize(array.size);
        for (std::size_t i = 0; i < array.size; ++i)
            ValueCodec<T>::Read(array.ptr[i], values[i]);
    }
};

template <typename T>
struct ValueCodec<std::map<std::uint32_t, T>> {
    static void Write(Packer& packer, const std::map<std::uint32_t, T>& values) {
        packer.pack_map(msgpack::checked_get_container_size(values.size()));
        for (const auto& [key, value] : values) {
            packer.pack(key);
            ValueCodec<T>::Write(packer, value);
        }
    }

    // Of equal keys, the last one counts.
    static void Read(const msgpack::object& object, std::map<std::uint32_t, T>& values) {
        const auto& map = GetMap(object);
        // Unlike the vector, the map starts empty and reads each value into a new T{}. If a value
        // or key throws, the entries before it remain.
        values.clear();
        for (std::size_t i = 0; i < map.size; ++i) {
            T value{};
            ValueCodec<T>::Read(map.ptr[i].val, value);
            values.insert_or_assign(map.ptr[i].key.as<std::uint32_t>(), std::move(value));
        }
    }
};

template <typename T>
    requires IsRecord<T>
struct ValueCodec<T> {
    static void Write(Packer& packer, const T& record) {
        // The header comes before the entries, so the count is taken from the tuple's size. It
        // must match the pairs written below, or a reader would lose its place.
        packer.pack_map(std::tuple_size_v<std::remove_const_t<decltype(fieldsOf<T>)>>);
        ForEachField([&](const auto& field) {
            packer.pack(field.key);
            ValueCodec<MemberOf<decltype(field)>>::Write(packer, record.*field.member);
        });
    }

    // Other keys are skipped. Fields whose key is missing stay as they are, but UUIDs become random.
    static void Read(const msgpack::object& object, T& record) {
        const auto& map = GetMap(object);
        ForEachField([&](const auto& field) {
            auto& member = record.*field.member;
            using Member = MemberOf<decltype(field)>;
            // The search goes from field to entry, so the stored order doesn't matter. A key that
            // is there with nil isn't missing: its codec gets the nil, which empties an optional
            // but throws for a number.
            if (const auto* const value = Find(map, field.key))
                ValueCodec<Member>::Read(*value, member);
            else if constexpr (std::is_same_v<Member, Util::VyxUUID>)
                member = Util::VyxUUID::MakeRandom();
        });
    }

private:
    // Applying the field's pointer to a T gives a reference to the member; without stripping it,
    // no codec would match.
    template <typename FieldReference>
    using MemberOf = std::remove_cvref_t<decltype(std::declval<T>().*std::declval<FieldReference>().member)>;

    template <typename Function>
    static void ForEachField(const Function& function) {
        // The comma fold runs from left to right, which is what makes the tuple's order the order
        // of writing.
        std::apply([&](const auto&... fields) { (function(fields), ...); }, fieldsOf<T>);
    }

    // The first entry with the key.
    static const msgpack::object* Find(const msgpack::object_map& map, std::string_view key) {
        // Keys of other types are passed over before the conversion, which would throw for an
        // integer key and spoil the whole record. The pointer returned goes into the map's own
        // entries, not into the span, so it outlives this call.
        const std::span entries(map.ptr, map.size);
        const auto found = std::ranges::find_if(entries, [key](const msgpack::object_kv& entry) {
            return (entry.key.type == msgpack::type::STR || entry.key.type == msgpack::type::BIN) &&
                   entry.key.as<std::string_view>() == key;
        });
        return found == entries.end() ? nullptr : &found->val;
    }
};

// Returns the bytes that the function writes.
template <typename Function>
Bytes Pack(const Function& write) {
    msgpack::sbuffer buffer;
    Packer packer(buffer);
    write(packer);
    // Copied out, as the buffer frees its memory on return.
    return Bytes(buffer.data(), buffer.data() + buffer.size());
}

template <typename T>
Bytes Encode(const T& value) {
    return Pack([&](Packer& packer) { ValueCodec<T>::Write(packer, value); });
}

// Reads the first object of the bytes with the function, which may throw. False for anything malformed.
template <typename Function>
bool ReadMsgpack(BytesView bytes, const Function& read) {
    // For example, a five-byte message whose header claims a million elements is refused at that
    // header.
    const msgpack::unpack_limit limit(bytes.size(), bytes.size()); // refuses counts that the bytes can't hold
    // Strings and binary data aren't copied but refer to the input, so the function must copy
    // whatever it keeps beyond the call.
    const auto refersToBytes = [](msgpack::type::object_type, std::size_t, void*) { return true; };
    try {
        const auto handle = msgpack::unpack(reinterpret_cast<const char*>(bytes.data()), bytes.size(),
                                            refersToBytes, nullptr, limit);
        // The handle owns the memory of the unpacked arrays and maps, so references to them end
        // with this block.
        read(handle.get());
        return true;
    } catch (const std::exception&) {
        // Errors thrown by the function end here too, such as a codec's type_error. By then it may
        // have filled its target in part.
        return false;
    }
}

template <typename T>
std::optional<T> Decode(BytesView bytes) {
    // Begins with T{}, so fields with missing keys have their defaults, apart from UUIDs. A value
    // half read at a failure is dropped.
    T value{};
    if (!ReadMsgpack(bytes, [&](const msgpack::object& object) { ValueCodec<T>::Read(object, value); }))
        return {};
    return value;
}

} // namespace IPC
