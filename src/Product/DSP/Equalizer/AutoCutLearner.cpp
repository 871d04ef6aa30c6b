/*
 * Goes through one learning pass, driven by the blocks given to Process. After StartLearning, the
 * first audible block begins the count, and the placement processor listens for five seconds of
 * samples. The first block that passes this limit has it place the nodes, and CopyLearnedBands can
 * then hand them out as bands.
 */
#include "Product/DSP/Equalizer/AutoCutLearner.h"

#include "VyxBase/Util/Types.h"

#include <algorithm>

namespace OrvelReverb {

namespace {

constexpr float learningSeconds = 5;
// About -100 dB below a full scale of 1.
constexpr float audible = 1.0000003e-5f;
constexpr std::size_t bandCount = 4;
constexpr float learnedGain = -2; // dB
constexpr float learnedQ = 2;
constexpr float defaultFrequency = 300;

// One entry for each node, in the same order. The last four have a range of no width, 300 to 300
// Hz.
std::vector<DSP::AutoNodePlacementProcessor::NodeSettings> GetNodeSettings() {
    constexpr float unused = defaultFrequency;
    constexpr value_range<float> ranges[] = {{50, 350},        {400, 1000},      {800, 3200},
                                             {3000, 11000},    {unused, unused}, {unused, unused},
                                             {unused, unused}, {unused, unused}};
    std::vector<DSP::AutoNodePlacementProcessor::NodeSettings> settings;
    for (const auto& range : ranges)
        settings.push_back({range.minimum, range.maximum, defaultFrequency, false});
    return settings;
}

bool IsAudible(const DSP::MultichannelBufferView<const float>& block) {
    for (std::uint32_t c = 0; c < block.GetChannelCount(); ++c) {
        const auto samples = block[c];
        if (std::any_of(samples.begin(), samples.end(), [](float sample) { return sample > audible; }))
            return true;
    }
    return false;
}

} // namespace

// The indices 4 to 7 name the nodes after the four bands, so a change of bandCount must move them
// too.
AutoCutLearner::AutoCutLearner(std::uint32_t channelCount, float sampleRate)
    : learningTime(learningSeconds * sampleRate),
      placement(sampleRate, channelCount, GetNodeSettings(),
                {.highest = 4, .low = 5, .lowest = 6, .high = 7}) {
    for (auto& node : nodes)
        node.frequency = defaultFrequency;
}

float AutoCutLearner::GetLearningProgress() const {
    return static_cast<float>(learnedSamples) / learningTime;
}

// Leaves learnedSamples as it is: ClearLearnState has to come first if an earlier pass was broken
// off.
void AutoCutLearner::StartLearning() {
    ResetAnalysis();
    state = LearnState::WaitingForAudio;
}

void AutoCutLearner::ClearLearnState() {
    LearnerProcessor::ClearLearnState();
    learnedSamples = 0;
}

void AutoCutLearner::Process(const LearnerInput& input) {
    if (!IsListening() || (state == LearnState::WaitingForAudio && !IsAudible(input.block)))
        return;
    state = LearnState::Learning;
    // Once learning has begun, silent blocks count as well.
    learnedSamples += input.block.GetFrames();
    // At 48000 Hz the limit is 240000 samples. With blocks of 512, the 468th reaches 239616 and is
    // still listened to, and the 469th reaches 240128 and ends the pass.
    if (static_cast<float>(learnedSamples) <= learningTime) {
        placement.Listen(input.block);
        return;
    }
    for (std::size_t i = 0; i < bandCount; ++i) {
        nodes[i].enabled = true;
        nodes[i].gain = learnedGain;
    }
    placement.Process(input.block, nodes);
    state = LearnState::DidLearn;
    learnedSamples = 0;
}

// The Q is the same for each band. A caller with room for four gets just the real bands, without
// the nodes that mark the ends.
void AutoCutLearner::CopyLearnedBands(std::span<LearnedBand> bands) const {
    for (std::size_t i = 0; i < std::min(bands.size(), nodes.size()); ++i)
        bands[i] = {nodes[i].enabled, nodes[i].gain, nodes[i].frequency, learnedQ};
}

} // namespace OrvelReverb
