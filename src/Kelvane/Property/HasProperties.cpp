#include "Kelvane/Property/HasProperties.h"

namespace Kelvane {

HasPropertiesBase::HasPropertiesBase()
    : ownHolder(std::make_unique<Util::PropertyHolder>()), holder(*ownHolder) {}

HasPropertiesBase::HasPropertiesBase(Util::PropertyHolder& foreignHolder) : holder(foreignHolder) {}

HasPropertiesBase::~HasPropertiesBase() = default;

void HasPropertiesBase::SetStyleSheet(std::shared_ptr<Util::StyleSheet> styleSheet) {
    holder.SetStyleSheet(std::move(styleSheet));
}

} // namespace Kelvane
