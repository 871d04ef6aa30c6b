// Another plug-in instance in a process of its own, played by tools/peer.
#pragma once

#include <sys/types.h>

#include <string>

class PeerProcess {
public:
    // Ready for commands when this returns.
    PeerProcess();
    ~PeerProcess();
    PeerProcess(const PeerProcess&) = delete;
    PeerProcess& operator=(const PeerProcess&) = delete;

    void Say(const std::string& command) const;
    // The next line that it prints; empty when none comes within some seconds.
    std::string Hear();

    std::string Ask(const std::string& command) {
        Say(command);
        return Hear();
    }

    // A stop has taken effect when this returns.
    void Signal(int number) const;

private:
    pid_t process = 0;
    int input = -1;
    int output = -1;
    std::string heard;
};
