// Stands in for an object of an element that may be unloaded.
#pragma once

#include "DSP/Element/ChannelConfig.h"
#include "VyxBase/Util/String.h"

namespace Controller {
class KVCObject;
}

namespace DSP {

class ElementObjectProxy {
public:
    virtual ~ElementObjectProxy() = default;

    // What is published in the place of the element's own object, and its name there.
    virtual Controller::KVCObject* GetObject() = 0;
    virtual String GetName() const = 0;

    // Follows the element's object, or runs on its own.
    virtual void AttachTo(Controller::KVCObject* object) = 0;
    virtual void Detach(float sampleRate, ChannelConfig config) = 0;
};

} // namespace DSP
