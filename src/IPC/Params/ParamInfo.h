// What instances tell each other about parameters, and the bytes of their values.
#pragma once

#include "Controller/PersistentBoolParam.h"
#include "Controller/PersistentEnumParam.h"
#include "Controller/PersistentFloatParam.h"
#include "IPC/MessageClientInterface.h"

#include <cstring>
#include <map>

namespace RemoteKVC::RemoteParams_details {

// Each kind describes a parameter to those who mirror it, and makes the mirror's inner parameter from that.
// Decoding gives the values below for what it can't read.

struct BoolParamInfo {
    using Param = Controller::BoolParam;
    using Mirror = Controller::PersistentBoolParam;

    static BoolParamInfo Describe(const Param& param);
    static BoolParamInfo Decode(IPC::BytesView metaData);
    IPC::Bytes Encode() const;
    std::unique_ptr<Param> MakeParam(std::unique_ptr<Controller::ParamStorage<bool>> storage) const;

    bool defaultValue = false;
};

struct FloatParamInfo {
    using Param = Controller::FloatParam;
    using Mirror = Controller::PersistentFloatParam;

    static FloatParamInfo Describe(const Param& param);
    static FloatParamInfo Decode(IPC::BytesView metaData);
    IPC::Bytes Encode() const;
    std::unique_ptr<Param> MakeParam(std::unique_ptr<Controller::ParamStorage<float>> storage) const;

    float defaultValue = 0;
    value_range<float> range;
    String unit = "";
};

struct EnumParamInfo {
    using Param = Controller::EnumParam;
    using Mirror = Controller::PersistentEnumParam;

    static EnumParamInfo Describe(const Param& param);
    static EnumParamInfo Decode(IPC::BytesView metaData);
    IPC::Bytes Encode() const;
    std::unique_ptr<Param> MakeParam(std::unique_ptr<Controller::ParamStorage<unsigned>> storage) const;

    unsigned defaultValue = 0;
    std::map<std::uint32_t, String> labels;
};

// In the machine's byte order, which is little-endian.
template <typename T>
IPC::Bytes EncodeValueBytes(T value) {
    IPC::Bytes bytes(sizeof value);
    std::memcpy(bytes.data(), &value, sizeof value);
    return bytes;
}

// Too few bytes give 0.
template <typename T>
T DecodeValueBytes(IPC::BytesView bytes) {
    T value{};
    if (bytes.size() >= sizeof value)
        std::memcpy(&value, bytes.data(), sizeof value);
    return value;
}

template <>
inline bool DecodeValueBytes<bool>(IPC::BytesView bytes) {
    return !bytes.empty() && bytes.front() != 0;
}

} // namespace RemoteKVC::RemoteParams_details
