// Lets a test program find the shared-data library of its build.
#include <cstdlib>

namespace {

// Before anything looks for the library.
[[maybe_unused]] struct FoundLibrary {
    FoundLibrary() { setenv("XDG_DATA_DIRS", SHARED_DATA_FOLDER, 1); }
} foundLibrary __attribute__((init_priority(102)));

} // namespace
