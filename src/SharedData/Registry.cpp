/*
 * Records which process each source belongs to and which sinks want its data, and tells the sinks
 * when sources come and go. As the callbacks may change both maps, loops that make calls run over
 * copied numbers and look each one up again. A subscription ends with its source or its sink.
 */
#include "SharedData/Registry.h"

namespace SharedData {

void Registry::AddSource(std::uint32_t source, Channel::PeerID peer) {
    // A known source keeps its peer and isn't reported twice. It is stored before the report, so
    // that a sink can subscribe from within its callback.
    if (sources.emplace(source, peer).second)
        Report(source, SourceAdded);
}

void Registry::RemoveSource(std::uint32_t source) {
    if (sources.erase(source) == 0)
        return;
    Report(source, SourceRemoved);
    // Only after the report, so that receivers can still be reached while the sinks are being
    // told.
    for (auto& [number, sink] : sinks)
        sink.receivers.erase(source);
}

void Registry::RemoveSourcesOf(Channel::PeerID peer) {
    // Goes over a copy, because RemoveSource erases from the map.
    for (const std::uint32_t source : GetSourcesOf(peer))
        RemoveSource(source);
}

void Registry::ReportSourcesOf(Channel::PeerID peer, SinkEvent event) const {
    for (const std::uint32_t source : GetSourcesOf(peer))
        Report(source, event);
}

std::vector<std::uint32_t> Registry::GetSources() const {
    std::vector<std::uint32_t> numbers;
    for (const auto& [source, peer] : sources)
        numbers.push_back(source);
    return numbers;
}

std::vector<std::uint32_t> Registry::GetSourcesOf(Channel::PeerID peer) const {
    std::vector<std::uint32_t> numbers;
    for (const auto& [source, owner] : sources)
        if (owner == peer)
            numbers.push_back(source);
    return numbers;
}

std::optional<Channel::PeerID> Registry::FindPeerOf(std::uint32_t source) const {
    const auto found = sources.find(source);
    return found == sources.end() ? std::nullopt : std::optional(found->second);
}

bool Registry::HasSource(std::uint32_t source, Channel::PeerID peer) const {
    // An unknown source gives an empty optional, which equals no peer.
    return FindPeerOf(source) == peer;
}

void Registry::AddSink(std::uint32_t sink, SinkEventEntry* entry, void* context) {
    sinks.emplace(sink, Sink{entry, context, {}});
}

void Registry::Subscribe(std::uint32_t source, std::uint32_t sink, const Receiver& receiver) {
    const auto found = sinks.find(sink);
    // A receiver for an unknown source would never be cleared away, as RemoveSource returns early
    // for those.
    if (found != sinks.end() && sources.contains(source))
        found->second.receivers.emplace(source, receiver);
}

std::vector<std::uint32_t> Registry::GetSinks() const {
    std::vector<std::uint32_t> numbers;
    for (const auto& [number, sink] : sinks)
        numbers.push_back(number);
    return numbers;
}

void Registry::Report(std::uint32_t source, SinkEvent event) const {
    // If sink 4 removes sink 7 in its callback, 7 is skipped and 9 is still called. Sinks added
    // meanwhile have to wait for the next event.
    for (const std::uint32_t number : GetSinks())
        if (const auto sink = sinks.find(number); sink != sinks.end())
            sink->second.entry(source, event, sink->second.context);
}

} // namespace SharedData
