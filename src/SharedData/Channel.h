// Connects this process with the user's other ones.
#pragma once

#include "SharedData/Peer.h"
#include "SharedData/RuntimeFolder.h"

#include <deque>
#include <memory>

namespace SharedData {

// Never destroyed. Everything happens under the main thread's lock. A process that waits for others handles
// what they send meanwhile, so that two that wait for each other don't block.
class Channel {
public:
    using PeerID = std::uint64_t;

    // Called by the thread that serves the others, and inside any call that receives or waits.
    class Listener {
    public:
        virtual void OnConnected(PeerID peer) = 0;
        virtual void OnFrame(PeerID peer, const Frame& frame) = 0;
        virtual void OnDisconnected(PeerID peer) = 0;
        virtual void OnAnswersAgain(PeerID peer) = 0;

    protected:
        ~Listener() = default;
    };

    // The listener is called for the rest of the process's life.
    explicit Channel(Listener& frameListener);

    // Joins the other processes, and serves them for the rest of this one's life. Returns when they have
    // announced their sources; when many start at once, that may happen later.
    void Open();

    std::uint32_t TakeNumber() { return folder.TakeNumber(); }

    void Send(PeerID peer, const FrameHeader& header, std::string_view name,
              std::span<const std::uint8_t> payload = {});
    void SendToAll(const FrameHeader& header, std::string_view name,
                   std::span<const std::uint8_t> payload = {});

    // The number is for WaitUntilHandled.
    std::uint32_t SendNumbered(FrameHeader header, std::string_view name,
                               std::span<const std::uint8_t> payload = {});
    // Gives up on processes that don't answer, and doesn't wait for them again until they do.
    void WaitUntilHandled(std::uint32_t number);
    // Waits until all that was sent so far has been handled, with a number or without.
    void WaitForAll();

    // Handles what has arrived.
    void Receive();

private:
    using Clock = Peer::Clock;

    void Join();
    void ConnectToOthers();
    void Listen();
    void ServeForever(bool hasJoined);
    // Handles the first frame that was put aside, then one of every peer that has sent any. False if there
    // was none in time.
    bool Serve(Clock::duration timeout);

    void Accept();
    void AddPeer(int socket);
    void RemovePeer(PeerID id);
    void ServePeer(PeerID id, std::uint32_t events);
    void Take(PeerID id, Frame&& frame);
    void Handle(PeerID id, const Frame& frame);
    void Watch(int socket, PeerID id, std::uint32_t events, bool isNew) const;
    void Write(PeerID id, Peer& peer, const FrameHeader& header, std::string_view name,
               std::span<const std::uint8_t> payload = {}) const;

    Listener& listener;
    RuntimeFolder folder;
    const int epoll;
    int spareDescriptor;
    int listeningSocket = -1;
    std::map<PeerID, std::shared_ptr<Peer>> peers;
    PeerID lastPeer = 0;
    std::uint32_t lastNumber = 0;

    // Handlers that wait for others handle what comes meanwhile, and may then wait again. From some depth on,
    // frames are put aside until handlers have returned.
    unsigned depth = 0;
    std::deque<std::pair<PeerID, Frame>> putAside;
    std::chrono::milliseconds patience;
};

} // namespace SharedData
