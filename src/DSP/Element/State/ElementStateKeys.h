// The keys of an element's saved state that aren't parameter IDs. Part of the file format.
#pragma once

namespace DSP::ElementStateKeys {

inline constexpr const char* elementName = "Element Name";
inline constexpr const char* paramVersion = "Param Version";
inline constexpr const char* extraBytes = "Extra Bytes";

} // namespace DSP::ElementStateKeys
