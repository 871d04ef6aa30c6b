// Holds a gesture on a parameter open for as long as the handle lives.
#pragma once

#include "Controller/Param.h"

#include <memory>
#include <variant>
#include <vector>

namespace Controller {

// The parameter may die first; then there is nothing to end.
template <typename T>
class GrabbedParamHandle : public Trackable, public noncopyable {
public:
    explicit GrabbedParamHandle(Param<T>& grabbed) : param(&grabbed) {
        param->GetDestroyedSignal().Connect(*this, [this] { param = nullptr; });
        param->grabbed = true;
        param->BeginGrab();
    }

    ~GrabbedParamHandle() {
        if (param)
            param->EndGrab();
        if (param)
            param->grabbed = false;
    }

private:
    Param<T>* param;
};

template <typename T>
using SharedGrabbedParamHandle = std::shared_ptr<GrabbedParamHandle<T>>;

template <typename T>
SharedGrabbedParamHandle<T> MakeSharedGrabbedParamHandle(Param<T>& param) {
    return std::make_shared<GrabbedParamHandle<T>>(param);
}

template <typename Handle>
void ReleaseLastFirst(std::vector<Handle> handles) {
    while (!handles.empty())
        handles.pop_back();
}

// For controls of either a number or a choice.
using GrabbedHandleVariant =
    std::variant<SharedGrabbedParamHandle<float>, SharedGrabbedParamHandle<unsigned>>;

} // namespace Controller
