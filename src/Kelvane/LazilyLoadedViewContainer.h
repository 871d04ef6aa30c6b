// Shows one view, chosen by a key, made when it is first needed and kept for a while.
#pragma once

#include "Kelvane/Property/HasProperties.h"
#include "Kelvane/Property/TextTypes.h"
#include "Kelvane/View.h"

#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace Kelvane {

namespace LazilyLoadedViewContainerProperties {

struct ViewKey : PropertyDefinition<ViewKey, OptionalProperty<StringPropertyType>, "View Key"> {};

} // namespace LazilyLoadedViewContainerProperties

class LazilyLoadedViewContainer
    : public View,
      public HasPropertiesBase,
      public HasProperties<LazilyLoadedViewContainer,
                           PropertyList<LazilyLoadedViewContainerProperties::ViewKey>> {
public:
    using ViewFactory = std::function<std::shared_ptr<View>(const std::string& key)>;

    explicit LazilyLoadedViewContainer(const Rect& viewFrame = {});

    // Keeps up to capacity views, and drops the oldest first. Those kept before are dropped at once.
    void SetViewFactory(ViewFactory factory, int capacity);

    const std::shared_ptr<View>& GetContent() const { return content; }

    void didSet(LazilyLoadedViewContainerProperties::ViewKey) { Update(); }

protected:
    void layoutChildren() override;

private:
    // Drops the view that was made first, however recently it was shown.
    class ViewCache {
    public:
        ViewCache(ViewFactory viewFactory, int viewCapacity);
        std::shared_ptr<View> GetView(const std::string& key);

    private:
        std::size_t capacity;
        std::vector<std::pair<std::string, std::shared_ptr<View>>> views; // the oldest first
        ViewFactory factory;
    };

    void Update();

    std::unique_ptr<ViewCache> viewCache;
    std::shared_ptr<View> content;
};

} // namespace Kelvane
