/*
 * Holds the table of type factories and runs them to fill a serializer.
 */
#include "Kelvane/Property/PropertyType.h"

namespace Kelvane::PropertyTypes {

std::unordered_map<std::string, Factory>& Registry() {
    static std::unordered_map<std::string, Factory> types;
    return types;
}

void InstallInto(Util::PropertySerializer& serializer) {
    if (!serializer.importedTables.insert(Util::VyxUUID()).second)
        return;
    for (const auto& [key, makeInfo] : Registry())
        serializer.AddTypeRegistration(key, makeInfo());
}

} // namespace Kelvane::PropertyTypes
