/*
 * Holds the process's one pasteboard, made at first use. Replace destroys the previous one, so a
 * reference from Get is good only until then.
 */
#include "Platform/Base/Pasteboard.h"

namespace Platform {

namespace {

std::unique_ptr<Pasteboard>& GetCurrent() {
    static auto current = std::make_unique<Pasteboard>();
    return current;
}

} // namespace

Pasteboard& Pasteboard::Get() { return *GetCurrent(); }

void Pasteboard::Replace(std::unique_ptr<Pasteboard> pasteboard) {
    GetCurrent() = pasteboard ? std::move(pasteboard) : std::make_unique<Pasteboard>();
}

// A type that wasn't copied gives nothing, unlike one with empty content.
std::optional<Pasteboard::Bytes> Pasteboard::GetContent(const std::string& type) const {
    const auto found = contents.find(type);
    return found == contents.end() ? std::nullopt : std::optional(found->second);
}

} // namespace Platform
