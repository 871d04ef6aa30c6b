// The common implementation of error values.
#pragma once

#include "VyxBase/Util/Error.h"

#include <concepts>
#include <vector>

namespace Util {

// Holds the category, code, message and arguments that every kind of error shares. Kinds derive
// through the template below, whose AddArgument fills the argument list.
class BasicErrorBase : public Error {
public:
    String GetCategory() const override { return category; }

    int GetCode() const override { return code; }

    String GetMessage() const override { return message; }

    // The span views the member vector, so a later AddArgument may invalidate it.
    std::span<const String> GetArguments() const override {
        return arguments.empty() ? std::span<const String>() : arguments;
    }

protected:
    BasicErrorBase(String errorCategory, int errorCode, const char* errorMessage)
        : category(std::move(errorCategory)), code(errorCode), message(errorMessage) {}

    std::vector<String> arguments;

private:
    String category;
    int code;
    String message;
};

// Base of the concrete kind Kind.
template <typename Kind>
class BasicError : public BasicErrorBase {
public:
    // Returns the same error, for chains.
    template <std::integral Number>
    Kind& AddArgument(Number value) {
        // Separate conversions keep a large unsigned value, such as 2^64 - 1, from turning
        // negative.
        if constexpr (std::signed_integral<Number>)
            arguments.push_back(String::FromInt64(value));
        else
            arguments.push_back(String::FromUInt64(value));
        // Valid only when Kind itself derives from this template with Kind as its argument.
        return static_cast<Kind&>(*this);
    }

protected:
    using BasicErrorBase::BasicErrorBase;
};

} // namespace Util
