// Common root of everything that key-value coding hands out.
#pragma once

namespace Controller {

class KVCObject {
public:
    virtual ~KVCObject() = default;
};

} // namespace Controller
