/*
 * Turns a request into a typed hold on an item of another instance. The kind selects a function
 * from a table built at compile time; that function subscribes, finds the mirror in the subscriber
 * and returns it together with the subscription handle.
 */
#include "IPC/Interface/IPCSubscription.h"

#include "Controller/BoolParam.h"
#include "Controller/EnumParam.h"
#include "Controller/FloatParam.h"

#include <array>

namespace RemoteKVC {

namespace {

template <typename Mirror>
std::shared_ptr<IPCSubscription> SubscribeAs(Subscriber& subscriber, const Util::VyxUUID& publisher,
                                             const String& kvcPath) {
    auto handle = subscriber.subscribeToRemote(publisher, kvcPath, typeid(Mirror));
    if (!handle)
        return {};
    // The subscriber's key path is the UUID, a dot and the item's own path.
    const String key = String("%1.%2").Arg(publisher.ToString()).Arg(kvcPath);
    auto* const mirror = Controller::GetKVCObject<Mirror>(subscriber.ValueForKeyPath(key.GetView()));
    // Without a mirror of this type, the handle is dropped on return.
    return mirror ? std::make_shared<IPCSubscription>(mirror, std::move(handle)) : nullptr;
}

using SubscribeFunction = std::shared_ptr<IPCSubscription>(Subscriber&, const Util::VyxUUID&, const String&);

// One for each alternative of an item, in their order.
template <typename... Mirrors>
constexpr auto MakeFunctions(std::type_identity<std::variant<Mirrors*...>>) {
    return std::array<SubscribeFunction*, sizeof...(Mirrors)>{&SubscribeAs<Mirrors>...};
}

// Entry i serves alternative i of Item: Kind::Float has the value 2 and so gets the FloatParam
// function.
constexpr auto subscribeFunctions = MakeFunctions(std::type_identity<IPCSubscription::Item>());

} // namespace

std::shared_ptr<IPCSubscription>
IPCSubscription::subscribe(Subscriber& subscriber, const Util::VyxUUID& publisher, const Request& request) {
    // A negative kind becomes a huge index, so the one comparison below covers both ends.
    const auto index = static_cast<std::size_t>(request.kind);
    return index < subscribeFunctions.size()
               ? subscribeFunctions[index](subscriber, publisher, request.kvcPath)
               : nullptr;
}

} // namespace RemoteKVC
