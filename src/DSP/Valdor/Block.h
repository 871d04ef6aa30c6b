// The fixed number of samples in which the whole reverb network works.
#pragma once

namespace DSP::Valdor {

inline constexpr unsigned blockSize = 32;

// Delays and lengths of the network are counted in samples at this rate, whatever the running one is.
inline constexpr float referenceRate = 44100;

} // namespace DSP::Valdor
