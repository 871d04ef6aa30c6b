// The parameters of one slot of a set, by ID: they stay the same while its element comes and goes.
#pragma once

#include "Controller/PersistentParamsHolder.h"
#include "DSP/Element/Params/ElementParam.h"

namespace DSP {

class Element;

// Each is made when it is first asked for, since most are only ever shown by an editor. [main thread]
class SlotParams final : public Controller::KeyValueCoding {
public:
    void Attach(Element& newElement);
    // Call before the element is destroyed: from then on all its parameters keep their last values here.
    void Detach();

    Controller::KVCAny ValueForKey(std::string_view id) override;

    // IDs may hold dots.
    Controller::KVCAny ValueForKeyPath(std::string_view path) override { return ValueForKey(path); }

    std::set<String> GetKeys() const override;

private:
    void Bind(const String& id, const ElementParamVariant& param, bool isLive); // to the element, or to none

    Element* element = nullptr;
    Controller::PersistentParamsHolder params;
};

} // namespace DSP
