// One control for each section of the reverb that changes its size and its time together.
#pragma once

#include "Controller/KeyValueCodingMap.h"
#include "Controller/MacroFloatParam.h"

namespace OrvelReverb {

// By name: "EarlySize", "TailSize" and "DistanceSize". [main thread]
class SizeMacros : public noncopyable {
public:
    // The values must already hold the reverb's parameters, which must outlive this object.
    explicit SizeMacros(Controller::KeyValueCoding& contextValues);

    Controller::KeyValueCodingMap& GetValues() { return values; }

private:
    Controller::MacroFloatParam early;
    Controller::MacroFloatParam tail;
    Controller::MacroFloatParam distance;
    Controller::KeyValueCodingMap values;
};

} // namespace OrvelReverb
