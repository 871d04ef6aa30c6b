/*
 * Asks all publishers for their UUIDs and collects the answers that arrive while Send is running.
 */
#include "IPC/RemoteKVC/ConnectedPublishers.h"

#include "IPC/RemoteKVC/Messages.h"
#include "VyxBase/Util/DestructorObserver.h"

namespace RemoteKVC {

std::map<Util::VyxUUID, IPC::ClientID>
GetConnectedPublisherUUIDs(IPC::MessageClientInterface& messageClient) {
    std::map<Util::VyxUUID, IPC::ClientID> publishers;
    // Declared before the handler's owner, and so destroyed after it: postponed reactions run once
    // the handler, which refers to local variables, is gone.
    const IPC::Reactions::Request request(messageClient.GetReactions());
    DestructorObserver duringRequest;
    HandleMessage<UUIDMsg>(
        messageClient, MessageName::uuid, duringRequest,
        [&](const UUIDMsg& answer, IPC::ClientID sender) { publishers.emplace(answer.uuid, sender); });
    messageClient.Send(MessageName::requestUUIDs, IPC::BytesView());
    return publishers;
}

} // namespace RemoteKVC
