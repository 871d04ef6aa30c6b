// Reads and writes layout files: geometry, visibility and properties of a tree of windows.
#pragma once

#include "VyxBase/Util/String.h"

#include <memory>

class TiXmlDocument;

namespace Fennick {
class DesignInterface;
}

namespace UI {

class Frame;

// Without a window the layout is that of the frame's top-level windows. [main thread]
namespace CanvasLayout {

// What is written of the window that the file is for.
struct SaveFlags {
    bool x = false, y = false, width = false, height = false, properties = false;

    static constexpr SaveFlags All(bool save) { return {save, save, save, save, save}; }
};

// False unless this file and those of all nested layouts were written.
bool WriteLayoutFile(const String& resourceFolder, const String& relativeName, Frame* frame,
                     Fennick::DesignInterface* window, SaveFlags flags);

// A layout that could be read, but hasn't changed anything yet.
class ParsedLayout {
public:
    // First from the folder, unless that is empty, then from the built-in resources.
    static ParsedLayout Read(const String& resourceFolder, const String& relativeName);

    explicit operator bool() const { return document != nullptr; }

    // A part that doesn't fit is left out.
    void Apply(const String& resourceFolder, Frame* frame, Fennick::DesignInterface* window) const;

private:
    std::shared_ptr<TiXmlDocument> document;
    String name;
};

// False when there is no such layout; then nothing has changed.
bool LoadLayoutFile(const String& resourceFolder, const String& relativeName, Frame* frame,
                    Fennick::DesignInterface* window);

} // namespace CanvasLayout

} // namespace UI
