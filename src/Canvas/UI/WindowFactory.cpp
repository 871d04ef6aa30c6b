/*
 * Keeps two maps in step: from class name to creator, for building windows, and from type to class
 * name, for the way back. Register fills both, Create runs the creator and completes the window,
 * and FindClassName reads the second map.
 */
#include "Canvas/UI/WindowFactory.h"

#include "Fennick/DesignInterface.h"

namespace UI {

bool WindowFactory::Register(const String& className, Creator creator, std::type_index type) {
    // Both keys are checked before either map changes, so a refusal leaves no half registration.
    if (creators.contains(className) || classNames.contains(type))
        return false;
    creators.emplace(className, std::move(creator));
    classNames.emplace(type, className);
    return true;
}

Fennick::DesignInterface* WindowFactory::Create(const String& className, Frame* frame,
                                                Fennick::DesignInterface* parent,
                                                const String& windowName) const {
    const auto creator = creators.find(className);
    Fennick::DesignInterface* created =
        creator == creators.end() ? nullptr : creator->second(frame, parent, windowName);
    if (!created)
        return nullptr;
    // A creator may have attached the window already; only one without a parent is added here.
    if (parent && !created->GetParent())
        parent->AddChild(created);
    created->SetCreatedByFactory(true);
    return created;
}

const String* WindowFactory::FindClassName(std::type_index type) const {
    const auto found = classNames.find(type);
    // The pointer leads into the map, whose entries stay in place as more classes are registered.
    return found == classNames.end() ? nullptr : &found->second;
}

} // namespace UI
