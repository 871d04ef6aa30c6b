// Carries the results of a meter element from the audio thread to its subscribers on the main thread.
#pragma once

#include "DSP/Element/DSPCommand.h"
#include "DSP/Element/Element.h"
#include "DSP/Meter/MeterDSPHolder.h"
#include "DSP/Meter/MeterResultProvider.h"

#include <algorithm>
#include <atomic>
#include <concepts>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <utility>
#include <vector>

namespace DSP::Meter {

// The results live in a pool that the first subscriber has allocated. While there are subscribers, one
// shuttle travels through the element's command queues: it takes finished results to the main thread and used
// ones back. Neither direction locks or allocates on the audio thread.
template <typename T>
class MeterResultDelegate : public MeterResultProvider<T> {
public:
    using Prepare = std::function<void(T&)>;

    // Owned by the element. prepareResult gives each result once what it needs beyond its construction.
    template <typename MeterElement>
    MeterResultDelegate(MeterElement& meterElement, String streamName, Prepare prepareResult = {})
        : element(meterElement),
          holder(std::make_unique<MeterDSPHolderImpl<MeterElement>>(meterElement)),
          name(std::move(streamName)),
          prepare(std::move(prepareResult)) {}

    ~MeterResultDelegate() override { this->AnnounceDestruction(); }

    // [any thread]
    bool HasSubscribers() const { return subscriberCount.load(std::memory_order_acquire) > 0; }

    // Has one result filled if anybody wants one and the pool holds one. Unless the function sets a time, it
    // is that of the running block plus frameOffset. [audio thread]
    template <std::invocable<T&> Fill>
    void Produce(Fill&& fill, std::uint32_t frameOffset = 0) {
        if (!HasSubscribers() || !enabled.load(std::memory_order_relaxed) ||
            ++produceCounter % decimationFactor != 0 || free.empty())
            return;
        T* const result = free.back();
        free.pop_back();
        result->time.reset();
        result->tag = defaultTag;
        fill(*result);
        if (!result->time)
            result->SetTimeOfBlock(frameOffset);
        ready.push_back(result);
    }

    // Keeps every factor-th result. Set it before the first subscription.
    void SetDecimationFactor(std::uint32_t factor) { decimationFactor = factor; }

    // For results without a tag of their own. Set it before the first subscription.
    void SetDefaultTag(std::optional<std::uint32_t> tag) { defaultTag = tag; }

    // While disabled, the stream produces nothing. [any thread]
    void SetEnabled(bool enable) { enabled.store(enable, std::memory_order_relaxed); }

    // The function takes commands in place of the element. Set it before the first subscription.
    void SetPostCommandFunction(std::function<void(DSPCommand*)> function) {
        holder->SetPostCommandFunction(std::move(function));
    }

    MeterDSPHolder& GetHolder() const { return *holder; }

    // The function is called before the audio side learns of the first subscriber, to allocate what only
    // measuring needs.
    void OnFirstUse(std::function<void()> function) { onFirstUse = std::move(function); }

    // [main thread]
    std::int32_t AddSubscriber() override {
        if (pool.empty())
            AllocatePool();
        // From here on the lists belong to the audio side.
        const auto count = subscriberCount.fetch_add(1, std::memory_order_acq_rel) + 1;
        if (!shuttle) {
            shuttle = new Shuttle(*this);
            holder->PostCommand(shuttle);
        }
        return count;
    }

    std::int32_t RemoveSubscriber() override {
        return subscriberCount.fetch_sub(1, std::memory_order_acq_rel) - 1;
    }

    String GetName() const override { return name; }

    ChannelConfig GetChannelConfig() const override { return holder->GetChannelConfig(); }

    float GetSampleRate() const override { return static_cast<float>(holder->GetSampleRate()); }

    std::uint32_t GetDecimationFactor() const override { return decimationFactor; }

    // Depends on the size of a result.
    std::uint32_t GetMaxResultCount() const {
        constexpr std::uint32_t limit = 4096;
        const auto probe = std::make_unique<T>();
        if (prepare)
            prepare(*probe);
        const auto size = probe->GetDataSize();
        return size == 0 ? limit : std::min(512000 / size, limit);
    }

protected:
    // Called before the audio side gets the results. [main thread]
    virtual void OnResultPoolAllocated(std::span<T>) {}

private:
    class Shuttle final : public DSPCommand {
    public:
        explicit Shuttle(MeterResultDelegate& owner) : delegate(owner) {
            results.reserve(delegate.pool.size());
        }

        bool Execute() override {
            auto& free = delegate.free;
            free.insert(free.end(), results.begin(), results.end());
            results.clear();
            // What an earlier subscriber has left behind is too old for a new one.
            auto& target = std::exchange(isFirstTrip, false) ? free : results;
            target.insert(target.end(), delegate.ready.begin(), delegate.ready.end());
            delegate.ready.clear();
            return true;
        }

        bool ExecuteOnUIThread() override {
            if (delegate.HasSubscribers()) {
                if (!results.empty())
                    delegate.Deliver(results);
                return true;
            }
            if (!results.empty())
                return true; // the results have to return to the pool first
            delegate.shuttle = nullptr;
            return false;
        }

        // The host can't end it: only the delegate knows when it is done.
        void Cancel() override {}

    private:
        MeterResultDelegate& delegate;
        std::vector<T*> results;
        bool isFirstTrip = true;
    };

    void AllocatePool() {
        if (onFirstUse)
            onFirstUse();
        pool = std::vector<T>(GetMaxResultCount());
        free.reserve(pool.size());
        ready.reserve(pool.size());
        for (T& result : pool) {
            if (prepare)
                prepare(result);
            result.source = &element;
            free.push_back(&result);
        }
        OnResultPoolAllocated(pool);
    }

    void Deliver(const std::vector<T*>& batch) {
        if (!holder->IsElementActive(ElementThreadID::UI))
            return;
        this->results(batch);
        this->untypedResults(std::vector<ResultBase*>(batch.begin(), batch.end()));
    }

    const Element& element;
    const std::unique_ptr<MeterDSPHolder> holder;
    const String name;
    const Prepare prepare;
    std::function<void()> onFirstUse;
    std::vector<T> pool;
    Shuttle* shuttle = nullptr; // while under way; owned by the element's command queues
    std::atomic<std::int32_t> subscriberCount = 0;
    std::atomic<bool> enabled = true;
    std::uint32_t decimationFactor = 1;
    std::optional<std::uint32_t> defaultTag;

    // These belong to the audio side once there has been a subscriber. Neither list outgrows the pool.
    std::vector<T*> free;
    std::vector<T*> ready;
    std::uint32_t produceCounter = 0;
};

} // namespace DSP::Meter
