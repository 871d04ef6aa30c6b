// Root of most of the program's own exceptions: a message and where it was thrown.
#pragma once

#include "VyxBase/Util/String.h"

#include <exception>

namespace Exception {

class Base : public std::exception {
public:
    explicit Base(String message, String sourceFile = {}, int line = -1);
    ~Base() override;

    // The whole report in several lines; kinds that name themselves append their name.
    virtual String GetDescription() const;

    const char* what() const noexcept override { return message.GetCString(); }

    String message;
    String sourceFile;
    int line;
};

} // namespace Exception
