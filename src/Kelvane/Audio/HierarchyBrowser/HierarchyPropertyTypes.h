// A hierarchy browser's provider and delegate as properties, which only code and live values set.
#pragma once

#include "Kelvane/Audio/HierarchyBrowser/HierarchySelectionDelegate.h"
#include "Kelvane/Property/CodeOnlyType.h"

#include <memory>
#include <string>

namespace KelvaneAudio {

// The provider belongs to others and must outlive the browser.
struct HierarchyProviderPropertyType
    : Kelvane::CodeOnlyType<HierarchyProviderPropertyType, VyxBase::Hierarchy::Provider*> {
    static std::string Key() { return "HierarchyProvider"; }
};

struct HierarchySelectionDelegatePropertyType
    : Kelvane::CodeOnlyType<HierarchySelectionDelegatePropertyType,
                            std::shared_ptr<HierarchySelectionDelegate>> {
    static std::string Key() { return "HierarchySelectionDelegate"; }
};

} // namespace KelvaneAudio
