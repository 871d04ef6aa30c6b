// The push button as it looks by default: a grey body with round corners.
#pragma once

#include "Canvas/UI/Widgets/Buttons/PushButton.h"
#include "Canvas/UI/Widgets/Scrolling/Borders.h"

namespace UI {

class SimplePushButton final : public PushButton {
public:
    SimplePushButton(Frame* windowFrame, Window* windowParent, String windowName, const String& caption,
                     const String& labelText = "");

    void Draw(DrawContext& context) override;

private:
    Borders borders;
};

} // namespace UI
