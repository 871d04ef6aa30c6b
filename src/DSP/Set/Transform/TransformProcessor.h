// A part of a transform's processing that isn't an element: no host or preset knows it.
#pragma once

namespace DSP {

class TransformProcessor {
public:
    virtual ~TransformProcessor() = default;

    virtual void OnIdle() {} // [main thread]
};

} // namespace DSP
