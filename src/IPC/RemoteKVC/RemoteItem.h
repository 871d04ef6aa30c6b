// What a subscriber asks of publishers. Each request is answered, if at all, before it returns.
#pragma once

#include "IPC/MessageClientInterface.h"
#include "VyxBase/Util/VyxUUID.h"

#include <optional>

namespace RemoteKVC {

// One published item, and the way to it.
struct RemoteItem {
    IPC::MessageClientInterface* messageClient;
    Util::VyxUUID publisher;
    String kvcPath;
    String type;

    // The item's metadata.
    std::optional<IPC::Bytes> subscribe() const;
    void sendUnsubscribe() const;
    std::optional<IPC::Bytes> getRaw() const;
    // Whether the publisher has taken the value.
    bool setRaw(IPC::BytesView value) const;
};

} // namespace RemoteKVC
