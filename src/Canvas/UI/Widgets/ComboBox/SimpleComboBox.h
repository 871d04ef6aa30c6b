// The plain combo box.
#pragma once

#include "Canvas/UI/Widgets/ComboBox/ComboBox.h"

namespace UI {

class SimpleComboBox final : public ComboBox {
public:
    using ComboBox::ComboBox;
};

} // namespace UI
