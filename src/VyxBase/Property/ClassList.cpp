/*
 * Converts between the two forms in which a list may be kept, so a text is split or names are
 * joined only on demand.
 */
#include "VyxBase/Property/ClassList.h"

namespace Util {

std::vector<String> ClassList::GetNames() const {
    if (const auto* names = std::get_if<std::vector<String>>(&content))
        return *names;
    std::vector<String> names;
    std::get<String>(content).Split(' ', names);
    return names;
}

String ClassList::ToString() const {
    if (const auto* names = std::get_if<std::vector<String>>(&content))
        return String::Join(" ", *names);
    return std::get<String>(content);
}

} // namespace Util
