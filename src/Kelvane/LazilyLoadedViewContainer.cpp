/*
 * Shows the view that belongs to the current key, taken from a small cache that calls the factory
 * for unknown keys. Update runs after a change of the key or the factory; a key set before there
 * is a factory waits for SetViewFactory.
 */
#include "Kelvane/LazilyLoadedViewContainer.h"

#include <algorithm>
#include <stdexcept>

namespace Kelvane {

using LazilyLoadedViewContainerProperties::ViewKey;

LazilyLoadedViewContainer::ViewCache::ViewCache(ViewFactory viewFactory, int viewCapacity)
    : capacity(static_cast<std::size_t>(viewCapacity)), factory(std::move(viewFactory)) {
    views.reserve(capacity);
}

std::shared_ptr<View> LazilyLoadedViewContainer::ViewCache::GetView(const std::string& key) {
    const auto known = std::ranges::find(views, key, &decltype(views)::value_type::first);
    if (known != views.end())
        return known->second;
    // Makes room before the new view is added: with a capacity of 2 and views a and b, asking for
    // c drops a. At capacity 0 nothing is kept, and each call makes a view.
    if (capacity > 0 && views.size() >= capacity)
        views.erase(views.begin());
    auto view = factory(key);
    if (capacity > 0)
        views.emplace_back(key, view);
    return view;
}

LazilyLoadedViewContainer::LazilyLoadedViewContainer(const Rect& viewFrame)
    : View(viewFrame), HasProperties(*this) {}

void LazilyLoadedViewContainer::SetViewFactory(ViewFactory factory, int capacity) {
    // Checked before the cache converts it to an unsigned size, where -1 would become huge.
    if (capacity < 0)
        throw std::length_error("A view container can't keep fewer than no views.");
    viewCache = std::make_unique<ViewCache>(std::move(factory), capacity);
    Update();
}

void LazilyLoadedViewContainer::Update() {
    const auto key = GetProperty<ViewKey>(*this);
    if (key && !viewCache)
        return;
    const auto view = key ? viewCache->GetView(*key) : nullptr;
    if (view == content)
        return;
    // The old view may have been put elsewhere.
    if (const auto old = std::exchange(content, nullptr); old && old->GetParent() == this)
        old->RemoveFromParent();
    content = view;
    if (content)
        AddChild(content);
}

void LazilyLoadedViewContainer::layoutChildren() {
    // Another parent has taken the view, so it is let go and not resized there.
    if (content && content->GetParent() && content->GetParent() != this)
        content = nullptr;
    if (content)
        content->SetFrame(GetBounds());
}

} // namespace Kelvane
