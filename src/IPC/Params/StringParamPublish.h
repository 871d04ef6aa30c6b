// Serves an instance's text parameters.
#pragma once

#include "IPC/RemoteKVC/Delegates.h"

namespace RemoteKVC {

// Keeps no state: each call finds its parameter in the item it is given, and a subscription lives
// in the handle that the caller receives.
class StringParamPublish final : public PublishDelegate {
public:
    std::optional<Subscription> SubscribeWithCallback(const Controller::KVCAny& item,
                                                      ChangeCallback onChange) override;
    bool SetValue(const Controller::KVCAny& item, BytesView value) override;
    std::optional<Bytes> GetValue(const Controller::KVCAny& item) override;
};

} // namespace RemoteKVC
