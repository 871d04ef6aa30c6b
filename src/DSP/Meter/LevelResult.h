// Levels, loudness and clipping of a set of channels.
#pragma once

#include "DSP/Meter/ResultBase.h"

#include <vector>

namespace DSP::Meter::Level {

// In dB, unless the name says otherwise.
struct ChannelLevel {
    // A finite floor for levels whose logarithm would be minus infinity.
    static constexpr float silence = -400;

    float fPPMLevel = 0;
    float fPPMPeak = 0;
    float fInfPeak = 0;
    float fPPMPeakAcrossChannels = 0;
    float fKSystemPPMLevel = 0;
    float fKSystemPPMPeak = 0;
    float fKSystemInfPeak = 0;
    float fRMSLevel = 0;
    float fRMSPeak = 0;
    float fInfRMSPeak = 0;
    float fKSystemRMSLevel = 0;
    float fKSystemRMSPeak = 0;
    // Starts at the floor, unlike the levels that start at 0, which already read as 0 dB before
    // they are written.
    float dBLRALo = silence;
    float dBLRAHi = silence;
    float dBDlgLRALo = silence;
    float dBDlgLRAHi = silence;
    float fLoudM = 0;
    float fLoudS = 0;
    float fLoudI = 0;
    float fLoudD = 0;
    float fLoudMPeak = 0;
    float fInfLM = silence;
    float fInfLS = silence;
    float fInfLI = silence;
    float fInfLD = silence;
    float fLeqM = 0;
    float fLeqS = 0;
    float fLeqI = 0;
    float fLUFSMulReferenceOffset = 0;
    bool bClip = false;
    bool bLoudnessClip = false;
    std::uint32_t uNumClips = 0;
    float fMaxPeak = 0;
    float fMaxTruePeak = 0;
    float fInfRMS = 0;
    float fMaxRMS = 0;
    float fMinRMS = 0;
    float fDCOffset = 0;

    // Compares every field exactly, so a field that is not a number makes even a copy differ from
    // its original.
    friend bool operator==(const ChannelLevel&, const ChannelLevel&) = default;
};

class LevelResult final : public ResultBase {
public:
    // In bytes, counting the elements in the vector but not its spare capacity.
    std::uint32_t GetDataSize() const override {
        return static_cast<std::uint32_t>(sizeof *this + channels.size() * sizeof(ChannelLevel));
    }

    std::uint32_t uSampleFrames = 0; // that the levels cover
    // Starts at 0 although the vector below has 24 entries from the outset, so the two need not
    // agree.
    std::uint32_t uNumChannels = 0;
    std::vector<ChannelLevel> channels = std::vector<ChannelLevel>(24);
};

} // namespace DSP::Meter::Level
