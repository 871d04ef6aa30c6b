/*
 * Runs StudioTransformBase through a small transform whose set holds one gain element. The fixture
 * writes a parameter resource into a temporary folder, points the shared resource registry at it
 * and then sets up the transform, so both tests start from host parameters read from that text.
 * One checks which lines become parameters and in what order, the other how values and audio pass
 * through them, also after a second setup.
 */
#include "DSP/Set/LazyLoadingDSPSet.h"
#include "DSP/Set/Transform/StudioTransformBase.h"
#include "VyxBase/Util/ResourceRegistry.h"
#include "support/GainElement.h"
#include "support/RecordingElementHost.h"
#include "support/TemporaryFolder.h"

#include <gmock/gmock.h>

#include <fstream>

namespace DSP {
namespace {

class GainTransform final : public StudioTransformBase {
public:
    // The fixture writes a file for the second name but none for the first.
    explicit GainTransform(ElementHost* host)
        : StudioTransformBase({"Missing.txt", "Params.txt"}), set(host, Describe()) {}

    DSPSetBase& GetDSPSet() const override { return set; }

private:
    static LazyLoadingDSPSet::Description Describe() {
        LazyLoadingDSPSet::Description description;
        description.elements = {
            {.name = "Gain",
             .factory =
                 LazyLoadingDSPSet::makeElementFactoryFunction<TestSupport::GainElement>(String("Gain")),
             .index = 0}};
        return description;
    }

    void ProcessAudio(std::uint32_t frames, float* const* channels) override {
        set.GetFixedElement(0)->Process(frames, channels);
    }

    // Mutable because the const GetDSPSet() hands out a non-const reference to it.
    mutable LazyLoadingDSPSet set;
};

class TransformTest : public testing::Test {
protected:
    TransformTest() {
        // The temporary stream closes at the end of this statement, so the text is on disk before
        // SetupParameters() reads it.
        std::ofstream(folder / "Params.txt")
            << "Loud\tGain\tLevel\nNowhere\tGain\tNothing\nOn\tGain\tActive\nKind\tGain\tMode\n";
        Util::ResourceRegistry::Instance().SetOverrideFolder(String(folder.GetPath()));
        transform.SetupParameters(ChannelConfig::Stereo, 48000);
    }

    // The registry outlives the test, so the override has to go before the folder does; members
    // are destroyed after this body.
    ~TransformTest() override { Util::ResourceRegistry::Instance().SetOverrideFolder({}); }

    TemporaryFolder folder;
    TestSupport::RecordingElementHost host;
    GainTransform transform{&host};
};

TEST_F(TransformTest, ListsTheHostsParametersInTheOrderOfTheResource) {
    ASSERT_EQ(transform.GetHostParams().size(), 3u);
    const auto& loud = std::get<FloatParamDescriptor>(transform.GetHostParams()[0].descriptor);
    EXPECT_EQ(loud.name, "Loud");
    EXPECT_EQ(loud.label, "x");
    EXPECT_EQ(loud.range, (value_range<float>{0, 2}));
    // The line "Nowhere" names no parameter of the element and leaves no gap: Loud is 0, On is 1,
    // Kind is 2.
    const auto& kind = std::get<EnumParamDescriptor>(transform.GetHostParams()[2].descriptor);
    EXPECT_EQ(kind.valueNames.at(1), "Rich");
}

TEST_F(TransformTest, ReadsAndWritesValuesOnBothSides) {
    using enum ElementThreadID;
    EXPECT_TRUE(transform.SetParameterValue(UI, 0, 0.5f));
    // False means that nothing changed, as the value was 0.5 already.
    EXPECT_FALSE(transform.SetParameterValue(UI, 0, 0.5f));
    EXPECT_FALSE(transform.SetParameterValue(UI, 0, true)); // not a float
    EXPECT_EQ(std::get<float>(transform.GetParameterValue(Audio, 0)), 0.5f);
    EXPECT_TRUE(transform.SetParameterValue(Audio, 2, 2u));
    EXPECT_EQ(std::get<unsigned>(transform.GetParameterValue(UI, 2)), 2u);

    // The elements are made anew; the indices stay and lead to the new ones.
    transform.SetupParameters(ChannelConfig::Stereo, 96000);
    EXPECT_TRUE(transform.SetParameterValue(Audio, 0, 0.25f));
    TestSupport::Block block(2, 16, 1);
    transform.Process(16, block.GetChannels());
    // The last frame of the second channel: an input of 1 times the gain of 0.25.
    EXPECT_EQ(block[1][15], 0.25f);
    EXPECT_EQ(transform.GetProcessedSamples(), 16u);
    transform.Reset();
    EXPECT_EQ(transform.GetProcessedSamples(), 0u);
}

} // namespace
} // namespace DSP
