/*
 * Turns a file error into text, using its own description when the system code is absent or 0.
 */
#include "Presets/FailureReason.h"

#include <system_error>

namespace Scrivane {

String GetReason(const Util::FileError& error) {
    const auto code = error.GetSystemError();
    return code && *code != 0 ? String(std::generic_category().message(*code)) : error.GetDescription();
}

} // namespace Scrivane
