// Where the product's own files are, for tests that read some of them.
#pragma once

#include <string>

namespace TestSupport {

// The folder whose "DSP" and "UI" are packed into the bundle, without a slash at its end.
std::string GetResourcesFolder();

} // namespace TestSupport
