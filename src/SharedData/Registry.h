// The sources of one name in all processes, and the sinks in this one, with what they have subscribed to.
#pragma once

#include "SharedData/Channel.h"
#include "SharedData/SharedDataFunctions.h"

#include <string>

namespace SharedData {

// Sinks may be added and removed, and anything sent, while they are called.
class Registry {
public:
    static constexpr Channel::PeerID ownProcess = 0;

    struct Receiver {
        AudioEntry* audioEntry;
        SubscriptionEventEntry* eventEntry;
        MessageEntry* messageEntry;
        void* context;
    };

    explicit Registry(std::string registryName) : name(std::move(registryName)) {}

    const std::string& GetName() const { return name; }

    // Sources of other processes come with the peer that they belong to.
    void AddSource(std::uint32_t source, Channel::PeerID peer = ownProcess);
    void RemoveSource(std::uint32_t source);
    void RemoveSourcesOf(Channel::PeerID peer);
    // Calls all sinks.
    void Report(std::uint32_t source, SinkEvent event) const;
    void ReportSourcesOf(Channel::PeerID peer, SinkEvent event) const;

    std::vector<std::uint32_t> GetSources() const;
    std::vector<std::uint32_t> GetSourcesOf(Channel::PeerID peer) const;

    std::vector<std::uint32_t> GetOwnSources() const { return GetSourcesOf(ownProcess); }

    std::optional<Channel::PeerID> FindPeerOf(std::uint32_t source) const;
    bool HasSource(std::uint32_t source, Channel::PeerID peer = ownProcess) const;

    void AddSink(std::uint32_t sink, SinkEventEntry* entry, void* context);

    void RemoveSink(std::uint32_t sink) { sinks.erase(sink); }

    void Subscribe(std::uint32_t source, std::uint32_t sink, const Receiver& receiver);

    // Calls the function with every sink that has subscribed to the source.
    template <typename Function>
    void ForEachReceiver(std::uint32_t source, const Function& function) const {
        for (const std::uint32_t number : GetSinks()) {
            const auto sink = sinks.find(number);
            if (sink == sinks.end())
                continue;
            if (const auto receiver = sink->second.receivers.find(source);
                receiver != sink->second.receivers.end())
                function(Receiver(receiver->second));
        }
    }

private:
    struct Sink {
        SinkEventEntry* entry;
        void* context;
        std::map<std::uint32_t, Receiver> receivers; // by source
    };

    std::vector<std::uint32_t> GetSinks() const;

    const std::string name;
    std::map<std::uint32_t, Channel::PeerID> sources;
    std::map<std::uint32_t, Sink> sinks;
};

} // namespace SharedData
