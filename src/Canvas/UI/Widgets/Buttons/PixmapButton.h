// A button drawn from two pictures, one for each of its states.
#pragma once

#include "Canvas/UI/Widgets/Buttons/Button.h"

#include <memory>

namespace UI {

class Image;

class PixmapButton : public Button {
public:
    using Button::Button;

    // The button takes the size of the larger one.
    void SetImages(std::shared_ptr<Image> on, std::shared_ptr<Image> off);

    void Draw(DrawContext& context) override;

    virtual bool IsShownOn() const { return IsPressed(); }

private:
    std::shared_ptr<Image> onImage, offImage;
};

} // namespace UI
