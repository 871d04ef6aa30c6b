/*
 * Smooths the samples of a backlog and turns their ratio to the wanted one into a rate around the
 * nominal one.
 */
#include "Canvas/UI/Swirlent/BacklogRateController.h"

#include <algorithm>
#include <cmath>

namespace Swirlent {

namespace {

constexpr float Window = 0.05f; // seconds of backlog that are wanted
constexpr float TimeConstant = 240;
constexpr unsigned WarmUp = 61;

float Ramp(float value, float start, float end) {
    return std::clamp((value - start) / (end - start), 0.f, 1.f);
}

} // namespace

void BacklogRateController::Reset(float rate) {
    nominalRate = rate;
    wantedBacklog = rate * Window;
    smoothBacklog = {wantedBacklog, 1 - std::exp(-1 / TimeConstant), wantedBacklog, TimeConstant};
    Restart();
}

void BacklogRateController::Restart() {
    smoothBacklog.Reset();
    currentRate = nominalRate;
    samples = 0;
}

void BacklogRateController::Update(unsigned backlog) {
    // These samples aren't even smoothed, so a backlog that is still building up leaves no trace.
    if (samples < WarmUp) {
        ++samples;
        return;
    }
    smoothBacklog.Update(static_cast<float>(backlog));
    // For a producer at 60 per second, 3 waiting is the goal. An average of 4.5 gives a fill of
    // 1.5 and a rate of 48; 0.75 or less gives 72. Between 0.5 and 1.2 the rate stays nominal.
    const float fill = smoothBacklog.value / wantedBacklog;
    const float slowDown = Ramp(fill, settings.slowDownStart, settings.slowDownFull);
    const float speedUp = 1 - Ramp(fill, settings.speedUpStart, settings.speedUpFull);
    const float gain = settings.isProducer ? settings.gain : -settings.gain;
    currentRate = nominalRate * (1 + gain * (speedUp - slowDown));
}

} // namespace Swirlent
