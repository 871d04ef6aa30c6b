// The common implementation of error values.
#pragma once

#include "VyxBase/Util/Error.h"

#include <cstdint>
#include <vector>

namespace Util {

class BasicErrorBase : public Error {
public:
    String GetCategory() const override { return category; }

    int GetCode() const override { return code; }

    String GetMessage() const override { return message; }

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
    Kind& AddArgument(int value) { return Add(String::FromInt(value)); }

    Kind& AddArgument(std::uint32_t value) { return Add(String::FromUnsigned(value)); }

    Kind& AddArgument(std::uint64_t value) { return Add(String::FromUInt64(value)); }

protected:
    using BasicErrorBase::BasicErrorBase;

private:
    Kind& Add(String text) {
        arguments.push_back(std::move(text));
        return static_cast<Kind&>(*this);
    }
};

} // namespace Util
