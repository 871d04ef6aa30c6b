// Binds a consumer of meter results to the providers it takes them from.
#pragma once

#include "DSP/Meter/MeterResultProvider.h"
#include "DSP/Meter/MeterSubscriberSentry.h"

#include <algorithm>
#include <functional>
#include <memory>
#include <vector>

namespace DSP::Meter {

// Providers may be destroyed first. Derived classes add what views need besides: where they are shown, and
// what their layouts name. [main thread]
template <typename T>
class MeterResultBinding : public noncopyable {
public:
    using Provider = MeterResultProvider<T>;
    using Handler = std::function<void(const std::vector<T*>&)>;

    // Called with every batch that has results. They are valid only during the call.
    explicit MeterResultBinding(Handler handler) : onResults(std::move(handler)) {}

    virtual ~MeterResultBinding() = default;

    // Replaces all former providers; null for none.
    void AddResultProvider(Provider* provider) { SetResultProviders({provider}); }

protected:
    // Null where a provider has been destroyed.
    const std::vector<Provider*>& GetResultProviders() const { return providers; }

    void SetResultProviders(std::vector<Provider*> newProviders) {
        Unsubscribe();
        providers = std::move(newProviders);
        WatchProviders();
        Subscribe();
        OnResultProvidersChanged(providers);
    }

    void Subscribe() {
        if (subscriptions || !MaySubscribe())
            return;
        subscriptions = std::make_unique<Subscriptions>();
        for (Provider* const provider : providers) {
            if (!provider)
                continue;
            provider->GetResultsSignal().Connect(subscriptions->tracker,
                                                 [this](const std::vector<T*>& batch) {
                                                     if (!batch.empty())
                                                         onResults(batch);
                                                 });
            provider->GetPropertiesChangedSignal().Connect(
                subscriptions->tracker, [this] { SetResultProviders(std::vector(providers)); });
            subscriptions->sentries.push_back(std::make_unique<MeterSubscriberSentry>(provider));
        }
    }

    void Unsubscribe() { subscriptions.reset(); }

    // Whether anybody looks at the results.
    virtual bool MaySubscribe() const { return true; }

    virtual void OnResultProvidersChanged(std::vector<Provider*>) {}

private:
    struct Subscriptions {
        Tracker tracker;
        std::vector<std::unique_ptr<MeterSubscriberSentry>> sentries;
    };

    void WatchProviders() {
        destructionTracker = std::make_unique<Tracker>();
        for (Provider* const provider : providers)
            if (provider)
                provider->GetDestroyedSignal().Connect(*destructionTracker, [this, provider] {
                    std::replace(providers.begin(), providers.end(), provider,
                                 static_cast<Provider*>(nullptr));
                });
    }

    const Handler onResults;
    std::vector<Provider*> providers;
    std::unique_ptr<Tracker> destructionTracker;
    std::unique_ptr<Subscriptions> subscriptions; // while subscribed
};

} // namespace DSP::Meter
