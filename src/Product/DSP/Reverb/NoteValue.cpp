/*
 * Names note values and converts them to seconds by index: each step of value / 3 doubles the
 * length, and value % 3 picks triplet, straight or dotted.
 */
#include "Product/DSP/Reverb/NoteValue.h"

namespace OrvelReverb {

namespace {

constexpr const char* names[noteValueCount] = {
    "1/128T", "1/128", "1/128.", "1/64T", "1/64", "1/64.", "1/32T", "1/32", "1/32.", "1/16T", "1/16",
    "1/16.",  "1/8T",  "1/8",    "1/8.",  "1/4T", "1/4",   "1/4.",  "1/2T", "1/2",   "1/2.",  "1T",
    "1",      "1.",    "2T",     "2",     "2.",   "4T",    "4",     "4.",   "8T",    "8",     "8.",
};

} // namespace

// first + count must not exceed noteValueCount.
std::vector<String> GetNoteValueNames(unsigned first, unsigned count) {
    return {names + first, names + first + count};
}

float GetNoteSeconds(unsigned noteValue, float tempo) {
    constexpr float lengths[] = {2 / 3.f, 1, 1.5f};
    // Value 16, a quarter, gives 32 / 32 * 1 = 1 beat.
    const float beats = float(1u << noteValue / 3) / 32 * lengths[noteValue % 3];
    return 1 / (tempo / 60 / beats);
}

} // namespace OrvelReverb
