/*
 * Feeds the input to the analyser, finishes its pending steps and then places nodes in two rounds.
 * The ordinary nodes go first, in index order, each to a peak within its range and clear of the
 * one before. The special nodes follow from percentiles of the power and are kept outside the
 * ordinary ones.
 */
#include "DSP/Primitives/Spectral/AutoNodePlacementProcessor.h"

#include <algorithm>
#include <numbers>
#include <optional>

namespace DSP {

namespace {

constexpr float halfOctave = std::numbers::sqrt2_v<float>;
constexpr float faintestArea = 1e-8f;

} // namespace

AutoNodePlacementProcessor::AutoNodePlacementProcessor(float sampleRate, std::uint32_t channels,
                                                       std::vector<NodeSettings> nodeSettings,
                                                       const SpecialNodes& specialNodes)
    : analyzer(sampleRate, channels), settings(std::move(nodeSettings)), special(specialNodes) {}

bool AutoNodePlacementProcessor::IsSpecial(std::uint32_t index) const {
    return index == special.highest || index == special.low || index == special.lowest ||
           index == special.high;
}

void AutoNodePlacementProcessor::EnableDefaults(std::span<Node> nodes) const {
    for (std::size_t i = 0; i < nodes.size(); ++i)
        if (settings[i].enabledByDefault)
            nodes[i] = {true, 0, settings[i].defaultFrequency};
}

// Takes the peak with the highest ratio, the earlier one on a tie. Without a usable peak the
// result is the middle of the range: 100 to 300 Hz gives 200 Hz.
float AutoNodePlacementProcessor::FindPeak(float lowest, float highest) const {
    float best = -1;
    float found = 0;
    for (const auto& peak : analyzer.GetPeaks()) {
        const float frequency = peak.position * analyzer.GetBinWidth();
        if (frequency < lowest || frequency > highest || peak.area <= faintestArea || peak.ratio <= best)
            continue;
        best = peak.ratio;
        found = frequency;
    }
    return found > 0 ? found : (lowest + highest) / 2;
}

void AutoNodePlacementProcessor::Process(const MultichannelBufferView<const float>& input,
                                         std::span<Node> nodes) {
    if (nodes.size() != settings.size() ||
        std::any_of(nodes.begin(), nodes.end(), [](const Node& node) { return node.frequency < 0; }))
        return;
    analyzer.Analyze(input);
    analyzer.Finish();
    if (std::none_of(nodes.begin(), nodes.end(), [](const Node& node) { return node.enabled; }))
        EnableDefaults(nodes);

    std::optional<float> first, last;
    float limit = lowestAudible;
    for (std::uint32_t i = 0; i < nodes.size(); ++i) {
        if (!nodes[i].enabled || IsSpecial(i))
            continue;
        const float lowest = std::max(limit, settings[i].lowestFrequency);
        const float highest = settings[i].highestFrequency;
        // The spacing wins over the range: after a node at 1000 Hz, one with a range of 500 to
        // 1200 Hz goes to about 1414 Hz.
        nodes[i].frequency = lowest > highest ? lowest : FindPeak(lowest, highest);
        limit = halfOctave * nodes[i].frequency;
        last = nodes[i].frequency;
        first = first.value_or(*last);
    }

    const auto lowEdge = analyzer.GetPercentile(0.1f), highEdge = analyzer.GetPercentile(99.99f);
    occupied = {lowEdge.value_or(lowestAudible), highEdge.value_or(highestAudible)};

    // Places the special nodes from the inner ones outwards, each beyond the one before.
    const auto place = [&](std::uint32_t index, std::optional<float> frequency, std::optional<float> inner,
                           bool above) {
        // With only silence so far there is no percentile, and the node stays where it is.
        if (!frequency)
            return;
        if (inner)
            frequency =
                above ? std::max(*frequency, *inner * halfOctave) : std::min(*frequency, *inner / halfOctave);
        nodes[index].frequency = *frequency;
    };
    // The order matters, as lowest and highest are measured against the nodes just placed. With 10
    // % of the power below 900 Hz and the first ordinary node at 1000 Hz, low goes to about 707
    // Hz.
    place(special.low, analyzer.GetPercentile(10), first, false);
    place(special.lowest, lowEdge, nodes[special.low].frequency, false);
    place(special.high, analyzer.GetPercentile(99), last, true);
    place(special.highest, highEdge, nodes[special.high].frequency, true);
}

} // namespace DSP
