// What a hierarchy browser works with, as properties that only code and live values set.
#pragma once

#include "Kelvane/Audio/HierarchyBrowser/HierarchySelectionDelegate.h"
#include "Kelvane/Property/PropertyType.h"

#include <memory>
#include <string>

namespace KelvaneAudio {

template <typename V>
struct TextlessPropertyType {
    using Value = V;
    using Context = Kelvane::None;

    static std::optional<std::string> Write(const V&, const Kelvane::SourceText*) { return {}; }

    static std::optional<Kelvane::Parsed<V>> Read(const std::string&, const Kelvane::None*) { return {}; }
};

// The provider belongs to others and has to live longer.
struct HierarchyProviderPropertyType : TextlessPropertyType<VyxBase::Hierarchy::Provider*> {
    static std::string Key() { return "HierarchyProvider"; }
};

struct HierarchySelectionDelegatePropertyType
    : TextlessPropertyType<std::shared_ptr<HierarchySelectionDelegate>> {
    static std::string Key() { return "HierarchySelectionDelegate"; }
};

} // namespace KelvaneAudio
