// CRC-16/ARC over a running value that starts at 0.
#pragma once

#include <cstddef>
#include <cstdint>

namespace Util::CRC16 {

void UpdateByte(std::uint16_t& value, std::uint8_t byte);
void Update(std::uint16_t& value, const void* bytes, std::size_t count);

} // namespace Util::CRC16
