/*
 * Drives one shared pulse by chaining animations: when one completes, it calls SetState with the
 * next state from the table, which starts the next animation. The first client starts the cycle
 * and the last one to leave cancels it. State changes and animated values both go out through
 * TellClients, which decides what each client gets to see.
 */
#include "Canvas/UI/Widgets/Buttons/PulseOverlayTimer.h"

#include "Canvas/UI/Frame.h"
#include "Canvas/UI/WindowAnimator.h"

#include <algorithm>

namespace UI {

namespace {

constexpr unsigned StepDuration = 500, AnimationTag = 3214783;

// From HoldOff the cycle goes through FadeIn, HoldOn and FadeOut and back, so four steps of 500
// make one pulse of 2000.
struct Step {
    std::uint8_t from, to;
    PulseState next;
};

// By state.
constexpr Step Steps[]{
    {0, 0, PulseState::Off},    {255, 255, PulseState::FadeOut}, {255, 0, PulseState::HoldOff},
    {0, 0, PulseState::FadeIn}, {0, 255, PulseState::HoldOn},
};

} // namespace

void PulseOverlayTimer::AddClient(PulseOverlayTimerClient* client) {
    if (std::ranges::find(clients, client, &Client::client) != clients.end())
        return;
    // HoldOn needs no latch, as its level is already 255. The first client finds the state at Off
    // and is not latched either, so it starts dark.
    const bool isPausing =
        state == PulseState::FadeOut || state == PulseState::HoldOff || state == PulseState::FadeIn;
    clients.push_back({client, isPausing});
    if (clients.size() == 1)
        SetState(PulseState::HoldOff);
}

void PulseOverlayTimer::RemoveClient(PulseOverlayTimerClient* client) {
    std::erase_if(clients, [client](const Client& entry) { return entry.client == client; });
    if (!clients.empty())
        return;
    // The animation has to go, as its completion would otherwise start the next step with no
    // clients left.
    if (GetFrame())
        GetFrame()->GetAnimator().RemoveAnimationsWithTag(AnimationTag);
    SetState(PulseState::Off);
}

void PulseOverlayTimer::SetState(PulseState newState) {
    if (newState == state)
        return;
    state = newState;
    const Step& step = Steps[static_cast<unsigned>(state)];
    level = step.from;
    // Without a frame nothing is animated, so no completion comes and the pulse stays in this
    // state.
    if (state != PulseState::Off && GetFrame())
        GetFrame()->GetAnimator().AnimateValue(this, StepDuration, step.from, step.to,
                                               {.tag = AnimationTag,
                                                .after = {},
                                                .completion = [this, &step] { SetState(step.next); },
                                                .force = true});
    // FadeOut starts at 255, which is what a latched client already shows, so it joins the pulse
    // without a jump. This comes before TellClients so that the first call already uses the
    // cleared latch.
    if (state == PulseState::FadeOut)
        for (Client& entry : clients)
            entry.latched = false;
    TellClients();
}

void PulseOverlayTimer::OnAnimatedValueChanged() {
    level = static_cast<std::uint8_t>(RoundToInt(animatedValue));
    TellClients();
}

void PulseOverlayTimer::TellClients() {
    // Clients may remove themselves during the call.
    for (std::size_t i = 0; i < clients.size(); ++i) {
        // The entry is copied, as a client that removes itself in OnPulse changes the vector.
        const auto [client, latched] = clients[i];
        if (!pulseEnabled)
            client->OnPulse(PulseState::HoldOff, 0);
        else if (latched && state != PulseState::Off)
            client->OnPulse(PulseState::HoldOn, 255);
        else
            client->OnPulse(state, level);
    }
}

} // namespace UI
