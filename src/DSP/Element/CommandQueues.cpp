/*
 * Moves commands between the UI side and the audio side until they are done. Send puts a command
 * in toAudio, ExecuteSent runs it and returns it through toUI, and ProcessReturned runs its UI
 * step, then sends it again or deletes it. The pending flag decides which: a step that returns
 * false clears it. Commands that find no room in toUI wait in a linked list, while ExecuteHere and
 * ExecuteSentHere run both steps in the calling thread.
 */
#include "DSP/Element/CommandQueues.h"

#include "DSP/Element/DSPCommand.h"
#include "DSP/Element/ElementHost.h"

#include <new>
#include <utility>
#include <vector>

namespace DSP {

CommandQueues::CommandQueues(const Element& owner, ElementHost& elementHost)
    : element(owner), host(elementHost) {}

CommandQueues::~CommandQueues() {
    DSPCommand* command = nullptr;
    while (toAudio.try_dequeue(command))
        Finish(command);
    while (toUI.try_dequeue(command))
        Finish(command);
    while (TakeKept(command))
        Finish(command);
}

void CommandQueues::Announce(DSPCommand* command) { host.AddPendingCommand(&element, command); }

void CommandQueues::Send(DSPCommand* command) {
    if (toAudio.enqueue(command)) {
        // Set after the enqueue and with release order, so that whoever sees the flag also finds
        // the command.
        hasSent.store(true, std::memory_order_release);
        return;
    }
    Finish(command);
    throw std::bad_alloc();
}

// Leaves what arrives meanwhile for the next turn. Circulating commands could otherwise keep both sides in
// here for as long as each finds what the other has just sent.
template <typename Function>
void CommandQueues::TakeWaiting(Queue& queue, Function handle) {
    DSPCommand* command = nullptr;
    // With three commands waiting, at most three are handled, even if a fourth arrives meanwhile.
    for (auto waiting = queue.size_approx(); waiting > 0 && queue.try_dequeue(command); --waiting)
        handle(command);
}

void CommandQueues::ExecuteSent() {
    ReturnKept();
    // The plain load spares blocks without new commands the exchange. The flag is cleared before
    // the queue is read, so a command sent from now on sets it again.
    if (!hasSent.load(std::memory_order_relaxed) || !hasSent.exchange(false, std::memory_order_acquire))
        return;
    const Util::ScopeGuard leaveRest([this] { // if a command throws, the others follow with the next block
        if (toAudio.size_approx() > 0)
            hasSent.store(true, std::memory_order_release);
    });
    TakeWaiting(toAudio, [this](DSPCommand* command) {
        // Sends the command back even if Execute throws, as deleting it is left to the UI side.
        const Util::ScopeGuard goBack([&] { Return(command); });
        ExecuteOnAudioSide(*command);
    });
}

void CommandQueues::ReturnKept() {
    while (firstKept) {
        // Once it is in the queue, the command belongs to the UI side.
        DSPCommand* const next = std::exchange(firstKept->nextKept, nullptr);
        // On failure the link is restored, so the list is unchanged and the next block tries
        // again.
        if (!toUI.try_enqueue(firstKept)) {
            firstKept->nextKept = next;
            return;
        }
        firstKept = next;
    }
}

void CommandQueues::Return(DSPCommand* command) {
    // While A is kept, B goes behind it even if toUI has room again, so commands return in the
    // order they ran.
    if (!firstKept && toUI.try_enqueue(command))
        return;
    (firstKept ? lastKept->nextKept : firstKept) = command;
    lastKept = command;
}

bool CommandQueues::TakeKept(DSPCommand*& command) {
    command = firstKept;
    if (!command)
        return false;
    firstKept = command->nextKept;
    // Cleared because a circulating command may be kept again, and the last one must end the list.
    command->nextKept = nullptr;
    return true;
}

void CommandQueues::ExecuteHere(DSPCommand* command) {
    ExecuteOnAudioSide(*command);
    ExecuteOnUISide(*command);
    SendOrFinish(command);
}

void CommandQueues::ExecuteSentHere() {
    std::vector<DSPCommand*> circulating; // sent again only at the end, or this would never end
    const auto finishStep = [&](DSPCommand* command) {
        ExecuteOnUISide(*command);
        if (command->pending)
            circulating.push_back(command);
        else
            Finish(command);
    };
    DSPCommand* command = nullptr;
    // Kept commands have had their audio step, so only the UI step is left. Those in toUI stay
    // there for ProcessReturned.
    while (TakeKept(command))
        finishStep(command);
    while (toAudio.try_dequeue(command)) {
        ExecuteOnAudioSide(*command);
        finishStep(command);
    }
    for (DSPCommand* again : circulating)
        Send(again);
}

void CommandQueues::ProcessReturned() {
    TakeWaiting(toUI, [this](DSPCommand* command) {
        ExecuteOnUISide(*command);
        SendOrFinish(command);
    });
}

void CommandQueues::ExecuteOnAudioSide(DSPCommand& command) {
    if (command.pending && !command.Execute())
        command.pending = false;
}

void CommandQueues::ExecuteOnUISide(DSPCommand& command) {
    // A cancelled command skips its UI step and is then finished, not sent again.
    if (command.cancelled)
        command.pending = false;
    if (command.pending && !command.ExecuteOnUIThread())
        command.pending = false;
}

void CommandQueues::SendOrFinish(DSPCommand* command) {
    if (command->pending)
        Send(command);
    else
        Finish(command);
}

void CommandQueues::Finish(DSPCommand* command) {
    host.RemovePendingCommand(&element, command);
    delete command;
}

} // namespace DSP
