// Adapts the rate at which something is made to how much of it is waiting.
#pragma once

#include "DSP/Primitives/Filter/RunningExp.h"

namespace Swirlent {

class BacklogRateController {
public:
    // Thresholds are multiples of the backlog that is wanted.
    struct Settings {
        float gain = 0.2f; // the greatest change, as a part of the nominal rate
        float slowDownStart = 1.2f;
        float slowDownFull = 1.5f;
        float speedUpStart = 0.25f;
        float speedUpFull = 0.5f;
        bool isProducer = true; // a consumer does the opposite
    };

    explicit BacklogRateController(const Settings& behaviour, float rate) : settings(behaviour) {
        Reset(rate);
    }

    // Per second.
    void Reset(float rate);
    // Forgets the backlog.
    void Restart();
    // Called with each sample of how much is waiting; the first ones change nothing.
    void Update(unsigned backlog);

    float GetRate() const { return currentRate; }

private:
    const Settings settings;
    float nominalRate = 0;
    float wantedBacklog = 0;
    RunningExp<float> smoothBacklog;
    float currentRate = 0;
    unsigned samples = 0;
};

} // namespace Swirlent
