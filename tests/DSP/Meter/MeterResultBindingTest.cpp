/*
 * Checks how a result binding follows one provider at a time: it subscribes to a provider it is
 * given, leaves it when another takes its place, and passes results on to its callback. The
 * fixture keeps the last value of each batch in heard, while the subclass logs each provider the
 * binding reports. The fake provider's subscriber count shows the other end of the link.
 */
#include "DSP/Meter/MeterResultBinding.h"

#include "DSP/Meter/FakeProvider.h"
#include "DSP/Meter/SingleValueResult.h"

#include <gmock/gmock.h>

#include <optional>

namespace DSP::Meter {

namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using Provider = FakeProvider<SingleValueResult>;

class BindingUnderTest final : public MeterResultBinding<SingleValueResult> {
public:
    using MeterResultBinding::MeterResultBinding;
    using MeterResultBinding::Subscribe;
    using MeterResultBinding::Unsubscribe;

    void OnResultProvidersChanged(std::vector<MeterResultBinding::Provider*> current) override {
        changes.push_back(current.at(0));
    }

    std::vector<MeterResultBinding::Provider*> changes;
};

class MeterResultBindingTest : public testing::Test {
protected:
    static std::vector<SingleValueResult> Batch(float value) {
        SingleValueResult result;
        result.value = value;
        return {result};
    }

    std::vector<float> heard;
    // The callback reads batch.back(), so an empty batch must never reach it. heard is declared
    // first because the lambda writes to it.
    BindingUnderTest binding{
        [this](const std::vector<SingleValueResult*>& batch) { heard.push_back(batch.back()->value); }};
};

TEST_F(MeterResultBindingTest, TakesResultsOfTheLastProvider) {
    Provider first;
    Provider second;
    binding.AddResultProvider(&first);
    first.Emit(Batch(1));
    first.Emit({});
    binding.AddResultProvider(&second);
    first.Emit(Batch(2));
    second.Emit(Batch(3));
    EXPECT_THAT(heard, ElementsAre(1, 3));
    EXPECT_EQ(first.subscriberCount, 0);
    EXPECT_EQ(second.subscriberCount, 1);
    binding.Unsubscribe();
    EXPECT_EQ(second.subscriberCount, 0);
    binding.Subscribe();
    // Subscribing twice in a row must still count once.
    binding.Subscribe();
    EXPECT_EQ(second.subscriberCount, 1);
    binding.AddResultProvider(nullptr);
    EXPECT_EQ(second.subscriberCount, 0);
    EXPECT_THAT(binding.changes, ElementsAre(&first, &second, nullptr));
}

TEST_F(MeterResultBindingTest, SubscribesAfreshWhenTheStreamHasChanged) {
    Provider provider;
    binding.AddResultProvider(&provider);
    // Reported as a change although the provider is the same. A count of 1 shows that the earlier
    // subscription was given up, and the value is heard once.
    provider.ChangeProperties();
    EXPECT_THAT(binding.changes, ElementsAre(&provider, &provider));
    EXPECT_EQ(provider.subscriberCount, 1);
    provider.Emit(Batch(1));
    EXPECT_THAT(heard, ElementsAre(1));
}

TEST_F(MeterResultBindingTest, ForgetsAProviderThatDies) {
    std::optional<Provider> provider(std::in_place);
    binding.AddResultProvider(&*provider);
    provider.reset();
    // Neither call may touch the provider, which is already destroyed.
    binding.Unsubscribe();
    binding.Subscribe();
    EXPECT_THAT(heard, IsEmpty());
}

} // namespace

} // namespace DSP::Meter
