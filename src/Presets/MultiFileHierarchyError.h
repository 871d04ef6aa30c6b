// Errors of the router over several hierarchies itself, not of its drivers.
#pragma once

#include "VyxBase/Util/BasicError.h"

namespace Scrivane {

class MultiFileHierarchyError : public Util::BasicError<MultiFileHierarchyError> {
public:
    enum Code { NotFound = 0, NotWritable = 1 };

    explicit MultiFileHierarchyError(Code errorCode)
        : BasicError("MultiDriverError", errorCode,
                     errorCode == NotFound ? "Sub-hierarchy not found" : "Directory not writable") {}
};

} // namespace Scrivane
