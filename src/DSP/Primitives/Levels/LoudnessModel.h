// How loud a sound is in each auditory band, alone and beside a masker.
#pragma once

#include "DSP/Primitives/MultichannelBufferView.h"

#include <span>
#include <vector>

// The model of Moore, Glasberg and Baer (1997; ANSI S3.4). Excitations are powers, 1 standing for 0 dB SPL;
// loudness is in sone per band, for both ears. Views have one value for each band, and an output may be one
// of the inputs. Computing allocates nothing. [any thread]
namespace DSP {

struct LoudnessModelParameters {
    // The cochlea compresses an excitation to (gain * excitation + offset) ^ exponent.
    struct Band {
        float threshold; // the excitation that is just audible in quiet
        float gain;
        float offset;
        float exponent;
        float maskingRatio; // of a just audible signal to its masker
    };

    explicit LoudnessModelParameters(std::span<const float> bandCentres); // Hz

    std::vector<Band> bands;
};

void computeSpecificLoudness(const LoudnessModelParameters& model,
                             const MultichannelBufferView<const float>& excitation,
                             const MultichannelBufferView<float>& loudness);

// The loudness of the signal while the masker sounds too.
void computePartialLoudness(const LoudnessModelParameters& model,
                            const MultichannelBufferView<const float>& signal,
                            const MultichannelBufferView<const float>& masker,
                            const MultichannelBufferView<float>& loudness);

} // namespace DSP
