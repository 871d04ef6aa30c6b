// Serves an instance's parameters of one kind.
#pragma once

#include "IPC/Params/ParamInfo.h"
#include "IPC/RemoteKVC/Delegates.h"

#include <cmath>

namespace RemoteKVC {

namespace RemoteParams_details {

// Recovers the parameter from the item by its exact type on each call, so an item of another kind
// gives a null pointer and the call ends with nothing or false. Info supplies the parameter type
// and the description that new subscribers receive.
template <typename Info>
class RemoteParamPublish final : public PublishDelegate {
public:
    std::optional<Subscription> SubscribeWithCallback(const Controller::KVCAny& item,
                                                      ChangeCallback onChange) override {
        auto* const param = Controller::GetKVCObject<Param>(item);
        if (!param)
            return {};
        // The connection is bound to the tracker, which is handed out as the subscription's
        // handle: destroying the handle ends the calls.
        const auto tracker = std::make_shared<Tracker>();
        param->GetValueSignal().Connect(
            *tracker, [onChange = std::move(onChange)](Value value) { onChange(EncodeValueBytes(value)); });
        return Subscription{tracker, Info::Describe(*param).Encode()};
    }

    bool SetValue(const Controller::KVCAny& item, BytesView bytes) override {
        auto* const param = Controller::GetKVCObject<Param>(item);
        const auto value = DecodeValueBytes<Value>(bytes);
        if (!param || IsNaN(value))
            return false;
        // True says that the value was handed to Set, not what the parameter has made of it.
        param->Set(value);
        return true;
    }

    std::optional<Bytes> GetValue(const Controller::KVCAny& item) override {
        const auto* const param = Controller::GetKVCObject<Param>(item);
        // The explicit optional gives the conditional a type that nullopt can convert to.
        return param ? std::optional(EncodeValueBytes(param->GetValue())) : std::nullopt;
    }

private:
    using Param = typename Info::Param;
    using Value = typename Param::ValueType;

    // NaN passes every range, and filters keep it for good.
    static bool IsNaN(Value value) {
        // Compiled for floating-point values only, as the other kinds have no NaN to look for.
        if constexpr (std::is_floating_point_v<Value>)
            return std::isnan(value);
        return false;
    }
};

} // namespace RemoteParams_details

using BoolParamPublish = RemoteParams_details::RemoteParamPublish<RemoteParams_details::BoolParamInfo>;
using FloatParamPublish = RemoteParams_details::RemoteParamPublish<RemoteParams_details::FloatParamInfo>;
using EnumParamPublish = RemoteParams_details::RemoteParamPublish<RemoteParams_details::EnumParamInfo>;

} // namespace RemoteKVC
