// Links float parameters: while a switch is on, setting one through this object sets them all.
#pragma once

#include "Controller/FloatParam.h"
#include "Controller/GrabbedParamHandle.h"

#include <memory>
#include <vector>

namespace Controller {

// Views bind to the linked parameters, each of which stands for one source. The sources and the switch must
// outlive this object. [main thread]
class AbsoluteLinkController : public Object {
public:
    // With syncOnLink, switching on sets every source to the first one's value; otherwise it moves nothing.
    AbsoluteLinkController(std::vector<FloatParam*> linkedSources, ValueReporter<bool>* linkSwitch,
                           bool syncOnLink = false);
    ~AbsoluteLinkController() override;

    // Null beyond the last source.
    FloatParam* GetLinkedParam(std::size_t index) const;

private:
    class LinkedParam;

    void SetLinkedValue(FloatParam& source, float value);
    void SetAllSources(float value);
    void OnLinkedGrabBegin(FloatParam& source);
    void OnLinkedGrabEnd();

    const std::vector<FloatParam*> sources;
    ValueReporter<bool>* const enable;
    std::vector<std::unique_ptr<LinkedParam>> linked;
    std::vector<SharedGrabbedParamHandle<float>> grabHandles;
};

} // namespace Controller
