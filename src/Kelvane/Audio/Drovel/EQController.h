// The bands of an equaliser, whose number never changes.
#pragma once

#include "Kelvane/Audio/Drovel/EQBandController.h"

#include <memory>
#include <vector>

namespace Drovel {

// [main thread]
class EQController : public Trackable, noncopyable {
public:
    explicit EQController(std::vector<EQBandControllerOptions> options) {
        bands.reserve(options.size());
        for (auto& band : options)
            bands.push_back(
                std::make_unique<EQBandController>(std::move(band), static_cast<int>(bands.size()), *this));
    }

    int GetBandCount() const { return static_cast<int>(bands.size()); }

    // The index isn't checked and must lie from 0 to GetBandCount() - 1.
    EQBandController& GetBand(int index) const { return *bands[static_cast<std::size_t>(index)]; }

private:
    // Held by pointer, so a band's address stays the same when the vector moves.
    std::vector<std::unique_ptr<EQBandController>> bands;
};

} // namespace Drovel
