// The outcome of an operation: its value, or the error that prevented it.
#pragma once

#include <utility>
#include <variant>

namespace Util {

template <typename Value, typename Error>
class [[nodiscard]] Result {
public:
    Result(Value value) : outcome(std::in_place_index<0>, std::move(value)) {}

    Result(Error error) : outcome(std::in_place_index<1>, std::move(error)) {}

    bool IsOk() const { return outcome.index() == 0; }

    explicit operator bool() const { return IsOk(); }

    // Call GetValue only after success, GetError only after failure.
    Value& GetValue() { return std::get<0>(outcome); }

    const Value& GetValue() const { return std::get<0>(outcome); }

    const Error& GetError() const { return std::get<1>(outcome); }

private:
    std::variant<Value, Error> outcome;
};

// Default construction is success.
template <typename Error>
class [[nodiscard]] Result<void, Error> {
public:
    Result() = default;

    Result(Error error) : outcome(std::move(error)) {}

    bool IsOk() const { return outcome.index() == 0; }

    explicit operator bool() const { return IsOk(); }

    const Error& GetError() const { return std::get<1>(outcome); }

private:
    std::variant<std::monostate, Error> outcome;
};

} // namespace Util
