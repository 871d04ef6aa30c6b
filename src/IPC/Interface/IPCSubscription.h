// A typed hold on one item of another instance.
#pragma once

#include "DSP/Meter/MeterResultProvider.h"
#include "IPC/Meters/MeterResultTypes.h"
#include "IPC/RemoteKVC/Subscriber.h"

#include <variant>

namespace RemoteKVC {

// Not to be used after the interface that it was made with. [main thread]
class IPCSubscription : public noncopyable {
public:
    enum class Kind {
        String,
        Enum,
        Float,
        Bool,
        PowerSpectrum,
        SingleValue,
        Level,
        SimpleStereoLevel,
        DataStream,
    };

    struct Request {
        Kind kind;
        String kvcPath;
    };

    // The alternatives are those of Kind, in its order.
    using Item = std::variant<Controller::Param<String>*, Controller::EnumParam*, Controller::FloatParam*,
                              Controller::BoolParam*,
                              DSP::Meter::MeterResultProvider<DSP::Meter::PowerSpectrumResult>*,
                              DSP::Meter::MeterResultProvider<DSP::Meter::SingleValueResult>*,
                              DSP::Meter::MeterResultProvider<DSP::Meter::Level::LevelResult>*,
                              DSP::Meter::MeterResultProvider<MeterResults::SimpleStereoLevelResult>*,
                              DSP::Meter::MeterResultProvider<DSP::Meter::DataStreamResult>*>;

    // Empty when the item can't be had.
    static std::shared_ptr<IPCSubscription> subscribe(Subscriber& subscriber, const Util::VyxUUID& publisher,
                                                      const Request& request);

    IPCSubscription(Item mirror, Subscriber::SubscriptionHandle handle)
        : item(mirror), subscription(std::move(handle)) {}

    // The mirror of the item, or null when it is of another kind.
    template <typename Mirror>
    Mirror* Get() const {
        const auto* const held = std::get_if<Mirror*>(&item);
        return held ? *held : nullptr;
    }

private:
    const Item item;
    const Subscriber::SubscriptionHandle subscription;
};

} // namespace RemoteKVC
