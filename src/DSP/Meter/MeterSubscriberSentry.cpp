// The two ends of a subscription.
#include "DSP/Meter/MeterSubscriberSentry.h"

#include "DSP/Meter/MeterResultDelegateBase.h"

namespace DSP::Meter {

// Adds one subscriber to the source and takes it back at the end, unless the source's destroyed
// signal has cleared the pointer first, so a source that is gone is not called.
MeterSubscriberSentry::MeterSubscriberSentry(MeterResultDelegateBase* resultProvider)
    : provider(resultProvider) {
    if (!provider)
        return;
    provider->AddSubscriber();
    provider->GetDestroyedSignal().Connect(*this, [this] { provider = nullptr; });
}

MeterSubscriberSentry::~MeterSubscriberSentry() {
    if (provider)
        provider->RemoveSubscriber();
}

} // namespace DSP::Meter
