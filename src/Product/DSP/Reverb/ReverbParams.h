// The numbering of the reverb's parameters.
#pragma once

namespace OrvelReverb {

// First the global ones, then those of the early reflections, then those of each tail.
enum class ReverbGlobalParam : unsigned {
    GlobalBypass,
    ChorusRate,
    ChorusDepth,
    ChorusType,
    PreDelay,
    HostSyncPreDelayEnabled,
    HostSyncPreDelay,
    UseFixedSeed,
    // Has to stay last: it's the number of global parameters, here 8, and the early ones are
    // numbered on from it.
    Count
};

enum class ReverbEarlyParam : unsigned {
    EarlyLevel,
    EarlyAttack,
    EarlyTime,
    EarlySlope,
    ReverbSize,
    DiffusionAmount,
    Bypass,
    Count
};

enum class ReverbTail : unsigned { ReverbTailOne, ReverbTailTwo };

enum class ReverbTailParam : unsigned {
    ReverbType,
    ReverbLevel,
    EnvelopeTime,
    ReverbTime,
    HostSyncReverbTimeEnabled,
    HostSyncReverbTime,
    ReverbSize,
    DiffusionAmount,
    DampingFrequency,
    HiLoBalance,
    LowCrossover,
    DampingFactor,
    Bypass,
    Count
};

constexpr unsigned GetParamIndex(ReverbGlobalParam param) { return unsigned(param); }

// The early ones follow the 8 global ones: EarlyLevel is 8, Bypass 14.
constexpr unsigned GetParamIndex(ReverbEarlyParam param) {
    return unsigned(ReverbGlobalParam::Count) + unsigned(param);
}

// Passing the early Count gives 15, the first index behind the early ones. Each tail then takes
// 13: ReverbTime of the second tail is 15 + 13 * 1 + 3 = 31.
constexpr unsigned GetParamIndex(ReverbTail tail, ReverbTailParam param) {
    return GetParamIndex(ReverbEarlyParam::Count) + unsigned(ReverbTailParam::Count) * unsigned(tail) +
           unsigned(param);
}

} // namespace OrvelReverb
