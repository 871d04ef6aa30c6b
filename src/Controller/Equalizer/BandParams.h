// All settings of one equaliser band.
#pragma once

namespace Controller::Equalizer {

struct BandParams {
    float frequency; // Hz
    float gain;      // dB
    float q;         // in the units of the shape
    unsigned shape;
    bool enabled;

    friend bool operator==(const BandParams&, const BandParams&) = default;
};

} // namespace Controller::Equalizer
