// The user's regional settings, whatever the host has made of the process's own locale.
#pragma once

namespace Platform {

// '.' unless the user's locale names another ASCII character.
char GetUserDecimalSeparator();

} // namespace Platform
