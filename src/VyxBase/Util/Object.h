// Base of the long-lived model, controller and view objects: a name, a lifetime token, owned children.
#pragma once

#include "VyxBase/Util/String.h"
#include "VyxBase/Util/Trackable.h"
#include "VyxBase/Util/Types.h"

#include <utility>
#include <vector>

// [one thread]
class Object : public Trackable, public noncopyable {
public:
    explicit Object(String name);
    virtual ~Object();

    const String& GetName() const { return name; }

    void SetName(String newName) { name = std::move(newName); }

    // The owner deletes this object with itself: only for objects made with new. An object is adopted at
    // most once in its life; later calls change nothing.
    void SetOwner(Object* newOwner);

private:
    String name;
    bool owned = false;
    Object* owner = nullptr;
    std::vector<Object*> children; // null where a child was destroyed first
};
