// The interface of the error values that operations return instead of throwing.
#pragma once

#include "VyxBase/Util/String.h"

#include <span>

namespace Util {

class Error {
public:
    virtual ~Error() = default;

    virtual String GetCategory() const = 0;
    virtual int GetCode() const = 0;
    virtual String GetMessage() const = 0; // with the placeholders still in it
    virtual std::span<const String> GetArguments() const = 0;

    // The message with its placeholders filled.
    virtual String GetDescription() const { return FormatDescription(); }

protected:
    Error() = default;
    Error(const Error&) = default;
    Error(Error&&) = default;
    Error& operator=(const Error&) = default;
    Error& operator=(Error&&) = default;

    String FormatDescription() const;
};

} // namespace Util
