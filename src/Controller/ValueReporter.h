// A value that can be read and followed: a parameter, a computed value or a constant.
#pragma once

#include "Controller/KVCObject.h"
#include "VyxBase/Util/DestructorObserver.h"
#include "VyxBase/Util/Object.h"
#include "VyxBase/Util/Signal.h"

namespace Controller {

// [main thread]
template <typename T>
class ValueReporter : public KVCObject, public Object, public DestructorObserver {
public:
    // Emitted with the new value after every change.
    virtual Connectable<const T&>& GetValueSignal() = 0;
    virtual T GetValue() const = 0;

protected:
    explicit ValueReporter(String objectName = "ValueReporter") : Object(std::move(objectName)) {}
};

} // namespace Controller
