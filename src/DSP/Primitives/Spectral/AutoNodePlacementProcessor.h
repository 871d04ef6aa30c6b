// Places the nodes of an equaliser where the long-term spectrum of a signal asks for them.
#pragma once

#include "DSP/Primitives/Spectral/AutoNodePlacementAnalyzer.h"

#include <cstdint>
#include <span>
#include <vector>

namespace DSP {

// Frequencies are in Hz. Only the constructor allocates. [one thread at a time]
class AutoNodePlacementProcessor {
public:
    struct Node {
        bool enabled = false;
        float gain = 0; // dB
        float frequency = 0;
    };

    struct NodeSettings {
        float lowestFrequency;
        float highestFrequency;
        float defaultFrequency;
        bool enabledByDefault;
    };

    // Indices of the nodes that mark the ends of the spectrum and what lies just inside them. They are placed
    // even when they are disabled.
    struct SpecialNodes {
        std::uint32_t highest;
        std::uint32_t low;
        std::uint32_t lowest;
        std::uint32_t high;
    };

    AutoNodePlacementProcessor(float sampleRate, std::uint32_t channels,
                               std::vector<NodeSettings> nodeSettings, const SpecialNodes& specialNodes);

    // Listens, then moves the nodes: each enabled one that is not special to the most prominent peak in its
    // range, at least half an octave above the one before. With no node enabled, the default ones are.
    // Changes nothing for another number of nodes than there are settings, or a negative frequency.
    void Process(const MultichannelBufferView<const float>& input, std::span<Node> nodes);

    // The same without moving the nodes, for as long as nobody looks at them.
    void Listen(const MultichannelBufferView<const float>& input) { analyzer.Analyze(input); }

    // Between which frequencies nearly all of the sound lay at the last placement. The lowest is above the
    // highest as long as there was none.
    struct Range {
        float lowest;
        float highest;
    };

    Range GetOccupiedRange() const { return occupied; }

    // Forgets what it has heard.
    void ResetAnalysis() { analyzer.Reset(); }

private:
    static constexpr float lowestAudible = 20, highestAudible = 20000;

    bool IsSpecial(std::uint32_t index) const;
    void EnableDefaults(std::span<Node> nodes) const;
    float FindPeak(float lowest, float highest) const;

    AutoNodePlacementAnalyzer analyzer;
    std::vector<NodeSettings> settings; // one per node
    SpecialNodes special;
    Range occupied{1, 0};
};

} // namespace DSP
