/*
 * Asks the provider for a directory's entries before making it the current one, so that a
 * directory which can't be listed never gets stored, and lists it again when the provider reports
 * a change.
 */
#include "Kelvane/Audio/HierarchyBrowser/CurrentPathStorage.h"

#include <utility>

namespace KelvaneAudio {

void CurrentPathStorage::Set(CurrentPath newPath) {
    if (!provider)
        newPath.reset();
    if (newPath == path)
        return;
    if (!newPath)
        return Store({}, {});
    if (auto listed = provider->GetEntries(*newPath))
        return Store(std::move(newPath), std::move(listed));
    // Ends after two more calls at most: a failed directory leads to the root, a failed root to
    // none, which needs no listing.
    Set(newPath->empty() ? CurrentPath() : CurrentPath(std::in_place));
}

void CurrentPathStorage::Store(CurrentPath newPath, CurrentEntries newEntries) {
    path = newPath; // or listeners would see the new entries in the old directory
    entries.Set(std::move(newEntries));
    changed(newPath);
}

void CurrentPathStorage::Refresh() {
    if (!path)
        return;
    if (!provider)
        return Store({}, {});
    if (auto listed = provider->GetEntries(*path))
        entries.Set(std::move(listed));
    else
        Set(path->empty() ? CurrentPath() : CurrentPath(std::in_place));
}

void CurrentPathStorage::SetProvider(VyxBase::Hierarchy::Provider* newProvider) {
    // Ends the connection to the old provider first, so that it can't trigger a Refresh any more.
    providerTracker = nullptr;
    provider = newProvider;
    if (path)
        Refresh();
    else
        Set(CurrentPath(std::in_place));
    if (!provider)
        return;
    providerTracker = std::make_unique<Tracker>();
    provider->GetChangedSignal().Connect(*providerTracker, [this] { Refresh(); });
}

} // namespace KelvaneAudio
