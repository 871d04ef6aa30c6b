// Reads the script from the standard input, and handles what other instances send meanwhile.
#include "Platform/Base/MainLock.h"
#include "ScriptedPeer.h"

#include <iostream>
#include <mutex>

int main(int argumentCount, char** arguments) {
    const std::string name = argumentCount > 1 ? arguments[1] : "";
    if (name == "--help") {
        std::cout << ScriptedPeer::GetHelp();
        return 0;
    }
    std::optional<ScriptedPeer> peer;
    std::string line;
    {
        const std::lock_guard lock(Platform::MainLock::Get());
        peer.emplace(std::cout, name);
        std::cout << "ready" << std::endl;
    }
    // The lock is taken only after a line has arrived, so that other threads can work while this
    // one waits for input.
    while (std::getline(std::cin, line) && line != "quit") {
        const std::lock_guard lock(Platform::MainLock::Get());
        if (!peer->Run(line))
            std::cout << "unknown command: " << line << std::endl;
    }
    // The peer is destroyed here under the lock; left to the end of main, it would go after the
    // lock is released.
    const std::lock_guard lock(Platform::MainLock::Get());
    peer.reset();
}
