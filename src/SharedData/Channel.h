// Connects this process with the user's other ones.
#pragma once

#include "SharedData/Peer.h"
#include "SharedData/RuntimeFolder.h"

#include <deque>
#include <memory>

namespace SharedData {

// Never destroyed. Everything happens under the main thread's lock. Who waits for others handles what they
// send meanwhile, so that processes that wait for each other get on.
class Channel {
public:
    using PeerID = std::uint64_t;

    // Called inside any operation that sends or waits.
    class Listener {
    public:
        virtual void OnConnected(PeerID peer) = 0;
        virtual void OnFrame(PeerID peer, const Frame& frame) = 0;
        virtual void OnDisconnected(PeerID peer) = 0;
        virtual void OnAnswersAgain(PeerID peer) = 0;

    protected:
        ~Listener() = default;
    };

    // Serves the other processes for the rest of this one's life.
    explicit Channel(Listener& frameListener);

    // Joins the other processes, which have announced their sources by then. When many start at once, that
    // may happen later.
    void Open();

    std::uint32_t TakeNumber() { return folder.TakeNumber(); }

    void Send(PeerID peer, const FrameHeader& header, std::string_view name,
              std::span<const std::uint8_t> payload = {});
    void SendToAll(const FrameHeader& header, std::string_view name,
                   std::span<const std::uint8_t> payload = {});

    // The number is for WaitUntilHandled.
    std::uint32_t SendNumbered(FrameHeader header, std::string_view name,
                               std::span<const std::uint8_t> payload = {});
    // Gives up on those that don't answer; they aren't waited for again until they do.
    void WaitUntilHandled(std::uint32_t number);
    // For all that was sent so far, with a number or without.
    void WaitForAll();

    // Handles what has arrived.
    void Receive();

private:
    using Clock = Peer::Clock;

    void Join();
    void ConnectToOthers();
    void Listen();
    void ServeForever(bool hasJoined);
    // One frame of every peer that has sent any, after the first that was put aside. False when none came in
    // that time.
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

    // Handlers that wait for others handle what comes meanwhile, whose handlers may wait too. At some depth
    // the rest is put aside for those who return.
    unsigned depth = 0;
    std::deque<std::pair<PeerID, Frame>> putAside;
    std::chrono::milliseconds patience;
};

} // namespace SharedData
