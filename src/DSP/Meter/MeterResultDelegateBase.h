// What every source of meter results offers, whatever their type.
#pragma once

#include "Controller/KVCObject.h"
#include "VyxBase/Util/Signal.h"
#include "VyxBase/Util/Types.h"

#include <cstdint>
#include <vector>

namespace DSP::Meter {

class ResultBase;

// Results come in batches, in the order in which they were made, and are valid only during the call. A batch
// from another instance may be empty. [main thread]
class MeterResultDelegateBase : public Controller::KVCObject, public noncopyable {
public:
    // Results flow only while there are subscribers. Both return their new number. Hold a
    // MeterSubscriberSentry rather than calling these.
    virtual std::int32_t AddSubscriber() = 0;
    virtual std::int32_t RemoveSubscriber() = 0;

    Connectable<const std::vector<ResultBase*>&>& GetUntypedResultsSignal() { return untypedResults; }

    // Emitted while the source is still whole.
    Connectable<>& GetDestroyedSignal() { return destroyed; }

protected:
    // Call this first in the destructor of every concrete class.
    void AnnounceDestruction() { destroyed(); }

    Signal<const std::vector<ResultBase*>&> untypedResults;

private:
    Signal<> destroyed;
};

} // namespace DSP::Meter
