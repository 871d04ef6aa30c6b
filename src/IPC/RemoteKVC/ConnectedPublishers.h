// Finds the other instances' publishers.
#pragma once

#include "IPC/MessageClientInterface.h"
#include "VyxBase/Util/VyxUUID.h"

#include <map>

namespace RemoteKVC {

// The other instances' publishers that answer at once, each with the client it speaks through.
std::map<Util::VyxUUID, IPC::ClientID> GetConnectedPublisherUUIDs(IPC::MessageClientInterface& messageClient);

} // namespace RemoteKVC
