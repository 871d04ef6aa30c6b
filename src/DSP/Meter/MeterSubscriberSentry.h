// Subscribes to a source of meter results for as long as it lives.
#pragma once

#include "VyxBase/Util/Trackable.h"
#include "VyxBase/Util/Types.h"

namespace DSP::Meter {

class MeterResultDelegateBase;

// The source may be destroyed first. Make the sentry after connecting your own slots. [main thread]
class MeterSubscriberSentry : public Trackable, public noncopyable {
public:
    explicit MeterSubscriberSentry(MeterResultDelegateBase* resultProvider); // may be null
    ~MeterSubscriberSentry();

private:
    MeterResultDelegateBase* provider;
};

} // namespace DSP::Meter
