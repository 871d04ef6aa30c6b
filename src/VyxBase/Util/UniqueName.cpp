// Looks for the name itself and for its numbered copies in one pass.
#include "VyxBase/Util/UniqueName.h"

#include <algorithm>
#include <limits>

String MakeUniqueName(const String& name, std::span<const String> others) {
    bool isTaken = false;
    std::int64_t number = 2;
    for (const String& other : others) {
        if (other == name) {
            isTaken = true;
        } else if (other.StartsWith(name + " ")) {
            const auto used = other.Mid(name.GetLength() + 1).ToInt64();
            // No number follows the largest one, so it doesn't count.
            if (used && *used < std::numeric_limits<std::int64_t>::max())
                number = std::max(number, *used + 1);
        }
    }
    return isTaken ? name + " " + String::FromInt64(number) : name;
}
