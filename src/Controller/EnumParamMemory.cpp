/*
 * Pairs a numbered choice in memory with names for its values. The names are stored from the
 * range's minimum on, so a lookup subtracts the minimum first.
 */
#include "Controller/EnumParamMemory.h"

#include "Controller/ParamMemoryStorage.h"

#include <cstdint>

namespace Controller {

namespace {

value_range<unsigned> RangeOf(const std::vector<String>& names) {
    // An empty list gives a minimum above the maximum, which stands for no values; size minus one
    // would wrap around.
    if (names.empty())
        return {1, 0};
    return {0, static_cast<unsigned>(names.size() - 1)};
}

std::uint64_t CountValues(value_range<unsigned> range) {
    // Counted in 64 bits, since the full unsigned range has one value more than 32 bits can hold.
    // From 2 to 5 gives 4.
    return range.minimum > range.maximum ? 0 : std::uint64_t(range.maximum) - range.minimum + 1;
}

} // namespace

EnumParamMemory::EnumParamMemory(unsigned initial, value_range<unsigned> allowed, std::vector<String> names)
    : EnumParam(MakeParamMemoryStorage(initial)) {
    if (names.size() == CountValues(allowed))
        valueNames = std::move(names);
    SetRange(allowed);
    SetDefault(initial);
}

EnumParamMemory::EnumParamMemory(unsigned initial, std::vector<String> names)
    : EnumParam(MakeParamMemoryStorage(initial)), valueNames(std::move(names)) {
    // Reads the member, because the argument has been moved from.
    SetRange(RangeOf(valueNames));
    SetDefault(initial);
}

String EnumParamMemory::GetValueName(unsigned index) const {
    const auto range = GetRange();
    if (!range.Contains(index) || index - range.minimum >= valueNames.size())
        return {};
    // With a range from 2 to 5, index 3 gives the second name.
    return valueNames[index - range.minimum];
}

std::vector<String> MakeStringList(std::span<const char* const> texts) {
    return {texts.begin(), texts.end()};
}

} // namespace Controller
