// Mirrors other instances' text parameters.
#pragma once

#include "IPC/RemoteKVC/Delegates.h"

namespace RemoteKVC {

// Keeps no state between calls. Each subscription made here owns its own mirror, so one object can
// serve several subscribed items.
class StringParamSubscriber final : public SubscriberDelegate {
public:
    Controller::KVCAny DecodeValue(BytesView value) override;
    Bytes EncodeValue(const Controller::KVCAny& value) override;
    std::shared_ptr<SubscriptionData>
    CreateSubscriptionData(std::shared_ptr<SubscriptionConnection> connection, BytesView metaData) override;
};

} // namespace RemoteKVC
