// What programs hand each other: the clipboard, and what is being dragged.
#pragma once

#include "Platform/Base/Pasteboard.h"
#include "Platform/Window/X11/Connection.h"

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <vector>

namespace Platform::X11 {

class X11Desktop;

class Selections {
public:
    explicit Selections(X11Desktop& itsDesktop);
    ~Selections();
    Selections(const Selections&) = delete;
    Selections& operator=(const Selections&) = delete;

    // The window that owns and receives; never shown.
    WindowID GetWindow() const { return window; }

    // Offers these to other programs until one of them takes the selection over.
    void Own(Atom selection, Pasteboard::Contents contents);
    void Disown(Atom selection);
    // Waits at most two seconds for another program's answer.
    std::optional<Pasteboard::Bytes> Get(Atom selection, const std::string& type);

    // The names that a type goes by, the best one first.
    std::vector<AtomID> GetTargets(const std::string& type) const;

    // Whether the event was about a selection.
    bool HandleEvent(const Event& event);

private:
    struct Request {
        AtomID selection = 0;
        AtomID target = 0;
        bool isDone = false;
        bool isIncremental = false;
        std::optional<Pasteboard::Bytes> answer{};
    };

    std::optional<Pasteboard::Bytes> Fetch(AtomID selection, AtomID target, bool& timedOut);
    void Answer(const Event& event);
    bool Offer(WindowID requestor, AtomID property, AtomID target, const Pasteboard::Contents& contents,
               std::uint32_t since) const;
    void Receive(const Event& event);
    void ReceivePart(const Event& event);

    struct Owned {
        Pasteboard::Contents contents;
        std::uint32_t since = 0;
    };

    X11Desktop& desktop;
    const Connection& connection;
    WindowID window = 0;
    std::map<AtomID, Owned> owned;
    Request* request = nullptr;
};

} // namespace Platform::X11
