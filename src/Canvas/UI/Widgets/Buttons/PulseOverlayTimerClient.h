// Interface of controls that follow an editor's slow pulse.
#pragma once

#include <cstdint>

namespace UI {

enum class PulseState : std::uint32_t { Off, HoldOn, FadeOut, HoldOff, FadeIn };

class PulseOverlayTimerClient {
public:
    virtual void OnPulse(PulseState state, std::uint8_t level) = 0;

protected:
    ~PulseOverlayTimerClient() = default;
};

} // namespace UI
