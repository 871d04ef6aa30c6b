/*
 * Hands the build's RESOURCES_FOLDER to tests as a string.
 */
#include "support/ProjectFolder.h"

namespace TestSupport {

std::string GetResourcesFolder() { return RESOURCES_FOLDER; }

} // namespace TestSupport
