// Mix-ins for views whose size follows from their content, such as labels and pictures.
#pragma once

#include "Kelvane/View.h"

#include <yoga/Yoga.h>

#include <utility>

namespace Kelvane {

// AddChild installs the function on the view's layout node. Such a view's own children take no part in the
// layout.
class HasYogaIntrinsicSizeFn {
public:
    virtual ~HasYogaIntrinsicSizeFn() = default;

    // Call it after a change of the content's size.
    void MarkLayoutDirty();

    YGMeasureFunc measure = nullptr;
    YGNodeRef node = nullptr; // once attached
};

// Asks T::MeasureContent.
template <typename T>
class HasParameterizedIntrinsicSize : public HasYogaIntrinsicSizeFn {
public:
    HasParameterizedIntrinsicSize() {
        measure = [](YGNodeRef measured, float, YGMeasureMode, float, YGMeasureMode) -> YGSize {
            const Size size = static_cast<T*>(View::FromNode(measured))->MeasureContent();
            return {size.width, size.height};
        };
    }
};

// Always has the size that was stored last.
template <typename T>
class HasIntrinsicSize : public HasParameterizedIntrinsicSize<T> {
public:
    explicit HasIntrinsicSize(Size size = {}) : intrinsicSize(size) {}

    Size MeasureContent() const { return intrinsicSize; }

    void SetIntrinsicSize(Size size) {
        if (std::exchange(intrinsicSize, size) != size)
            this->MarkLayoutDirty();
    }

private:
    Size intrinsicSize;
};

class HasYogaBaselineFn {
public:
    virtual ~HasYogaBaselineFn() = default;

    YGBaselineFunc baseline = nullptr;
};

// Asks T::GetBaseline(height) for the distance from the top.
template <typename T>
class HasBaseline : public HasYogaBaselineFn {
public:
    HasBaseline() {
        baseline = [](YGNodeRef based, float, float height) -> float {
            return static_cast<T*>(View::FromNode(based))->GetBaseline(height);
        };
    }
};

} // namespace Kelvane
