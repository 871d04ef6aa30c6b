/*
 * Keeps a view's properties in a holder that is either its own or borrowed, and ties changes of a
 * property to the hook of its owner.
 */
#include "Kelvane/Property/HasProperties.h"

namespace Kelvane {

HasPropertiesBase::HasPropertiesBase()
    : ownHolder(std::make_unique<Util::PropertyHolder>()), holder(*ownHolder) {}

HasPropertiesBase::HasPropertiesBase(Util::PropertyHolder& foreignHolder) : holder(foreignHolder) {}

HasPropertiesBase::~HasPropertiesBase() = default;

void HasPropertiesBase::AddProperty(std::string_view name, const std::string& typeKey, std::any value,
                                    std::optional<SourceText> source, Hook hook, void* owner) {
    auto* property = holder.AddProperty(name, typeKey, std::move(value),
                                        source ? std::any(std::move(*source)) : std::any());
    // Connected after the value is in place, so the initial value calls no hook. Without a
    // property or a hook there is nothing to connect.
    if (property && hook)
        property->GetChangedSignal().Connect(tracker, [hook, owner] { hook(owner); });
}

void HasPropertiesBase::SetStyleSheet(std::shared_ptr<Util::StyleSheet> styleSheet) {
    holder.SetStyleSheet(std::move(styleSheet));
}

} // namespace Kelvane
