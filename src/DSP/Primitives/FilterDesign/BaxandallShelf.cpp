/*
 * Computes the component values of a bass control circuit from the gain range, then the wiper
 * position that gives the wanted gain at DC, and from these the analog section in ascending powers
 * of s.
 */
#include "DSP/Primitives/FilterDesign/BaxandallShelf.h"

#include "VyxBase/Util/Decibels.h"

#include <algorithm>
#include <numbers>

namespace DSP {

FilterSection BaxandallBassSection(double frequency, double gain, double minimumGain, double maximumGain) {
    if (gain <= -400)
        return unitySection;
    const double g = std::min(std::max(gain, minimumGain), maximumGain);
    const double range = g > 0 ? 2 * maximumGain : -2 * minimumGain;

    const double r = 100000;                              // both resistors
    // Makes (r + p) / r the largest gain at DC.
    const double p = (Util::FromDecibels(range) - 1) * r; // the potentiometer
    const double c = std::sqrt((r + p) / r) / (2 * std::numbers::pi * frequency * p);
    const double atDC = Util::FromDecibels(2 * g);
    // Solves left / right = atDC. A gain of 0 dB gives 0.5, the maximum 1 and the minimum 0.
    const double wiper = ((r + p) * atDC - r) / ((atDC + 1) * p);

    const double left = r + wiper * p, right = r + (1 - wiper) * p;
    const double second = c * c * p * p * wiper * (1 - wiper) * r;
    return {left,  c * p * (left * (1 - wiper) + wiper * r),  second,
            right, c * p * (right * wiper + (1 - wiper) * r), second};
}

} // namespace DSP
