// The plug-in instance's handle on background work.
#pragma once

#include "VyxBase/Util/Types.h"

namespace Util {

// Only handed on: nothing submits work to it.
class TaskQueue : noncopyable {
public:
    virtual ~TaskQueue() = default;
};

} // namespace Util
