/*
 * Moves frames over a stream socket without ever blocking. Send queues what the socket doesn't
 * take, and SendRest passes it on later; Receive collects a frame piece by piece over several
 * calls. Errors merely set the closed flag, which the owner has to check. Acknowledgements decide
 * whether the peer counts as answering, and that in turn limits what is queued for it.
 */
#include "SharedData/Peer.h"

#include <sys/socket.h>
#include <sys/uio.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <utility>

namespace SharedData {

namespace {

// How much is kept for a peer that doesn't answer. Streams of results get only a part of it, so that they
// can't take the place of the few small messages that change something for good.
constexpr std::size_t smallMessage = 4096;
constexpr std::size_t maxUnsentOfLarge = 1 << 20;
constexpr std::size_t maxUnsent = 16 << 20;

// Must be asked right after the failed call, before anything else changes errno.
bool WouldBlock() { return errno == EAGAIN || errno == EINTR; }

} // namespace

Peer::~Peer() { close(socket); }

void Peer::Send(const FrameHeader& header, std::string_view name, std::span<const std::uint8_t> payload) {
    // A frame is dropped whole or not at all, as a missing part would make the peer misread
    // everything after it.
    if (closed || !HasRoomFor(header))
        return;
    const std::span<const std::uint8_t> parts[] = {
        {reinterpret_cast<const std::uint8_t*>(&header), sizeof header},
        {reinterpret_cast<const std::uint8_t*>(name.data()), name.size()},
        payload};
    std::size_t sent = 0;
    // With older bytes still queued, writing directly would overtake them and mix up the stream.
    if (unsent.empty()) {
        iovec vectors[std::size(parts)];
        std::transform(std::begin(parts), std::end(parts), vectors,
                       [](auto part) { return iovec{const_cast<std::uint8_t*>(part.data()), part.size()}; });
        msghdr message{};
        message.msg_iov = vectors;
        message.msg_iovlen = std::size(vectors);
        const auto result = sendmsg(socket, &message, MSG_DONTWAIT | MSG_NOSIGNAL);
        closed = result < 0 && !WouldBlock();
        sent = static_cast<std::size_t>(std::max<ssize_t>(result, 0));
    }
    // Queues what wasn't sent. If 26 bytes went out of a 24-byte header, a 5-byte name and a
    // 100-byte payload, the header is skipped, then 2 bytes of the name, and 103 bytes are kept.
    for (const auto part : parts) {
        const auto skipped = std::min(sent, part.size());
        sent -= skipped;
        unsent.insert(unsent.end(), part.begin() + static_cast<std::ptrdiff_t>(skipped), part.end());
    }
}

bool Peer::HasRoomFor(const FrameHeader& header) const {
    // Announcements, removals and acknowledgements are kept regardless of the limits, and so is
    // everything while the peer answers. With 2 MiB queued for a silent peer, an 8 KiB audio block
    // is refused, but a message of 100 bytes still fits.
    if (answers || (header.kind != FrameKind::Message && header.kind != FrameKind::Audio))
        return true;
    return unsent.size() + header.size <= (header.size > smallMessage ? maxUnsentOfLarge : maxUnsent);
}

void Peer::SendRest() {
    if (unsent.empty())
        return;
    const auto result = send(socket, unsent.data(), unsent.size(), MSG_DONTWAIT | MSG_NOSIGNAL);
    if (result > 0)
        unsent.erase(unsent.begin(), unsent.begin() + result);
    else if (!WouldBlock())
        closed = true;
}

std::optional<Frame> Peer::Receive() {
    FrameHeader& header = incoming.header;
    if (!Fill({reinterpret_cast<std::uint8_t*>(&header), sizeof header}, headerFilled))
        return {};
    // Checked before the body is allocated. The second condition keeps GetName and GetPayload
    // within the body.
    if (header.size > Frame::maxSize || header.nameSize > header.size) {
        closed = true;
        return {};
    }
    // Does nothing when a partly filled body is continued, as the size is still the same.
    incoming.body.resize(header.size);
    if (!Fill(incoming.body, bodyFilled))
        return {};
    headerFilled = bodyFilled = 0;
    return std::exchange(incoming, {});
}

bool Peer::Fill(std::span<std::uint8_t> target, std::size_t& filled) {
    while (!closed && filled < target.size()) {
        const auto result = recv(socket, target.data() + filled, target.size() - filled, MSG_DONTWAIT);
        if (result < 0 && WouldBlock())
            return false;
        // A result of 0 means that the other side has closed the connection, since the loop never
        // asks for 0 bytes.
        closed = result <= 0;
        filled += static_cast<std::size_t>(std::max<ssize_t>(result, 0));
    }
    return filled == target.size();
}

void Peer::Await(std::uint32_t number, Clock::time_point deadline) {
    if (answers && !closed)
        awaited.emplace(number, deadline);
}

Peer::Clock::time_point Peer::GetFirstDeadline() const {
    // Stays at the maximum when nothing is awaited.
    auto first = Clock::time_point::max();
    for (const auto& [number, deadline] : awaited)
        first = std::min(first, deadline);
    return first;
}

bool Peer::OnAcknowledgement(std::uint32_t number) {
    awaited.erase(number);
    // Any acknowledgement, even a late one that is no longer awaited, makes the peer count as
    // answering again.
    return !std::exchange(answers, true);
}

void Peer::StopWaiting() {
    awaited.clear();
    answers = false;
}

} // namespace SharedData
