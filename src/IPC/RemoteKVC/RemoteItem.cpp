/*
 * Sends requests about a single remote item and gathers the answers in local variables. Exchange
 * installs a handler for the time of one request; subscribe, getRaw and setRaw differ in their
 * messages and in the answers they accept. Without an accepted answer they return what they
 * started with, nothing or false. Unsubscribing only sends.
 */
#include "IPC/RemoteKVC/RemoteItem.h"

#include "IPC/RemoteKVC/Messages.h"
#include "VyxBase/Util/DestructorObserver.h"

namespace RemoteKVC {

namespace {

// Hands the function every answer about the item that arrives during the request.
template <typename Answer, typename Request, typename Function>
void Exchange(const RemoteItem& item, const char* requestName, const Request& request, const char* answerName,
              const Function& onAnswer) {
    // Declared before the handler's owner and so destroyed after it: the handler is gone before
    // the request counts as finished.
    const IPC::Reactions::Request underWay(item.messageClient->GetReactions());
    // The handler refers to locals of the caller, so it must not outlive this call.
    DestructorObserver duringRequest;
    HandleMessage<Answer>(*item.messageClient, answerName, duringRequest,
                          [&](const Answer& answer, IPC::ClientID) {
                              if (answer.publisherUUID == item.publisher && answer.kvcPath == item.kvcPath)
                                  onAnswer(answer);
                          });
    SendMessage(*item.messageClient, requestName, request);
}

} // namespace

std::optional<IPC::Bytes> RemoteItem::subscribe() const {
    std::optional<IPC::Bytes> metaData;
    Exchange<SubscribeResultMsg>(*this, MessageName::subscribe, SubscribeMsg{publisher, kvcPath, type},
                                 MessageName::subscribeResult, [&](const SubscribeResultMsg& answer) {
                                     // Another subscriber's result for the same item must not pass
                                     // for this one's.
                                     if (answer.success && answer.subscriberID == messageClient->GetID())
                                         metaData = answer.subscriptionMetaData;
                                 });
    return metaData;
}

void RemoteItem::sendUnsubscribe() const {
    SendMessage(*messageClient, MessageName::unsubscribe, SubscribeMsg{publisher, kvcPath, type});
}

std::optional<IPC::Bytes> RemoteItem::getRaw() const {
    std::optional<IPC::Bytes> value;
    Exchange<GotValueMsg>(*this, MessageName::get, SubscribeMsg{publisher, kvcPath, type}, MessageName::got,
                          [&](const GotValueMsg& answer) {
                              // Not filtered by subscriber: of several successful answers the last
                              // one counts, and a failed one doesn't erase it.
                              if (answer.success)
                                  value = answer.value;
                          });
    return value;
}

bool RemoteItem::setRaw(IPC::BytesView value) const {
    // Here the last answer decides, even if it is a refusal.
    bool success = false;
    Exchange<SetValueResultMsg>(*this, MessageName::set,
                                SetValueMsg{publisher, kvcPath, IPC::Bytes(value.begin(), value.end()), type},
                                MessageName::setResult,
                                [&](const SetValueResultMsg& answer) { success = answer.success; });
    return success;
}

} // namespace RemoteKVC
