// Carries an element's commands to the audio side and back.
#pragma once

#include "VyxBase/Util/ReaderWriterQueue.h"
#include "VyxBase/Util/Types.h"

#include <atomic>

namespace DSP {

class DSPCommand;
class Element;
class ElementHost;

// The audio side is whoever holds the processing lock. Only there do commands always keep their order.
class CommandQueues : public noncopyable {
public:
    CommandQueues(const Element& element, ElementHost& host);
    // Ends what is still under way, without executing it.
    ~CommandQueues();

    // Announce each command once, before Send or ExecuteHere takes ownership of it. [main thread]
    void Announce(DSPCommand* command);
    void Send(DSPCommand* command);

    // Executes the commands that wait and hands them back. Allocates nothing. [audio side]
    void ExecuteSent();

    // Executes both steps of a command one after the other, when no audio runs. [main thread and audio side]
    void ExecuteHere(DSPCommand* command);
    void ExecuteSentHere();

    // [main thread]
    void ProcessReturned();

private:
    // Blocks of up to 1024 slots. The UI side adds one whenever it needs more room, the audio side can't.
    using Queue = moodycamel::ReaderWriterQueue<DSPCommand*, 1024>;

    template <typename Function>
    static void TakeWaiting(Queue& queue, Function handle);
    static void ExecuteOnAudioSide(DSPCommand& command);
    static void ExecuteOnUISide(DSPCommand& command);
    void SendOrFinish(DSPCommand* command);
    void Finish(DSPCommand* command);
    void Return(DSPCommand* command);
    void ReturnKept();
    bool TakeKept(DSPCommand*& command);

    const Element& element;
    ElementHost& host;
    Queue toAudio{63};
    Queue toUI{1023};
    std::atomic<bool> hasSent = false; // since the audio side last looked: spares it a look into the queue

    // Commands that found no room on the way back. [audio side]
    DSPCommand* firstKept = nullptr;
    DSPCommand* lastKept = nullptr;
};

} // namespace DSP
