// Table-driven CRC-16 for the reflected polynomial 0xA001.
#include "VyxBase/Util/CRC16.h"

#include <array>

namespace Util::CRC16 {

namespace {

// Each entry is the CRC of one byte from 0. For 0x80, seven shifts reach 1 and the eighth gives
// 0xA001.
constexpr std::array<std::uint16_t, 256> Table = [] {
    std::array<std::uint16_t, 256> table{};
    for (unsigned i = 0; i < table.size(); ++i) {
        unsigned value = i;
        for (int bit = 0; bit < 8; ++bit)
            value = value >> 1 ^ (value & 1 ? 0xA001 : 0);
        table[i] = static_cast<std::uint16_t>(value);
    }
    return table;
}();

} // namespace

void UpdateByte(std::uint16_t& value, std::uint8_t byte) {
    value = static_cast<std::uint16_t>(value >> 8 ^ Table[(value ^ byte) & 0xFF]);
}

// A running value carries everything needed, so data may be split over several calls at will; a
// count of 0 changes nothing.
void Update(std::uint16_t& value, const void* bytes, std::size_t count) {
    const auto* next = static_cast<const std::uint8_t*>(bytes);
    for (std::size_t i = 0; i < count; ++i)
        UpdateByte(value, next[i]);
}

} // namespace Util::CRC16
