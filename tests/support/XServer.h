// A display that nobody sees, for tests of real windows.
#pragma once

#include <sys/types.h>

#include <string>
#include <vector>

namespace TestSupport {

// Xvfb on a free number, which DISPLAY names while this lives, and xdotool as its user. The screen has room
// for an editor with two pixels per point.
class XServer {
public:
    explicit XServer(bool withWindowManager = false, int bitsPerPixel = 24);
    ~XServer();
    XServer(const XServer&) = delete;
    XServer& operator=(const XServer&) = delete;

    // With arguments as for xdotool; returns what it prints, without the line's end.
    std::string Do(const std::string& command) const;

    // Between the two, programs wait for the server, as over a slow line.
    void Pause() const;
    void Resume() const;

private:
    // Returns the first line of a single word that the program prints.
    std::string Start(std::vector<std::string> command);

    std::string oldDisplay;
    std::vector<pid_t> programs;
    std::vector<int> outputs;
};

} // namespace TestSupport
