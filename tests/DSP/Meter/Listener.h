// Subscribes to one stream of a meter and keeps what comes.
#pragma once

#include "DSP/Element/Element.h"
#include "DSP/Meter/MeterResultProvider.h"
#include "DSP/Meter/MeterSubscriberSentry.h"
#include "VyxBase/Util/Trackable.h"

#include <vector>

template <typename Result>
class Listener {
public:
    using Provider = DSP::Meter::MeterResultProvider<Result>;

    // Throws if the stream isn't in the map or gives another type of result, since neither at nor
    // the cast to a reference can return null.
    Listener(const DSP::Element& element, const char* stream)
        : Listener(dynamic_cast<Provider&>(*element.GetNameMap().at(stream))) {}

    // Connects before the sentry gets the provider, so that a batch sent from then on isn't
    // missed.
    explicit Listener(Provider& provider)
        : connection(provider.GetResultsSignal().Connect(tracker,
                                                         [this](const std::vector<Result*>& batch) {
                                                             for (const auto* result : batch)
                                                                 results.push_back(*result);
                                                         })),
          sentry(&provider) {}

    // Declared first, so it outlives the connection whose callback writes to it.
    std::vector<Result> results;

private:
    Tracker tracker;
    Connection connection;
    DSP::Meter::MeterSubscriberSentry sentry;
};
