// Keeps a parameter's value in memory.
#pragma once

#include "Controller/ParamStorage.h"
#include "VyxBase/Util/String.h"

#include <algorithm>
#include <cstring>
#include <memory>
#include <utility>
#include <vector>

namespace Controller {

// Whether a storage sees no change between the two. NaN always counts as a change; texts are compared up to
// their first NUL.
template <typename T>
bool IsSameValue(const T& a, const T& b) {
    return a == b;
}

inline bool IsSameValue(const String& a, const String& b) {
    return std::strcmp(a.GetCString(), b.GetCString()) == 0;
}

template <typename T>
bool IsSameValue(const std::vector<T>& a, const std::vector<T>& b) {
    return std::ranges::equal(a, b, [](const T& x, const T& y) { return IsSameValue(x, y); });
}

template <typename T>
class ParamMemoryStorage : public ParamStorage<T> {
public:
    explicit ParamMemoryStorage(T initial) : value(std::move(initial)) {}

    void Set(T newValue) override {
        if (IsSameValue(newValue, value))
            return;
        value = newValue;
        this->changed(newValue); // not the member: a receiver may set it again or destroy it
    }

    T Get() const override { return value; }

private:
    T value;
};

template <typename T>
std::unique_ptr<ParamStorage<T>> MakeParamMemoryStorage(T initial) {
    return std::make_unique<ParamMemoryStorage<T>>(std::move(initial));
}

} // namespace Controller
