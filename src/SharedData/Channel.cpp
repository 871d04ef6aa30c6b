/*
 * Links the user's processes through Unix sockets in a shared folder and passes frames among them.
 * Open connects to the sockets that it finds, listens on one of its own and leaves a detached
 * thread serving them. Serve is the step that both this thread and waiting calls run: it reads
 * events from epoll, and a frame goes through ServePeer and Take to Handle, which calls the
 * listener and acknowledges numbered frames. SendNumbered and WaitUntilHandled rely on these
 * acknowledgements. Peers, depth and patience are shared between threads, so callers must hold the
 * main thread's lock.
 */
#include "SharedData/Channel.h"

#include "Platform/Base/BlockedSignals.h"
#include "SharedData/MainThreadLock.h"

#include <sys/epoll.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

#include <algorithm>
#include <cstring>
#include <thread>
#include <vector>

namespace SharedData {

using namespace std::chrono_literals;

namespace {

// How long a call waits for a peer that doesn't answer, and how much longer while frames still arrive.
constexpr std::chrono::milliseconds maxPatience = 250ms;
constexpr std::chrono::milliseconds grace = 100ms;

constexpr unsigned maxDepth = 10;

constexpr Channel::PeerID listeningID = 0;

int OpenSocket() { return socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0); }

// Calls connect or bind. False also if the path is too long.
template <typename Function>
bool Attach(Function function, int descriptor, const std::string& path) {
    sockaddr_un address{};
    address.sun_family = AF_UNIX;
    // The cleared address supplies the terminating zero, so of the 108 bytes on Linux, 107 are
    // left for the path.
    if (path.size() >= sizeof address.sun_path)
        return false;
    std::memcpy(address.sun_path, path.c_str(), path.size());
    return function(descriptor, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0;
}

// Deletes the socket's file, which would stay behind. A process that the host forks off leaves it alone.
struct OwnSocketFile {
    ~OwnSocketFile() {
        if (process == getpid())
            unlink(path.c_str());
    }

    std::string path;
    pid_t process = 0;
} ownSocketFile;

} // namespace

Channel::Channel(Listener& frameListener)
    : listener(frameListener),
      epoll(epoll_create1(EPOLL_CLOEXEC)),
      spareDescriptor(OpenSocket()),
      patience(maxPatience) {}

void Channel::Open() {
    if (!folder.IsUsable() || epoll < 0)
        return;
    const bool hasJoined = folder.RunAlone([this] { Join(); }, maxPatience);
    const Platform::BlockedSignals blocked;
    std::thread(&Channel::ServeForever, this, hasJoined).detach();
    WaitForAll();
}

void Channel::Join() {
    // Connecting comes first, while this process has no socket file of its own that it could find
    // there.
    ConnectToOthers();
    Listen();
}

void Channel::ConnectToOthers() {
    for (const std::string& path : folder.FindSockets()) {
        const int descriptor = OpenSocket();
        if (Attach(connect, descriptor, path)) {
            AddPeer(descriptor);
            continue;
        }
        if (errno == ECONNREFUSED)
            unlink(path.c_str()); // its process has died
        close(descriptor);
    }
}

void Channel::Listen() {
    const std::string path = folder.GetSocketPath(folder.TakeNumber());
    listeningSocket = OpenSocket();
    if (!Attach(bind, listeningSocket, path))
        return;
    ownSocketFile.path = path;
    ownSocketFile.process = getpid();
    listen(listeningSocket, SOMAXCONN);
    Watch(listeningSocket, listeningID, EPOLLIN, true);
}

void Channel::ServeForever(bool hasJoined) {
    const auto join = [this] {
        // Taken inside the callback, so that the main thread isn't held up while RunAlone waits
        // for its turn.
        const std::lock_guard lock(GetMainThreadLock());
        Join();
    };
    while (!hasJoined) {
        std::this_thread::sleep_for(100ms); // without a free file descriptor, the attempt ends at once
        hasJoined = folder.RunAlone(join, 1s);
    }
    for (;;) {
        epoll_event event;
        // Waits without the lock, merely to wake up. The event is dropped, since epoll reports it
        // to Serve again while it is pending. If another thread has dealt with it by then,
        // Serve(0ms) returns at once.
        if (epoll_wait(epoll, &event, 1, -1) <= 0)
            continue;
        const std::lock_guard lock(GetMainThreadLock());
        do
            Serve(0ms);
        while (!putAside.empty());
    }
}

bool Channel::Serve(Clock::duration timeout) {
    const bool isBehind = depth < maxDepth && !putAside.empty();
    if (isBehind) {
        const auto [id, frame] = std::move(putAside.front());
        putAside.pop_front();
        Handle(id, frame);
        timeout = {};
    }
    epoll_event events[16];
    // A passed deadline gives a negative time, for which epoll_wait would wait forever. Rounding
    // up turns 0.4 ms into 1 ms; rounding down would give 0 and spin until the deadline.
    const auto wait = std::max(0ms, std::chrono::ceil<std::chrono::milliseconds>(timeout));
    const int count = epoll_wait(epoll, events, std::size(events), static_cast<int>(wait.count()));
    for (int i = 0; i < count; ++i) {
        if (events[i].data.u64 == listeningID)
            Accept();
        else
            ServePeer(events[i].data.u64, events[i].events);
    }
    return isBehind || count > 0;
}

void Channel::Accept() {
    const int descriptor = accept4(listeningSocket, nullptr, nullptr, SOCK_CLOEXEC | SOCK_NONBLOCK);
    if (descriptor >= 0)
        return AddPeer(descriptor);
    if (errno != EMFILE && errno != ENFILE)
        return;
    // A host with too many open files turns others away. Left waiting, they would keep the thread busy.
    close(spareDescriptor);
    close(accept4(listeningSocket, nullptr, nullptr, SOCK_CLOEXEC | SOCK_NONBLOCK));
    spareDescriptor = OpenSocket();
}

void Channel::AddPeer(int socket) {
    const PeerID id = ++lastPeer;
    peers.emplace(id, std::make_shared<Peer>(socket));
    Watch(socket, id, EPOLLIN, true);
    listener.OnConnected(id);
}

void Channel::RemovePeer(PeerID id) {
    const auto peer = peers.extract(id);
    if (!peer)
        return;
    // If the peer is being served right now, its socket stays open a little longer.
    epoll_ctl(epoll, EPOLL_CTL_DEL, peer.mapped()->GetSocket(), nullptr);
    std::erase_if(putAside, [id](const auto& entry) { return entry.first == id; });
    listener.OnDisconnected(id);
}

// Handling a frame may serve the same peer again, or lose it.
void Channel::ServePeer(PeerID id, std::uint32_t events) {
    const auto found = peers.find(id);
    // An earlier event of the same batch may have removed the peer.
    if (found == peers.end())
        return;
    const auto peer = found->second;
    if (events & EPOLLOUT) {
        peer->SendRest();
        if (!peer->HasUnsent())
            Watch(peer->GetSocket(), id, EPOLLIN, false);
    }
    if (auto frame = peer->Receive())
        Take(id, std::move(*frame));
    if (peer->IsClosed())
        RemovePeer(id);
}

void Channel::Take(PeerID id, Frame&& frame) {
    // Acknowledgements are dealt with at any depth. Put aside, they would keep the handler that
    // needs them waiting until its deadline.
    if (frame.header.kind == FrameKind::Acknowledgement) {
        const auto peer = peers.find(id);
        if (peer != peers.end() && peer->second->OnAcknowledgement(frame.header.number))
            listener.OnAnswersAgain(id);
        return;
    }
    // Once something is put aside, later frames queue behind it to keep their order, even if the
    // depth would allow handling them. Messages without a number are the exception and are handled
    // at once.
    const bool isForOneProcess = frame.header.kind == FrameKind::Message && frame.header.number == 0;
    if (isForOneProcess || (depth < maxDepth && putAside.empty()))
        Handle(id, frame);
    else
        putAside.emplace_back(id, std::move(frame));
}

void Channel::Handle(PeerID id, const Frame& frame) {
    // The handlers' own waits must end before the sender of this frame stops waiting.
    const auto outerPatience = patience;
    // A sender that waits 250 ms leaves this handler 187 ms, and a process that it asks in turn
    // 140 ms, so the innermost wait ends first. Zero leaves the patience as it is.
    if (frame.header.patience > 0)
        patience = std::min(patience, std::chrono::milliseconds(frame.header.patience) * 3 / 4);
    ++depth;
    listener.OnFrame(id, frame);
    --depth;
    patience = outerPatience;
    // Sent after the handler has returned, as the sender takes it to mean that the frame was
    // handled. Send looks the peer up again, since it may be gone by now.
    if (frame.header.number != 0)
        Send(id, {.kind = FrameKind::Acknowledgement, .number = frame.header.number}, {});
}

void Channel::Watch(int socket, PeerID id, std::uint32_t events, bool isNew) const {
    epoll_event event{};
    event.events = events;
    event.data.u64 = id;
    epoll_ctl(epoll, isNew ? EPOLL_CTL_ADD : EPOLL_CTL_MOD, socket, &event);
}

void Channel::Write(PeerID id, Peer& peer, const FrameHeader& header, std::string_view name,
                    std::span<const std::uint8_t> payload) const {
    const bool hadUnsent = peer.HasUnsent();
    FrameHeader complete = header;
    complete.nameSize = static_cast<std::uint32_t>(name.size());
    complete.size = static_cast<std::uint32_t>(name.size() + payload.size());
    if (complete.size > Frame::maxSize)
        return;
    peer.Send(complete, name, payload);
    // Watched for writing only while something is unsent, as a writable socket would wake the
    // thread over and over. ServePeer ends it when the rest has been sent.
    if (peer.HasUnsent() && !hadUnsent)
        Watch(peer.GetSocket(), id, EPOLLIN | EPOLLOUT, false);
}

void Channel::Send(PeerID id, const FrameHeader& header, std::string_view name,
                   std::span<const std::uint8_t> payload) {
    if (const auto peer = peers.find(id); peer != peers.end())
        Write(id, *peer->second, header, name, payload);
}

void Channel::SendToAll(const FrameHeader& header, std::string_view name,
                        std::span<const std::uint8_t> payload) {
    for (const auto& [id, peer] : peers)
        Write(id, *peer, header, name, payload);
}

std::uint32_t Channel::SendNumbered(FrameHeader header, std::string_view name,
                                    std::span<const std::uint8_t> payload) {
    // Checked before any peer is awaited: Write would drop the frame, and its acknowledgement
    // would never come.
    if (name.size() + payload.size() > Frame::maxSize)
        return 0;
    // Zero marks a frame that wants no acknowledgement, so it is skipped when 4294967295 wraps
    // around.
    if (++lastNumber == 0)
        ++lastNumber;
    header.number = lastNumber;
    header.patience = static_cast<std::uint32_t>(patience.count());
    const auto deadline = Clock::now() + patience;
    for (const auto& [id, peer] : peers) {
        Write(id, *peer, header, name, payload);
        peer->Await(header.number, deadline);
    }
    return header.number;
}

void Channel::WaitUntilHandled(std::uint32_t number) {
    for (;;) {
        auto deadline = Clock::time_point::max();
        for (const auto& [id, peer] : peers)
            if (peer->IsAwaited(number))
                deadline = std::min(deadline, peer->GetFirstDeadline());
        if (deadline == Clock::time_point::max())
            break;
        const bool served = Serve(deadline - Clock::now());
        // The grace applies if something was served. With a deadline at 250 ms, a check at 300 ms
        // then counts as 200 and the peer stays, while at 350 ms it is given up. If nothing was
        // served, 250 ms is the end.
        const auto now = Clock::now() - (served ? grace : 0ms);
        for (const auto& [id, peer] : peers)
            if (peer->GetFirstDeadline() <= now)
                peer->StopWaiting();
    }
    while (depth == 0 && !putAside.empty())
        Serve(0ms);
}

// Stops after a while, as some may go on sending.
void Channel::Receive() {
    const auto end = Clock::now() + patience;
    while (Serve(0ms) && Clock::now() < end) {
    }
}

// The sockets keep the order, so the acknowledgement of this empty frame shows that a peer has
// handled what was sent to it before.
void Channel::WaitForAll() { WaitUntilHandled(SendNumbered({.kind = FrameKind::Hello}, {})); }

} // namespace SharedData
