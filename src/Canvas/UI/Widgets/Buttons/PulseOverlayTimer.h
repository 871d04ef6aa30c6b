// A slow, repeating pulse that several controls follow in step.
#pragma once

#include "Canvas/UI/Widgets/Buttons/PulseOverlayTimerClient.h"
#include "Canvas/UI/Window.h"

#include <vector>

namespace UI {

// Runs while it has clients, which must leave before it is destroyed.
class PulseOverlayTimer : public Window {
public:
    using Window::Window;

    void AddClient(PulseOverlayTimerClient* client);
    void RemoveClient(PulseOverlayTimerClient* client);

    PulseState GetState() const { return state; }

    void Draw(DrawContext&) override {}

    void OnAnimatedValueChanged() override;

    bool pulseEnabled = true; // otherwise all clients stay off

private:
    struct Client {
        PulseOverlayTimerClient* client;
        bool latched; // shown as fully on until the pulse next fades out
    };

    void SetState(PulseState newState);
    void TellClients();

    std::vector<Client> clients;
    PulseState state = PulseState::Off;
    std::uint8_t level = 0;
};

} // namespace UI
