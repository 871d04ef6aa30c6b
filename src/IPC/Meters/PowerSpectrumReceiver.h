// Brings the power spectra of another instance to the audio thread.
#pragma once

#include "DSP/Meter/MeterResultBinding.h"
#include "DSP/Meter/PowerSpectrumResult.h"
#include "Platform/Base/LargePages.h"
#include "VyxBase/Util/VyxUUID.h"

#include <atomic>
#include <concepts>

namespace IPC {

// Of each batch only the last spectrum counts, and is dropped if it finds no room. To be replaced or
// destroyed only when no audio is processed.
class PowerSpectrumReceiver : public noncopyable {
public:
    using Provider = DSP::Meter::MeterResultProvider<DSP::Meter::PowerSpectrumResult>;

    struct ReceivedSpectrum {
        Util::VyxUUID source;
        DSP::Meter::PowerSpectrumResult spectrum;
    };

    PowerSpectrumReceiver();

    // Takes the spectra of this publisher from now on. Those not read yet stay. [main thread]
    void Attach(const Util::VyxUUID& publisher, Provider& provider);
    void Detach();

    // Whether there is somebody to receive from. [any thread]
    bool IsActive() const { return active.load(std::memory_order_acquire); }

    // Hands the function the oldest spectrum that wasn't read yet; false when there is none. [audio thread]
    template <std::invocable<const ReceivedSpectrum&> Function>
    bool ReadSpectrum(const Function& function) {
        const auto* const oldest = Peek();
        if (!oldest)
            return false;
        function(*oldest);
        Pop();
        return true;
    }

private:
    static constexpr std::size_t capacity = 7;

    void Write(const DSP::Meter::PowerSpectrumResult& spectrum);
    const ReceivedSpectrum* Peek() const;
    void Pop();

    std::atomic<bool> active = false;
    Util::VyxUUID source;
    // Both counts only grow, one by each side.
    std::atomic<std::uint64_t> readCount = 0;
    std::atomic<std::uint64_t> writeCount = 0;
    Platform::LargePageVector<ReceivedSpectrum> ring;
    DSP::Meter::MeterResultBinding<DSP::Meter::PowerSpectrumResult> binding;
};

} // namespace IPC
