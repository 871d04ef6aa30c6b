// Reads the user's locale without ever switching the process to it.
#include "Platform/Base/Locale.h"

#include <langinfo.h>
#include <locale.h>

namespace Platform {

char GetUserDecimalSeparator() {
    const locale_t user = newlocale(LC_NUMERIC_MASK, "", nullptr);
    if (!user)
        return '.';
    const char* separator = nl_langinfo_l(RADIXCHAR, user);
    const char first = separator ? separator[0] : '\0';
    freelocale(user);
    const bool isASCII = first != '\0' && !(first & 0x80);
    return isASCII ? first : '.';
}

} // namespace Platform
