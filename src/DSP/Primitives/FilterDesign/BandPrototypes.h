// The basic band types of the equaliser, each as one digital section.
#pragma once

#include "DSP/Primitives/FilterDesign/IIRDesign.h"

// Frequencies are in Hz, gains in dB. The design object is scratch of the call. [any thread, with its own]
namespace DSP {

// The low-pass has gain 1 at DC.
FilterSection designLowPassSection(IIRDesign& design, double frequency, double quality);
FilterSection designHighPassSection(IIRDesign& design, double frequency, double quality);

// Shelves have their gain at the corner frequency and twice as much at the far end. The slope is at most 1.
FilterSection designLowShelfSection(IIRDesign& design, double frequency, double gain, double slope);
FilterSection designHighShelfSection(IIRDesign& design, double frequency, double gain, double slope);
FilterSection designResonantLowShelfSection(IIRDesign& design, double frequency, double gain,
                                            double resonance);
FilterSection designResonantHighShelfSection(IIRDesign& design, double frequency, double gain,
                                             double resonance);

FilterSection designBellSection(IIRDesign& design, double frequency, double gain, double quality);

// Blends from section a towards section b, the further the more the analog section still differs at half the
// sample rate from its asymptote. The bias is added to the weight of b.
FilterSection blendAtNyquist(const IIRDesign& design, const FilterSection& analog, const FilterSection& a,
                             const FilterSection& b, float bias);

} // namespace DSP
