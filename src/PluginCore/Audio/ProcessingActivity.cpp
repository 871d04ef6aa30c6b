#include "PluginCore/Audio/ProcessingActivity.h"

#include <algorithm>
#include <chrono>

namespace {

constexpr std::uint32_t afterglow = 2500; // milliseconds

std::uint32_t GetTime() {
    using namespace std::chrono;
    const auto now = round<milliseconds>(steady_clock::now().time_since_epoch()).count();
    return std::max(static_cast<std::uint32_t>(now), 1u);
}

} // namespace

ProcessingActivity::Block::Block(ProcessingActivity& owner) : activity(owner), work(owner) {
    activity.lastBlock = GetTime();
    activity.processing = true;
    activity.lastThread = std::this_thread::get_id();
}

ProcessingActivity::Block::~Block() { activity.processing = false; }

bool ProcessingActivity::IsActive() const {
    if (processing)
        return true;
    const std::uint32_t last = lastBlock;
    return last != 0 && GetTime() - last < afterglow;
}

void ProcessingActivity::Stop() {
    processing = false;
    lastBlock = 0;
}
