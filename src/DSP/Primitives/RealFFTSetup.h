// The names under which signal processing knows the real Fourier transform.
#pragma once

#include "Platform/Math/PackedRealFFT.h"

namespace IPP {
using FFTState_Float = PackedRealFFT;
}

namespace DSP {
using RealFFTSetup = PackedRealFFT;
}
