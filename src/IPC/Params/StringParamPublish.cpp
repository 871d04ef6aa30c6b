/*
 * Subscribes to, writes or reads the text parameter behind an item, with EncodeString and
 * DecodeString between its value and the bytes. Each method looks the parameter up anew and
 * reports failure when the item holds something else.
 */
#include "IPC/Params/StringParamPublish.h"

#include "Controller/Param.h"
#include "IPC/Params/StringValue.h"

namespace RemoteKVC {

using StringParam = Controller::Param<String>;

std::optional<PublishDelegate::Subscription>
StringParamPublish::SubscribeWithCallback(const Controller::KVCAny& item, ChangeCallback onChange) {
    auto* const param = Controller::GetKVCObject<StringParam>(item);
    if (!param)
        return {};
    const auto tracker = std::make_shared<Tracker>();
    param->GetValueSignal().Connect(
        *tracker, [onChange = std::move(onChange)](const String& value) { onChange(EncodeString(value)); });
    // The metadata stays empty because the subscriber's side ignores it for text.
    return Subscription{tracker, {}};
}

bool StringParamPublish::SetValue(const Controller::KVCAny& item, BytesView value) {
    auto* const param = Controller::GetKVCObject<StringParam>(item);
    if (param)
        param->Set(DecodeString(value));
    // Tells whether the item was a text parameter, not whether its value changed.
    return param != nullptr;
}

std::optional<Bytes> StringParamPublish::GetValue(const Controller::KVCAny& item) {
    const auto* const param = Controller::GetKVCObject<StringParam>(item);
    return param ? std::optional(EncodeString(param->GetValue())) : std::nullopt;
}

} // namespace RemoteKVC
