#include "Platform/Window/Desktop.h"

#include <utility>

namespace Platform {

namespace {

std::unique_ptr<Desktop>& GetReplacement() {
    static auto& replacement = *new std::unique_ptr<Desktop>;
    return replacement;
}

} // namespace

Desktop* Desktop::Get() { return GetReplacement().get(); }

void Desktop::Replace(std::unique_ptr<Desktop> desktop) { GetReplacement() = std::move(desktop); }

} // namespace Platform
