// Jacobi elliptic functions of a complex argument in units of the quarter period.
#pragma once

#include <complex>

// The modulus is from 0 to below 1. [any thread]
namespace DSP {

std::complex<double> ellipticSn(std::complex<double> u, double modulus);
std::complex<double> ellipticCd(std::complex<double> u, double modulus);

// The complete integral; the complement is given because it cannot be recovered from a modulus near 1.
double ellipticK(double modulus, double complement);

// The inverse of ellipticSn, brought into the period rectangle. The period ratio is K' / K.
std::complex<double> ellipticAsn(std::complex<double> w, double modulus, double periodRatio);

} // namespace DSP
