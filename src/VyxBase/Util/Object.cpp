#include "VyxBase/Util/Object.h"

#include <algorithm>

Object::Object(String objectName) : name(std::move(objectName)) {}

Object::~Object() {
    if (owner)
        std::ranges::replace(owner->children, this, nullptr);
    // A child's destructor may still adopt another one here, so the length is read each time.
    for (std::size_t i = 0; i < children.size(); ++i)
        delete std::exchange(children[i], nullptr);
}

void Object::SetOwner(Object* newOwner) {
    if (!newOwner || owned)
        return;
    owned = true;
    newOwner->children.push_back(this);
    owner = newOwner;
}
