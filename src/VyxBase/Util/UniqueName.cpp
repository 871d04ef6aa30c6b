// Looks for the name itself and for its numbered copies in one pass.
#include "VyxBase/Util/UniqueName.h"

#include <algorithm>

String MakeUniqueName(const String& name, std::span<const String> others) {
    bool isTaken = false;
    std::uint64_t number = 2;
    for (const String& other : others) {
        if (other == name) {
            isTaken = true;
        } else if (other.StartsWith(name + " ")) {
            const auto used = other.Mid(name.GetLength() + 1).ToInt64();
            if (used && *used >= 2)
                number = std::max(number, static_cast<std::uint64_t>(*used) + 1);
        }
    }
    return isTaken ? name + " " + String::FromUInt64(number) : name;
}
