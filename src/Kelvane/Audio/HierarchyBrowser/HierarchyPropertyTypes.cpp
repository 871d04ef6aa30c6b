/*
 * Registers the browser's two code-only property types through the constructor of a file-local
 * object.
 */
#include "Kelvane/Audio/HierarchyBrowser/HierarchyPropertyTypes.h"

namespace KelvaneAudio {

namespace {

const Kelvane::RegisterPropertyTypes<HierarchyProviderPropertyType, HierarchySelectionDelegatePropertyType>
    registration;

} // namespace

} // namespace KelvaneAudio
