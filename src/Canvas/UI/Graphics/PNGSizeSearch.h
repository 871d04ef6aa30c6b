// Looks for the settings that make a picture's PNG file smallest.
#pragma once

#include "Canvas/UI/Graphics/PNGEncoder.h"
#include "Canvas/UI/Graphics/PNGRows.h"
#include "VyxBase/Util/Types.h"

#include <array>
#include <atomic>
#include <cstdint>
#include <future>
#include <map>
#include <optional>
#include <semaphore>

namespace UI {

// Each step starts from the best settings of those before; what makes no smaller file changes nothing.
class PNGSizeSearch : noncopyable {
public:
    PNGSizeSearch(Bmp::Bitmap& picture, bool withSixteenBits, const PNGProgress& report,
                  const PNGEncodeOptions& start);
    ~PNGSizeSearch();

    // False when it was stopped.
    bool Run();

    const PNGEncodeOptions& GetBestOptions() const { return best; }

    const PNGRows& GetRows(const PNGEncodeOptions& options);

private:
    static constexpr std::uint64_t NoSize = 1'000'000'000;

    // The options that make a difference to the file.
    using Settings = std::array<int, 5>;
    static Settings GetSettings(const PNGEncodeOptions& options);

    bool TryFiltersAndStrategies();
    void TryWithoutPalette();
    void TryFilterPair();
    void TryOtherPaletteOrder();
    bool TryDistances();
    bool TryMemoryLevels();
    bool TryTuning();

    bool Report(unsigned step) const;
    // Lets the trial run beside others; Measure waits for it.
    void Start(const PNGEncodeOptions& options, std::launch policy = std::launch::async);
    std::uint64_t Measure(const PNGEncodeOptions& options);
    // Whether the file becomes smaller than the smallest so far.
    bool IsSmaller(const PNGEncodeOptions& options);

    Bmp::Bitmap& bitmap;
    const bool sixteenBit;
    const PNGProgress& progress;
    const PNGEncodeOptions caller;

    PNGEncodeOptions best;
    std::uint64_t smallest = NoSize;
    std::array<std::uint64_t, 18> firstSizes{}; // by strategy, then by filter

    std::array<std::optional<PNGRows>, 4> rows;
    std::counting_semaphore<> processors;
    std::atomic<bool> cancelled = false;
    std::map<Settings, std::shared_future<std::uint64_t>> trials; // waits for them when destroyed
};

} // namespace UI
