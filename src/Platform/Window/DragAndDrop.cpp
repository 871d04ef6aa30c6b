/*
 * Turns a dragged list of URIs into local paths, leaving out the lines that give none.
 */
#include "Platform/Window/DragAndDrop.h"

#include "Platform/Window/FileURI.h"

#include <sstream>

namespace Platform {

std::vector<std::string> DraggedData::GetFiles() const {
    std::vector<std::string> files;
    const auto list = GetContent(fileListType);
    if (!list)
        return files;
    std::istringstream lines(std::string(list->begin(), list->end()));
    for (std::string line; std::getline(lines, line);) {
        // Lines of this format end in CR LF, and getline removes only the LF.
        if (line.ends_with('\r'))
            line.pop_back();
        if (auto path = GetPathOfURI(line))
            files.push_back(std::move(*path));
    }
    return files;
}

} // namespace Platform
