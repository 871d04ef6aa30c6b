// The highest value in a sliding window.
#pragma once

#include "Platform/Base/LargePages.h"

#include <algorithm>
#include <cstddef>

// A tournament in a tree: the values are its leaves, each other node holds the higher of its two children,
// and the root is the first one. [one thread at a time]
template <typename T>
class RunningMax {
public:
    explicit RunningMax(std::size_t window = 1, T initialValue = {}) { Reset(window, initialValue); }

    // Afterwards no reset up to this window allocates.
    void Reserve(std::size_t window) { tree.reserve(2 * window); }

    // Starts over as if the initial value had always come in. The window is at least 1.
    void Reset(std::size_t window, T initialValue = {}) {
        tree.assign(2 * std::max<std::size_t>(window, 1), initialValue);
        position = tree.size() / 2;
    }

    T Push(T value) {
        tree[position] = value;
        for (auto node = position; node > 1; node /= 2)
            tree[node / 2] = std::max(tree[node], tree[node ^ 1]);
        if (++position == tree.size())
            position = tree.size() / 2;
        return Max();
    }

    T Max() const { return tree[1]; }

private:
    Platform::LargePageVector<T> tree;
    std::size_t position = 0; // of the oldest leaf
};
