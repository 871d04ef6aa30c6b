/*
 * Turns directories into dotted key paths and lists the keys of the object found there, looked up
 * anew from the root each time.
 */
#include "Kelvane/DebugEditor/KVCHierarchyProvider.h"

namespace KelvaneAudio {

using namespace VyxBase::Hierarchy;

std::string GetKeyPath(const DirectoryPath& directory) {
    std::string path;
    // For no names the path is empty, so GetEntries takes the root itself.
    for (const std::string& name : directory)
        path += (path.empty() ? "" : ".") + name;
    return path;
}

std::optional<EntryList> KVCHierarchyProvider::GetEntries(const DirectoryPath& directory) {
    auto* const object = directory.empty() ? &root : root.GetNestedKeyValueCoding(GetKeyPath(directory));
    // An object without keys is another case: it gives an empty list.
    if (!object)
        return std::nullopt;
    EntryList entries;
    for (const String& key : object->GetKeys())
        if (object->GetNestedKeyValueCoding(key.GetView()))
            entries.emplace_back(Directory{key.GetBytes()});
        else
            entries.emplace_back(Leaf{key.GetBytes()});
    return entries;
}

} // namespace KelvaneAudio
