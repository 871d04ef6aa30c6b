// A parameter that writes down what happens to it: "[" and "]" for a gesture, and the values announced.
#pragma once

#include "Controller/BoolParamMemory.h"
#include "Controller/EnumParamMemory.h"
#include "Controller/FloatParamMemory.h"

#include <sstream>
#include <string>
#include <utility>

namespace Controller {

// Appends every announced value, and a space, to the text.
template <typename T>
Connection LogValues(const Trackable& tracker, ValueReporter<T>& reporter, std::string& log) {
    return reporter.GetValueSignal().Connect(tracker, [&log](const T& value) {
        std::ostringstream text;
        text << value;
        log += text.str() + ' ';
    });
}

template <typename Memory>
class LoggedParam : public Memory {
public:
    template <typename... Args>
    explicit LoggedParam(Args&&... args) : Memory(std::forward<Args>(args)...) {
        LogValues(*this, *this, log);
    }

    std::string TakeLog() { return std::exchange(log, {}); }

protected:
    void BeginGrab() override { log += '['; }

    void EndGrab() override { log += ']'; }

private:
    std::string log;
};

using LoggedBool = LoggedParam<BoolParamMemory>;
using LoggedEnum = LoggedParam<EnumParamMemory>;
using LoggedFloat = LoggedParam<FloatParamMemory>;

} // namespace Controller
