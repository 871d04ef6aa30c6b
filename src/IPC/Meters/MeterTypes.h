// Adds the types of meter results that instances exchange to publishers and subscribers.
#pragma once

namespace RemoteKVC {

class Publisher;
class Subscriber;

void registerMeterPublishTypes(Publisher& publisher);
void registerMeterSubscriberTypes(Subscriber& subscriber);

} // namespace RemoteKVC
