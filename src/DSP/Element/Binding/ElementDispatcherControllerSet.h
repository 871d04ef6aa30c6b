// Makes the controllers of an element's parameters, each when it is first asked for.
#pragma once

#include "Controller/ControllerSet.h"
#include "DSP/Element/Binding/ElementDispatcherController.h"

#include <map>
#include <memory>
#include <variant>

namespace DSP {
class ElementDispatcher;
}

namespace Controller {

// Owns the controllers and drops none before it is destroyed itself, so the pointers from the
// getters stay valid until then.
class ElementDispatcherControllerSet : public ControllerSet {
public:
    explicit ElementDispatcherControllerSet(DSP::ElementDispatcher* dispatcher) : element(dispatcher) {}

    FloatParam* GetFloatParam(const String& id) override;
    BoolParam* GetBoolParam(const String& id) override;
    EnumParam* GetEnumParam(const String& id) override;

protected:
    DSP::ElementDispatcher* GetElement() const { return element; }

private:
    // Returns null if the element has no such parameter, or if the ID is already held as another
    // type.
    template <typename Controller>
    Controller* Get(const String& id);

    // Not owned. Its parameters have to outlive this set, as the controllers refer to them.
    DSP::ElementDispatcher* const element;
    std::map<String, std::variant<std::shared_ptr<ElementDispatcherFloatController>,
                                  std::shared_ptr<ElementDispatcherBoolController>,
                                  std::shared_ptr<ElementDispatcherEnumController>>>
        controllers;
};

} // namespace Controller
