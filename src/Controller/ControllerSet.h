// Parameters by their ID, as a processing element or a frame hands them out.
#pragma once

class String;

namespace Controller {

class BoolParam;
class EnumParam;
class FloatParam;

// Null where there is no parameter of that kind. The set keeps ownership. [main thread]
class ControllerSet {
public:
    virtual ~ControllerSet() = default;
    virtual FloatParam* GetFloatParam(const String& id) = 0;
    virtual BoolParam* GetBoolParam(const String& id) = 0;
    virtual EnumParam* GetEnumParam(const String& id) = 0;
};

} // namespace Controller
