// Common root of most objects that key-value coding hands out.
#pragma once

namespace Controller {

class KVCObject {
public:
    virtual ~KVCObject() = default;
};

} // namespace Controller
