/*
 * Keeps the slot in one constant-initialised atomic, so initialisers of other files can already
 * use it.
 */
#include "VyxBase/Util/ScopedGlobalOverride.h"

#include <atomic>

namespace Util {

namespace {

constinit std::atomic<std::uint64_t> slot = 0;

} // namespace

ScopedGlobalOverride ScopedGlobalOverride::Save() { return ScopedGlobalOverride(slot); }

std::uint64_t ScopedGlobalOverride::Restore() const { return slot.exchange(value); }

} // namespace Util
