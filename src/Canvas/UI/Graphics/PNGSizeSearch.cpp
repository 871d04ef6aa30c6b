/*
 * Searches for the smallest PNG by compressing the picture with many different options. Run goes
 * through the steps in order; they ask IsSmaller, which gets a size from Measure and lowers
 * smallest on success, and then put the winning option into best. Start keeps one future per
 * distinct group of settings in trials, so asking again costs nothing, and steps that know their
 * candidates beforehand start them side by side. Only compression runs on other threads; the
 * bitmap, best and the progress calls stay with the thread that called Run.
 */
#include "Canvas/UI/Graphics/PNGSizeSearch.h"

#include "Canvas/UI/Graphics/PNGCompressor.h"
#include "Platform/Base/BlockedSignals.h"

#include <algorithm>
#include <thread>

namespace UI {

namespace {

constexpr int filterCount = 6, firstSingleFilter = 1, lastSingleFilter = 4, allFilters = 5;
constexpr int strategyDefault = 0, strategyFiltered = 1;

} // namespace

PNGSizeSearch::PNGSizeSearch(Bmp::Bitmap& picture, bool withSixteenBits, const PNGProgress& report,
                             const PNGEncodeOptions& start)
    : bitmap(picture),
      sixteenBit(withSixteenBits),
      progress(report),
      caller(start),
      best(start),
      processors(std::max(1u, std::thread::hardware_concurrency())) {}

// Trials still running fail at their next write. The futures are declared last, so they are
// destroyed first and wait for the trials while the semaphore, rows and flag still exist.
PNGSizeSearch::~PNGSizeSearch() { cancelled = true; }

bool PNGSizeSearch::Run() {
    if (!TryFiltersAndStrategies())
        return false;
    TryWithoutPalette();
    if (!Report(18))
        return false;
    TryFilterPair();
    if (!Report(19))
        return false;
    TryOtherPaletteOrder();
    return TryDistances() && TryMemoryLevels() && TryTuning();
}

bool PNGSizeSearch::TryFiltersAndStrategies() {
    best.filter = allFilters;
    best.strategy = strategyDefault;
    // Trial 8, for instance, is filter 8 % 6 = 2 with strategy 8 / 6 = 1. TryFilterPair finds its
    // size again at strategy * 6 + filter.
    const auto getOptions = [this](unsigned trial) {
        auto options = caller;
        options.filter = static_cast<int>(trial) % filterCount;
        options.strategy = static_cast<int>(trial) / filterCount;
        return options;
    };
    for (unsigned trial = 0; trial < firstSizes.size(); ++trial) {
        if (!Report(trial))
            return false;
        // The first round queues all 18, but only after its report, so a caller that stops at once
        // starts none.
        for (unsigned each = 0; trial == 0 && each < firstSizes.size(); ++each)
            Start(getOptions(each));
        const auto options = getOptions(trial);
        firstSizes[trial] = Measure(options);
        if (IsSmaller(options)) {
            best.filter = options.filter;
            best.strategy = options.strategy;
        }
    }
    return true;
}

void PNGSizeSearch::TryWithoutPalette() {
    auto options = best;
    options.tryPalette = false;
    best.tryPalette = !IsSmaller(options);
}

void PNGSizeSearch::TryFilterPair() {
    if (best.filter < firstSingleFilter || best.filter > lastSingleFilter)
        return;
    int partner = allFilters;
    auto partnerSize = NoSize;
    for (int filter = firstSingleFilter; filter <= lastSingleFilter; ++filter) {
        const auto size = firstSizes[static_cast<std::size_t>(best.strategy * filterCount + filter)];
        if (filter != best.filter && size < partnerSize) {
            partner = filter;
            partnerSize = size;
        }
    }
    auto options = best;
    // The partner is the next best single filter under the same strategy. From here on best.filter
    // can be a mask: Sub with Up gives 0x10 | 0x20 = 0x30.
    options.filter = GetPNGFilterMask(best.filter) | GetPNGFilterMask(partner);
    if (IsSmaller(options))
        best.filter = options.filter;
}

void PNGSizeSearch::TryOtherPaletteOrder() {
    auto options = best;
    options.sortPalette = !caller.sortPalette;
    if (IsSmaller(options))
        best.sortPalette = options.sortPalette;
}

bool PNGSizeSearch::TryDistances() {
    // The seven rounds report steps 20 to 26; the memory levels go on from 27 to 35.
    unsigned step = 20;
    auto options = best;
    options.sortPalette = caller.sortPalette;
    if (options.strategy == strategyFiltered)
        options.strategy = strategyDefault;
    for (const int distance : {4096, 5783, 8192, 11585, 16384, 23170, 32767}) {
        if (!Report(step++))
            return false;
        options.tooFarDistance = distance;
        if (IsSmaller(options)) {
            best.tooFarDistance = distance;
            best.strategy = options.strategy;
        }
    }
    return true;
}

bool PNGSizeSearch::TryMemoryLevels() {
    constexpr int lowest = 1, highest = 9;
    auto options = best;
    for (int level = lowest; level <= highest; ++level) {
        if (!Report(static_cast<unsigned>(26 + level)))
            return false;
        // Runs in the first round alone and queues every level; Start skips those already tried.
        for (options.memLevel = lowest; level == lowest && options.memLevel <= highest; ++options.memLevel)
            Start(options);
        options.memLevel = level;
        if (level != caller.memLevel && IsSmaller(options))
            best.memLevel = level;
    }
    return true;
}

bool PNGSizeSearch::TryTuning() {
    if (!Report(35))
        return false;
    auto options = best;
    options.goodLength = 1032;
    options.maxLazy = options.niceLength = 458;
    options.maxChain = 8596;
    if (!IsSmaller(options))
        options.goodLength = options.maxLazy = options.niceLength = options.maxChain = -1;
    best = options;
    return Report(35);
}

bool PNGSizeSearch::Report(unsigned step) const {
    constexpr float stepCount = 37;
    return !progress || progress(static_cast<float>(step) * 100 / stepCount);
}

const PNGRows& PNGSizeSearch::GetRows(const PNGEncodeOptions& options) {
    // Both flags give index 3, neither gives 0. Each form is made once and then kept in place,
    // because running trials hold references to it.
    auto& made = rows[(options.tryPalette ? 2u : 0u) + (options.sortPalette ? 1u : 0u)];
    if (!made)
        made = MakePNGRows(bitmap, sixteenBit, options.tryPalette, options.sortPalette);
    return *made;
}

PNGSizeSearch::Settings PNGSizeSearch::GetSettings(const PNGEncodeOptions& options) {
    // The distance and the four tuning values aren't part of the key, so trials that differ only
    // in them share the first result.
    return {GetPNGFilterMask(options.filter), options.strategy, options.memLevel, options.tryPalette,
            options.sortPalette};
}

void PNGSizeSearch::Start(const PNGEncodeOptions& options, std::launch policy) {
    const Settings settings = GetSettings(options);
    if (trials.contains(settings))
        return;
    const Platform::BlockedSignals blocked;
    // GetRows runs here on the calling thread, since it may recolour the bitmap; the trial only
    // reads the rows. The right side is evaluated first, so if async throws, no empty entry stays
    // behind.
    trials[settings] = std::async(policy, [this, options, &picture = GetRows(options)] {
                           // Lets no more trials compress at once than there are processors; the
                           // others wait here.
                           processors.acquire();
                           const Util::ScopeGuard release([this] { processors.release(); });
                           const auto file = CompressPNG(picture, options, &cancelled);
                           // As smallest starts at NoSize, a failed trial can't win.
                           return file ? std::uint64_t(file->size()) : NoSize;
                       }).share();
}

std::uint64_t PNGSizeSearch::Measure(const PNGEncodeOptions& options) {
    // If there is no trial yet, the deferred one runs inside get, on this thread.
    Start(options, std::launch::deferred);
    return trials.at(GetSettings(options)).get();
}

bool PNGSizeSearch::IsSmaller(const PNGEncodeOptions& options) {
    const auto size = Measure(options);
    // A tie keeps the earlier settings.
    if (size >= smallest)
        return false;
    smallest = size;
    return true;
}

} // namespace UI
