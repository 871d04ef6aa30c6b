// A running average in which older inputs weigh less and less.
#pragma once

template <typename T>
struct RunningExp {
    void Update(T input) { value += (input - value) * coefficient; }

    void Reset() { value = initialValue; }

    T initialValue = 0;
    T coefficient = 1;
    T value = 0;
    T timeConstant = 0; // in inputs
};
