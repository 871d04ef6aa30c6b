// The folder in which the user's processes find each other.
#pragma once

#include <chrono>
#include <cstdint>
#include <functional>
#include <string>
#include <vector>

namespace SharedData {

// Only for the user. Everything in it may be left over from processes that have died.
class RuntimeFolder {
public:
    RuntimeFolder();
    RuntimeFolder(const RuntimeFolder&) = delete;
    RuntimeFolder& operator=(const RuntimeFolder&) = delete;

    // If not, this process stays on its own.
    bool IsUsable() const { return !path.empty(); }

    // Counts from 1 for all processes together.
    std::uint32_t TakeNumber();

    // Runs the function while no other process does so. False when another one takes longer than patience.
    bool RunAlone(const std::function<void()>& function, std::chrono::milliseconds patience) const;

    std::string GetSocketPath(std::uint32_t number) const;
    std::vector<std::string> FindSockets() const;

private:
    std::string path;
    std::uint32_t ownCounter = 0;
    std::uint32_t* counter = &ownCounter; // in a file that the processes share
};

} // namespace SharedData
