/*
 * Runs Eigen's transform on a copy of the input in scratch, which is what lets both directions
 * work in place. A spectrum holds length / 2 + 1 complex bins as length + 2 doubles, so order 3
 * means 8 samples and 10 doubles.
 */
#include "DSP/Primitives/DoubleRealFFT.h"

#include <unsupported/Eigen/FFT>

#include <algorithm>
#include <complex>

namespace DSP {

struct DoubleRealFFT::Engine {
    Eigen::FFT<double> fft{Eigen::default_fft_impl<double>(), Eigen::FFT<double>::HalfSpectrum};
};

std::unique_ptr<DoubleRealFFT> DoubleRealFFT::Create(std::uint32_t order) {
    return std::unique_ptr<DoubleRealFFT>(order == 0 || order > 30 ? nullptr : new DoubleRealFFT(order));
}

// The engine makes its tables in the first transforms.
DoubleRealFFT::DoubleRealFFT(std::uint32_t order)
    : length(std::uint32_t(1) << order), engine(std::make_unique<Engine>()), scratch(length + 2) {
    std::vector<double> spectrum(length + 2);
    Forward(spectrum.data(), spectrum.data());
    Inverse(spectrum.data(), spectrum.data());
}

// Stands here, where Engine is complete, because the unique_ptr has to delete it.
DoubleRealFFT::~DoubleRealFFT() = default;

void DoubleRealFFT::Forward(const double* samples, double* spectrum) {
    std::copy_n(samples, length, scratch.data());
    engine->fft.fwd(reinterpret_cast<std::complex<double>*>(spectrum), scratch.data(), length);
    spectrum[1] = spectrum[length + 1] = 0;
}

void DoubleRealFFT::Inverse(const double* spectrum, double* samples) {
    std::copy_n(spectrum, length + 2, scratch.data());
    // The first and last bins of a real signal are real, so imaginary parts left there by the
    // caller are dropped.
    scratch[1] = scratch[length + 1] = 0;
    engine->fft.inv(samples, reinterpret_cast<const std::complex<double>*>(scratch.data()), length);
}

} // namespace DSP
