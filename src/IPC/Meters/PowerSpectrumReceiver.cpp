/*
 * Passes spectra to the audio thread through a ring without locks. Only Write advances writeCount
 * and only Pop advances readCount; each side publishes its step with release and reads the other's
 * count with acquire.
 */
#include "IPC/Meters/PowerSpectrumReceiver.h"

namespace IPC {

PowerSpectrumReceiver::PowerSpectrumReceiver()
    : binding([this](const std::vector<DSP::Meter::PowerSpectrumResult*>& batch) { Write(*batch.back()); }) {}

void PowerSpectrumReceiver::Attach(const Util::VyxUUID& publisher, Provider& provider) {
    ring.resize(capacity); // not before, since most instances never receive
    source = publisher;
    binding.AddResultProvider(&provider);
    // Set last, so that whoever sees IsActive give true also sees the ring at its full size.
    active.store(true, std::memory_order_release);
}

void PowerSpectrumReceiver::Detach() {
    active.store(false, std::memory_order_release);
    binding.AddResultProvider(nullptr);
}

void PowerSpectrumReceiver::Write(const DSP::Meter::PowerSpectrumResult& spectrum) {
    const auto written = writeCount.load(std::memory_order_relaxed);
    // With 9 written and 2 read all 7 slots are unread, and the new spectrum is dropped. With 3
    // read, it goes to slot 9 % 7 = 2.
    if (written - readCount.load(std::memory_order_acquire) == capacity)
        return;
    ring[written % capacity] = {source, spectrum};
    writeCount.store(written + 1, std::memory_order_release);
}

const PowerSpectrumReceiver::ReceivedSpectrum* PowerSpectrumReceiver::Peek() const {
    const auto read = readCount.load(std::memory_order_relaxed);
    return read == writeCount.load(std::memory_order_acquire) ? nullptr : &ring[read % capacity];
}

void PowerSpectrumReceiver::Pop() { readCount.fetch_add(1, std::memory_order_release); }

} // namespace IPC
