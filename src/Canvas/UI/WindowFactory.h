// Creates windows by the names of their classes, for layout files and the design tools.
#pragma once

#include "VyxBase/Util/String.h"

#include <functional>
#include <map>
#include <typeindex>

namespace Fennick {
class DesignInterface;
}

namespace UI {

class Frame;

// One for each canvas. [main thread]
class WindowFactory {
public:
    using Creator = std::function<Fennick::DesignInterface*(Frame* frame, Fennick::DesignInterface* parent,
                                                            String windowName)>;

    // False when the name or the type is known already: the first registration counts.
    bool Register(const String& className, Creator creator, std::type_index type);
    // Null when there is no such class, or its creator makes nothing.
    Fennick::DesignInterface* Create(const String& className, Frame* frame, Fennick::DesignInterface* parent,
                                     const String& windowName) const;

    // Null for a type that nobody registered.
    const String* FindClassName(std::type_index type) const;

    const std::map<String, Creator>& GetCreators() const { return creators; }

private:
    std::map<String, Creator> creators;
    std::map<std::type_index, String> classNames;
};

} // namespace UI
