// Layout files: the geometry, visibility and properties of a tree of windows, as XML.
#pragma once

#include "VyxBase/Util/String.h"

#include <memory>

class TiXmlDocument;

namespace Fennick {
class DesignInterface;
}

namespace UI {

class Frame;

// A layout is named by its key: the file is "KEY.layout" in the canvas's layout folder among the resources.
// Without a window it describes the frame's top-level windows. [main thread]
namespace CanvasLayout {

// A layout file that has been read, but not applied yet.
class Document {
public:
    Document(const Frame& frame, const String& layoutKey);

    explicit operator bool() const { return xml != nullptr; }

    // What doesn't fit is left out. Nested layouts are loaded on the way.
    void Apply(Frame& frame, Fennick::DesignInterface* window) const;

private:
    const String key;
    std::shared_ptr<TiXmlDocument> xml; // null for a missing, damaged or foreign file
};

// False when there is no such layout; then nothing has changed.
bool Load(Frame& frame, Fennick::DesignInterface* window, const String& layoutKey);

// Writes into the folder that overrides the resources; false without one. The window's own geometry and
// properties are written on request, unless its mode is SaveChildrenSeparately. Windows with a layout key get
// a file of their own: false also when one of those could not be written.
bool Save(Frame& frame, Fennick::DesignInterface* window, const String& layoutKey, bool withRoot);

// The file's name among the resources.
String GetResourceName(const Frame& frame, const String& layoutKey);

} // namespace CanvasLayout

} // namespace UI
