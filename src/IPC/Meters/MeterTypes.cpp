/*
 * Ties each exchanged result type to the name it is registered under, and adds a delegate for it
 * to a publisher or a subscriber. Both registrations walk the same list, so the two sides can't
 * disagree on a name.
 */
#include "IPC/Meters/MeterTypes.h"

#include "DSP/Meter/DataStreamResult.h"
#include "DSP/Meter/LevelResult.h"
#include "DSP/Meter/PowerSpectrumResult.h"
#include "DSP/Meter/SimpleStereoLevelResult.h"
#include "DSP/Meter/SingleValueResult.h"
#include "IPC/Meters/MeterPublish.h"
#include "IPC/Meters/MeterSubscriber.h"
#include "IPC/RemoteKVC/Publisher.h"
#include "IPC/RemoteKVC/Subscriber.h"

namespace RemoteKVC {

namespace {

// Carries the result type as a template argument, from which the generic lambdas below deduce
// Result.
template <typename Result>
struct MeterType {
    using ResultType = Result;
    const char* name;
};

// Calls the function with a different type each time, so it has to be generic. A type added here
// also needs its METER_RESULT line in the codec, or linking fails.
template <typename Function>
void ForEachMeterType(const Function& function) {
    function(MeterType<DSP::Meter::PowerSpectrumResult>{"PowerSpectrumResult"});
    function(MeterType<DSP::Meter::SingleValueResult>{"SingleValueResult"});
    function(MeterType<DSP::Meter::Level::LevelResult>{"LevelResult"});
    function(MeterType<MeterResults::SimpleStereoLevelResult>{"SimpleStereoLevelResult"});
    function(MeterType<DSP::Meter::DataStreamResult>{"DataStreamResult"});
}

} // namespace

void registerMeterPublishTypes(Publisher& publisher) {
    ForEachMeterType([&publisher]<typename Result>(MeterType<Result> type) {
        publisher.AddPublishDelegate(type.name, std::make_shared<MeterPublish<Result>>());
    });
}

void registerMeterSubscriberTypes(Subscriber& subscriber) {
    ForEachMeterType([&subscriber]<typename Result>(MeterType<Result> type) {
        // Registered under the provider interface, from which RemoteMeterResultProvider derives,
        // so consumers needn't know that a stream is remote.
        subscriber.registerDelegate(type.name, std::make_shared<MeterSubscriber<Result>>(),
                                    typeid(DSP::Meter::MeterResultProvider<Result>));
    });
}

} // namespace RemoteKVC
