// The connection to one other process.
#pragma once

#include "SharedData/Frame.h"

#include <chrono>
#include <map>
#include <optional>

namespace SharedData {

// Neither sending nor receiving ever waits.
class Peer {
public:
    using Clock = std::chrono::steady_clock;

    explicit Peer(int connectedSocket) : socket(connectedSocket) {}

    ~Peer();
    Peer(const Peer&) = delete;
    Peer& operator=(const Peer&) = delete;

    int GetSocket() const { return socket; }

    // A peer that has stopped answering may miss messages.
    void Send(const FrameHeader& header, std::string_view name, std::span<const std::uint8_t> payload);

    bool HasUnsent() const { return !unsent.empty(); }

    void SendRest();

    // The next frame, when it has arrived whole.
    std::optional<Frame> Receive();

    bool IsClosed() const { return closed; }

    // Notes that somebody waits until the peer has handled a frame. Ignored while the peer doesn't answer.
    void Await(std::uint32_t number, Clock::time_point deadline);

    bool IsAwaited(std::uint32_t number) const { return awaited.contains(number); }

    Clock::time_point GetFirstDeadline() const;
    // Whether it is the first since the peer was given up.
    bool OnAcknowledgement(std::uint32_t number);
    void StopWaiting();

private:
    bool HasRoomFor(const FrameHeader& header) const;
    // Whether all has arrived.
    bool Fill(std::span<std::uint8_t> target, std::size_t& filled);

    const int socket;
    bool closed = false;
    std::vector<std::uint8_t> unsent;
    Frame incoming;
    std::size_t headerFilled = 0;
    std::size_t bodyFilled = 0;
    bool answers = true;
    std::map<std::uint32_t, Clock::time_point> awaited;
};

} // namespace SharedData
