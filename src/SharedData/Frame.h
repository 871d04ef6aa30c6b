// What processes send each other.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

namespace SharedData {

enum class FrameKind : std::uint32_t {
    Hello, // the peer acknowledges it after announcing its sources
    SourceAdded,
    SourceFound, // existed before the connection, so that something of it may have been missed
    SourceRemoved,
    Message,
    Audio,
    Acknowledgement,
};

// In the machine's byte order: frames never leave it.
struct FrameHeader {
    std::uint32_t size = 0; // of the name and the payload, which follow
    std::uint32_t nameSize = 0;
    FrameKind kind{};
    std::uint32_t source = 0;
    std::uint32_t number = 0;   // by which it is acknowledged; 0 in a message to one process, handled at once
    std::uint32_t patience = 0; // milliseconds that the sender waits for the acknowledgement
};

struct Frame {
    static constexpr std::uint32_t maxSize = 16 << 20;

    FrameHeader header;
    std::vector<std::uint8_t> body;

    std::string_view GetName() const { return {reinterpret_cast<const char*>(body.data()), header.nameSize}; }

    std::span<const std::uint8_t> GetPayload() const { return std::span(body).subspan(header.nameSize); }
};

} // namespace SharedData
