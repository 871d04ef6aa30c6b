// The programs of a product that offers any to hosts.
#pragma once

#include "VyxBase/Util/String.h"

#include <cstdint>
#include <vector>

// Indices are below the count. [under the lock of the side that asks]
class ProgramList {
public:
    struct Program {
        String name;
        std::vector<std::uint8_t> data;
    };

    virtual ~ProgramList() = default;

    virtual std::uint32_t GetCount() const = 0;
    virtual Program GetProgram(std::uint32_t index) const = 0;
    virtual std::uint32_t GetValue(std::uint32_t index) const = 0; // only hosts know its meaning
    virtual std::uint32_t Select(std::uint32_t index) = 0;         // and that of the result

    virtual std::uint32_t GetCurrent() const = 0;
    virtual String GetCurrentName() const = 0;
};
