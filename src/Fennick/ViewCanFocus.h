// Shows a classic control as a toolkit view that the Tab key stops at.
#pragma once

#include "Fennick/View.h"
#include "Kelvane/UIControl.h"

namespace Fennick {

template <typename W>
class ViewCanFocus final : public View<W>, public Kelvane::CanFocus {
public:
    using View<W>::View;
};

} // namespace Fennick
