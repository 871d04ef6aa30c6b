// The clipboard that all programs on the display share.
#pragma once

#include "Platform/Base/Pasteboard.h"
#include "Platform/Window/X11/Selections.h"

#include <utility>

namespace Platform::X11 {

// Passes each call on to Selections under the Clipboard atom and keeps no contents of its own. It
// holds only a reference, so the Selections object must outlive it.
class X11Pasteboard final : public Pasteboard {
public:
    explicit X11Pasteboard(Selections& itsSelections) : selections(itsSelections) {}

    void SetContents(Contents newContents) override {
        selections.Own(Atom::Clipboard, std::move(newContents));
    }

    std::optional<Bytes> GetContent(const std::string& type) const override {
        return selections.Get(Atom::Clipboard, type);
    }

private:
    Selections& selections;
};

} // namespace Platform::X11
