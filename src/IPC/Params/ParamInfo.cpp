/*
 * Describes bool, float and enum parameters as bytes, and builds from such a description the
 * parameter that a mirror works with. Describe and Encode run on the side that owns the parameter,
 * Decode and MakeParam on the side that mirrors it. A bool's description is a single raw value,
 * the others are msgpack arrays whose order of elements has to match between Encode and Decode.
 */
#include "IPC/Params/ParamInfo.h"

#include "IPC/Codec/Record.h"
#include "IPC/Params/InternalEnumParam.h"
#include "IPC/Params/InternalFloatParam.h"

namespace RemoteKVC::RemoteParams_details {

using IPC::BytesView;
using IPC::ValueCodec;

namespace {

// The values are written in the order of the arguments, which is the order the reader expects.
template <typename... Ts>
IPC::Bytes PackElements(const Ts&... values) {
    return IPC::Pack([&](IPC::Packer& packer) {
        packer.pack_array(sizeof...(Ts));
        (ValueCodec<Ts>::Write(packer, values), ...);
    });
}

// Reads the elements of an array, as far as it has any.
template <typename... Ts>
bool ReadElements(const msgpack::object& object, Ts&... values) {
    const auto& array = IPC::GetArray(object);
    // The fold runs from left to right, so elements go to the values in order. For two values, an
    // array of one sets the first, leaves the second as it was and gives false; an array of three
    // sets both and gives false too.
    std::uint32_t index = 0;
    (..., (index < array.size ? ValueCodec<Ts>::Read(array.ptr[index++], values) : void()));
    return array.size == sizeof...(Ts);
}

} // namespace

BoolParamInfo BoolParamInfo::Describe(const Param& param) { return {param.GetDefault()}; }

BoolParamInfo BoolParamInfo::Decode(BytesView metaData) { return {DecodeValueBytes<bool>(metaData)}; }

IPC::Bytes BoolParamInfo::Encode() const { return EncodeValueBytes(defaultValue); }

std::unique_ptr<Controller::BoolParam>
BoolParamInfo::MakeParam(std::unique_ptr<Controller::ParamStorage<bool>> storage) const {
    auto param = std::make_unique<Param>(std::move(storage));
    param->SetDefault(defaultValue);
    return param;
}

FloatParamInfo FloatParamInfo::Describe(const Param& param) {
    return {param.GetDefault(), param.GetRange(), param.GetLabel()};
}

FloatParamInfo FloatParamInfo::Decode(BytesView metaData) {
    FloatParamInfo info;
    const bool isValid = IPC::ReadMsgpack(metaData, [&](const msgpack::object& object) {
        const auto& array = IPC::GetArray(object);
        if (array.size > 0)
            ValueCodec<float>::Read(array.ptr[0], info.defaultValue);
        // Older or shorter arrays may lack the range, but one that is there needs exactly two
        // elements, so that a minimum is never paired with a default maximum.
        if (array.size > 1 && !ReadElements(array.ptr[1], info.range.minimum, info.range.maximum))
            throw msgpack::type_error();
        if (array.size > 2)
            ValueCodec<String>::Read(array.ptr[2], info.unit);
    });
    // All or nothing: an unreadable unit also discards the default value and range read before it.
    return isValid ? info : FloatParamInfo();
}

IPC::Bytes FloatParamInfo::Encode() const {
    // The range is an array within the array: default, then minimum and maximum, then unit.
    return PackElements(defaultValue, std::array{range.minimum, range.maximum}, unit);
}

std::unique_ptr<Controller::FloatParam>
FloatParamInfo::MakeParam(std::unique_ptr<Controller::ParamStorage<float>> storage) const {
    auto param = std::make_unique<InternalFloatParam>(std::move(storage), unit);
    param->SetDefault(defaultValue);
    param->SetRange(range);
    return param;
}

EnumParamInfo EnumParamInfo::Describe(const Param& param) {
    EnumParamInfo info{param.GetDefault(), {}};
    const auto range = param.GetRange();
    // The index is wider than the range's type: with a maximum of 4294967295, a 32-bit index would
    // wrap to 0 and the loop would never end.
    for (std::uint64_t index = range.minimum; index <= range.maximum; ++index) {
        const auto value = static_cast<unsigned>(index);
        info.labels.emplace_hint(info.labels.end(), value, param.GetValueName(value));
    }
    return info;
}

EnumParamInfo EnumParamInfo::Decode(BytesView metaData) {
    EnumParamInfo info;
    const bool isValid = IPC::ReadMsgpack(metaData, [&](const msgpack::object& object) {
        // The result is ignored on purpose of leniency: an array with only the default value is
        // accepted and leaves the labels empty.
        ReadElements(object, info.defaultValue, info.labels);
    });
    return isValid ? info : EnumParamInfo();
}

IPC::Bytes EnumParamInfo::Encode() const { return PackElements(defaultValue, labels); }

std::unique_ptr<Controller::EnumParam>
EnumParamInfo::MakeParam(std::unique_ptr<Controller::ParamStorage<unsigned>> storage) const {
    // The constructor sets the range from the labels, so only the default is left to set.
    auto param = std::make_unique<InternalEnumParam>(std::move(storage), labels);
    param->SetDefault(defaultValue);
    return param;
}

} // namespace RemoteKVC::RemoteParams_details
