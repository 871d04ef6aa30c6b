/*
 * The watcher listens to the window and each of its ancestors, since a change in any of them can
 * alter the result. Every such signal leads to Recompute, which asks the window afresh and emits
 * only when the answer differs from the cached one.
 */
#include "Canvas/UI/EffectiveVisibilityWatcher.h"

#include "Canvas/UI/Window.h"

#include <algorithm>

namespace UI {

EffectiveVisibilityWatcher::EffectiveVisibilityWatcher(Window* watchedWindow) : window(watchedWindow) {
    // Runs before the next connection exists, so a window that starts out hidden updates the cache
    // without a value signal.
    hookUpVisibilityConnections(window);
    changeSignal.Connect(*this, [this](bool visible) { valueSignal.Emit(visible); });
}

EffectiveVisibilityWatcher::~EffectiveVisibilityWatcher() {
    for (Link& link : chain) {
        link.parentChanged.Disconnect();
        link.visibility.Disconnect();
    }
}

bool EffectiveVisibilityWatcher::GetValue() const { return !window || window->IsEffectivelyVisible(); }

void EffectiveVisibilityWatcher::hookUpVisibilityConnections(Window* first) {
    for (Window* link = first; link; link = link->GetParent())
        chain.push_back({link, link->GetVisibilitySignal().Connect(*this, [this](bool) { Recompute(); }),
                         link->GetParentChangedSignal().Connect(
                             *this, [this, link] { hookUpVisibilityConnectionsForReparent(link); })});
    Recompute();
}

void EffectiveVisibilityWatcher::hookUpVisibilityConnectionsForReparent(Window* moved) {
    const auto entry =
        std::find_if(chain.begin(), chain.end(), [moved](const Link& link) { return link.window == moved; });
    if (entry == chain.end())
        return;
    // The moved window keeps its own entry; only those above it are replaced. With A, B, C, D in
    // the chain and B moved under X, C and D go, then X and its ancestors are appended.
    for (auto link = entry + 1; link != chain.end(); ++link) {
        link->parentChanged.Disconnect();
        link->visibility.Disconnect();
    }
    chain.erase(entry + 1, chain.end());
    hookUpVisibilityConnections(moved->GetParent());
}

void EffectiveVisibilityWatcher::Recompute() {
    const bool visible = GetValue();
    if (visible == cachedValue)
        return;
    cachedValue = visible;
    changeSignal.Emit(visible);
}

} // namespace UI
