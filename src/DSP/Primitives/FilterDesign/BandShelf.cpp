#include "DSP/Primitives/FilterDesign/BandShelf.h"

#include <algorithm>
#include <cmath>
#include <complex>
#include <numbers>

namespace DSP {

// A second-order low shelf, carried to the centre frequency by the band-pass transformation. Each of its
// roots becomes two whose product is the squared centre frequency: one above, one below.
std::array<FilterSection, 2> designBandShelfPrototype(double frequency, double gain, double quality,
                                                      double bandwidth) {
    const double w0 = 2 * std::numbers::pi * frequency;
    const double amplitude = std::sqrt(std::pow(10, gain / 40));
    const double cosine = 1 / (2 * std::max(0.5001, quality));
    const std::complex direction(-cosine, std::sqrt(1 - cosine * cosine));

    std::array<FilterSection, 2> sections;
    const auto write = [&](std::size_t position, std::complex<double> shelfRoot) {
        const auto sum = shelfRoot * bandwidth * w0;
        const auto difference = std::sqrt(sum * sum - 4 * w0 * w0);
        std::array roots{(sum - difference) / 2.0, (sum + difference) / 2.0};
        if (std::norm(roots[0]) < std::norm(roots[1]))
            std::swap(roots[0], roots[1]);
        for (std::size_t i = 0; i < 2; ++i) {
            sections[i][position] = std::norm(roots[i]);
            sections[i][position + 1] = -2 * roots[i].real();
            sections[i][position + 2] = 1;
        }
    };
    write(0, amplitude * direction);
    write(3, direction / amplitude);
    return sections;
}

} // namespace DSP
