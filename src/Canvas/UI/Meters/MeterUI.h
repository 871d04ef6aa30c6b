// Binds a view to the meters whose results it shows, by key paths that its layout names.
#pragma once

#include "Canvas/UI/EffectiveVisibilityWatcher.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Window.h"
#include "DSP/Meter/MeterResultBinding.h"
#include "VyxBase/Util/Types.h"

#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <utility>
#include <vector>

namespace UI {

// For each provider name the window gets the property "<name> Result Delegate". Results are valid only during
// the call. Without a window, providers are set by AddResultProvider. [main thread]
template <typename T>
class MeterUI : public DSP::Meter::MeterResultBinding<T> {
public:
    using Base = DSP::Meter::MeterResultBinding<T>;
    using typename Base::Provider;
    using Batch = std::vector<T*>;
    using Channel = checked_value<unsigned>; // which one of several; never set here
    using ResultHandler = std::function<void(const Batch&, Channel)>;

    enum class StorageMode : std::uint32_t { None = 0, Store = 3 };

    // Handlers left empty call the virtual functions of the same purpose.
    struct Handlers {
        ResultHandler onResults{};
        ResultHandler onStore{};
        ResultHandler onMultipleResults{};
        ResultHandler onResultsReceived{};
    };

    explicit MeterUI(Window* window, const std::vector<String>& providerNames = {},
                     StorageMode mode = StorageMode::None, Handlers newHandlers = {})
        : Base([this](const Batch& batch) { handlers.onResultsReceived(batch, {}); }),
          ownerWindow(window),
          storageMode(mode),
          handlers(std::move(newHandlers)) {
        SetDefault(handlers.onResults, &MeterUI::HandleResults);
        SetDefault(handlers.onStore, &MeterUI::StoreResults);
        SetDefault(handlers.onMultipleResults, &MeterUI::HandleMultipleResults);
        SetDefault(handlers.onResultsReceived, &MeterUI::DispatchResults);
        if (!ownerWindow)
            return;
        for (const String& name : providerNames)
            AddProviderProperty(name);
        visibilityWatcher.emplace(ownerWindow);
        visibilityWatcher->GetChangeSignal().Connect(lifetime, [this](bool) {
            if (!subscribesOnlyWhenVisible)
                return;
            if (MaySubscribe())
                this->Subscribe();
            else
                this->Unsubscribe();
        });
    }

    // Replaces all former providers; null for none.
    void AddResultProvider(Provider* provider, const std::optional<String>& name = {}) {
        if (name)
            namedProviders[*name] = provider;
        Base::AddResultProvider(provider);
    }

protected:
    // Call this before providers are bound.
    void SetSubscribesOnlyWhenVisible(bool only) { subscribesOnlyWhenVisible = only; }

    // Whether the window and all its parents are shown.
    bool IsEffectivelyVisible() const { return !visibilityWatcher || visibilityWatcher->GetValue(); }

    bool MaySubscribe() const override { return !subscribesOnlyWhenVisible || IsEffectivelyVisible(); }

    virtual void HandleMultipleResults(const Batch&, Channel) {}

    virtual void StoreResults(const Batch&, Channel) {}

    virtual void HandleResults(const Batch&, Channel) {}

    virtual void DispatchResults(const Batch& batch, Channel channel) {
        if (batch.empty())
            return;
        if (batch.size() > 1)
            handlers.onMultipleResults(batch, channel);
        handlers.onResults(batch, channel);
        if (storageMode == StorageMode::Store)
            handlers.onStore(batch, channel);
    }

private:
    using Member = void (MeterUI::*)(const Batch&, Channel);

    void SetDefault(ResultHandler& handler, Member function) {
        if (!handler)
            handler = [this, function](const Batch& batch, Channel channel) {
                (this->*function)(batch, channel);
            };
    }

    void AddProviderProperty(const String& name) {
        const String property = name + " Result Delegate";
        ownerWindow->template AddProperty<String>(property, "KeyPath", String());
        ownerWindow->template SetPropertyRequiredValueType<Provider*>(property);
        ownerWindow->GetPropertyChangedSignal(property).Connect(lifetime, [this, name, property] {
            BindKeyPath(name, ownerWindow->template GetProperty<String>(property));
        });
        namedProviders.try_emplace(name, nullptr);
    }

    // Changes nothing if the path doesn't lead to a provider of such results.
    void BindKeyPath(const String& name, const String& keyPath) {
        Frame* const frame = ownerWindow->GetFrame();
        if (keyPath.IsEmpty() || !frame)
            return;
        auto* const provider = Controller::GetKVCObject<Provider>(frame->ValueForKeyPath(keyPath.GetView()));
        if (!provider)
            return;
        Provider* const former = std::exchange(namedProviders[name], provider);
        std::vector<Provider*> bound = this->GetResultProviders();
        if (std::find(bound.begin(), bound.end(), former) != bound.end())
            std::replace(bound.begin(), bound.end(), former, provider);
        else
            bound.push_back(provider);
        this->SetResultProviders(std::move(bound));
    }

    Window* const ownerWindow;
    const StorageMode storageMode;
    Handlers handlers;
    bool subscribesOnlyWhenVisible = false;
    std::map<String, Provider*> namedProviders; // the last ones bound, perhaps destroyed since
    std::optional<EffectiveVisibilityWatcher> visibilityWatcher;
    const Tracker lifetime;
};

} // namespace UI
