// Offers the values of the running plug-in that a property can be bound to.
#pragma once

#include "Controller/KeyValueCoding.h"
#include "VyxBase/Util/String.h"

#include <functional>
#include <memory>
#include <vector>

namespace Fennick {
class DesignInterface;
}

namespace Util {
class PropertySerializer;
}

namespace UI {

namespace Native {
class PopupMenu;
}

// A value that can be chosen, or an object with such values below it.
struct KeyPathEntry {
    String key;
    String path; // from the root, with dots between the keys
    std::vector<KeyPathEntry> children{};
};

using ValueFilter = std::function<bool(const Controller::KVCAny& value)>;

// Sorted by key. Objects without a value that fits are left out, and so is an object within itself.
std::vector<KeyPathEntry> FindKeyPaths(Controller::KeyValueCoding& root, const ValueFilter& filter);

// The slot gets the path of the chosen value.
std::shared_ptr<Native::PopupMenu> MakeKeyPathMenu(const std::vector<KeyPathEntry>& entries,
                                                   const std::function<void(const String& path)>& choose);

// What suits the property in all windows: as its text, or as a reporter that it follows.
enum class BindingKind { KeyPath, Reporter };
ValueFilter MakeValueFilter(const Util::PropertySerializer& serializer,
                            std::vector<Fennick::DesignInterface*> windows, const String& property,
                            BindingKind kind);

// What is written into the property for the path.
String GetBindingText(const String& path, BindingKind kind);

} // namespace UI
