// Another plug-in instance in a process of its own.
#pragma once

#include <sys/types.h>

#include <string>
#include <vector>

class PeerProcess {
public:
    // Runs tools/peer, which plays the instance. Ready for commands when this returns.
    explicit PeerProcess(const std::string& name = "");
    // With another program, which prints "ready" and then a line for each command.
    explicit PeerProcess(std::vector<std::string> command);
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

    pid_t GetID() const { return process; }

    // A stop has taken effect when this returns.
    void Signal(int number) const;

private:
    pid_t process = 0;
    int input = -1;
    int output = -1;
    std::string heard;
};
