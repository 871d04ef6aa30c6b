// Tells a hierarchy browser which leaf is selected, and carries out the user's choice of one.
#pragma once

#include "Controller/ValueReporter.h"
#include "VyxBase/Util/Hierarchy.h"

#include <optional>

namespace KelvaneAudio {

// Its reporters live as long as it does. [main thread]
class HierarchySelectionDelegate {
public:
    virtual ~HierarchySelectionDelegate() = default;

    virtual Controller::ValueReporter<std::optional<VyxBase::Hierarchy::LeafPath>>* GetSelectedLeaf() = 0;
    // Whether the selected leaf has unsaved changes. Null where leaves have none.
    virtual Controller::ValueReporter<bool>* GetSelectionModified() = 0;

    // May destroy the browser.
    virtual void SelectLeaf(const VyxBase::Hierarchy::LeafPath& leaf) = 0;
};

} // namespace KelvaneAudio
