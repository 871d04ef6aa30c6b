/*
 * Offers the key paths below a root object whose values suit a property, as a menu.
 * MakeValueFilter makes the test, FindKeyPaths walks the objects and keeps what passes, and
 * MakeKeyPathMenu turns the resulting tree into nested menus that hand the chosen path to a
 * callback. GetBindingText then gives the text for that path.
 */
#include "Canvas/UI/Design/KeyPathMenu.h"

#include "Canvas/UI/Native/Menu.h"
#include "Fennick/DesignInterface.h"
#include "VyxBase/Property/PropertyHolder.h"
#include "VyxBase/Property/PropertySerializer.h"

#include <algorithm>

namespace UI {

namespace {

using Controller::KeyValueCoding;

// The list of parents holds just the objects on the way down to this one. A cycle therefore ends,
// while an object reached by two separate branches is listed under both.
std::vector<KeyPathEntry> FindBelow(KeyValueCoding& object, const String& path, const ValueFilter& filter,
                                    std::vector<const KeyValueCoding*>& parents) {
    std::vector<KeyPathEntry> entries;
    if (std::ranges::find(parents, &object) != parents.end())
        return entries;
    parents.push_back(&object);
    for (const String& key : object.GetKeys()) {
        const auto value = object.ValueForKey(key.GetView());
        KeyPathEntry entry{.key = key, .path = path.IsEmpty() ? key : path + "." + key};
        auto* const nested = Controller::GetKVCObject<KeyValueCoding>(value);
        if (nested)
            entry.children = FindBelow(*nested, entry.path, filter, parents);
        // An object with keys of its own isn't put to the filter; it stays if something below it
        // passed.
        if (nested ? !entry.children.empty() : filter(value))
            entries.push_back(std::move(entry));
    }
    parents.pop_back();
    return entries;
}

// An unknown property or an unregistered type refuses the value, and so does a type without a test
// for the wanted kind.
bool Accepts(const Util::PropertySerializer& serializer, const Util::PropertyHolder& holder,
             const String& name, BindingKind kind, const Controller::KVCAny& value) {
    const auto* const property = holder.GetProperties().find(name);
    if (!property)
        return false;
    if (kind == BindingKind::KeyPath && property->typeName == "KeyPath")
        return holder.IsKeyPathValueAccepted(value, name);
    const auto* const type = serializer.FindTypeRegistration(property->typeName);
    if (!type)
        return false;
    if (kind == BindingKind::Reporter)
        return type->valueReporterTypeTest && type->valueReporterTypeTest(value);
    const auto* const paths =
        std::get_if<Util::PropertySerializer::DesignAidKVCPathInfo>(&type->designAidInfo);
    return paths && paths->accepts(value);
}

} // namespace

std::vector<KeyPathEntry> FindKeyPaths(KeyValueCoding& root, const ValueFilter& filter) {
    std::vector<const KeyValueCoding*> parents;
    return FindBelow(root, "", filter, parents);
}

std::shared_ptr<Native::PopupMenu> MakeKeyPathMenu(const std::vector<KeyPathEntry>& entries,
                                                   const std::function<void(const String& path)>& choose) {
    const auto menu = std::make_shared<Native::PopupMenu>();
    for (const KeyPathEntry& entry : entries) {
        const auto submenu = entry.children.empty() ? nullptr : MakeKeyPathMenu(entry.children, choose);
        // The path is copied, as the entries may be gone by the time an item is chosen.
        menu->AddItem(entry.key, {.submenu = submenu}).Connect(*menu, [choose, path = entry.path] {
            choose(path);
        });
    }
    return menu;
}

ValueFilter MakeValueFilter(const Util::PropertySerializer& serializer,
                            std::vector<Fennick::DesignInterface*> windows, const String& property,
                            BindingKind kind) {
    // The serializer is held by reference and the windows by pointer, so both must outlive the
    // filter. With no windows it accepts every value.
    return [&serializer, windows = std::move(windows), property, kind](const Controller::KVCAny& value) {
        return std::ranges::all_of(windows, [&](Fennick::DesignInterface* window) {
            const auto* const holder = window->GetPropertyHolder();
            return holder && Accepts(serializer, *holder, property, kind, value);
        });
    };
}

String GetBindingText(const String& path, BindingKind kind) {
    return kind == BindingKind::KeyPath ? path : "$react(" + path + ")";
}

} // namespace UI
