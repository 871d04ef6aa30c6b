// Small value and marker types that every layer uses.
#pragma once

#include <concepts>
#include <utility>

// A closed range; minimum above maximum means that it is empty, or not set yet.
template <typename T>
struct value_range {
    T minimum{};
    T maximum{};

    // NaN passes. While no range is set, what isn't below the minimum becomes the maximum.
    constexpr T Clamp(T value) const {
        if (value < minimum)
            return minimum;
        return value > maximum ? maximum : value;
    }

    constexpr bool Contains(T value) const { return value >= minimum && value <= maximum; }

    friend constexpr bool operator==(const value_range&, const value_range&) = default;
};

// A value that may be unset; while unset it holds zero.
template <typename T>
class checked_value {
public:
    constexpr checked_value() = default;

    constexpr checked_value(T initial) : value(std::move(initial)), valid(true) {}

    constexpr bool IsValid() const { return valid; }

    constexpr explicit operator bool() const { return valid; }

    constexpr const T& Get() const { return value; }

    constexpr const T& operator*() const { return value; }

    constexpr void Reset() { *this = checked_value(); }

    // Constexpr if the type's own comparison is.
    friend bool operator==(const checked_value&, const checked_value&) = default;

private:
    T value{};
    bool valid = false;
};

class noncopyable {
public:
    noncopyable(const noncopyable&) = delete;
    noncopyable& operator=(const noncopyable&) = delete;

protected:
    noncopyable() = default;
    ~noncopyable() = default;
};

namespace Util {

// Runs a function at the end of the scope, however it is left.
template <std::invocable Function>
class ScopeGuard {
public:
    explicit ScopeGuard(Function onExit) : function(std::move(onExit)) {}

    ~ScopeGuard() { function(); }

    ScopeGuard(const ScopeGuard&) = delete;
    ScopeGuard& operator=(const ScopeGuard&) = delete;

private:
    Function function;
};

} // namespace Util
