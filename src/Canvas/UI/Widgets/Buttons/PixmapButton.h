// Base of buttons that show a switch, with a picture for each of its states.
#pragma once

#include "Canvas/UI/Widgets/Buttons/Button.h"

#include <memory>

namespace UI {

class Image;

// A click sets the other state, but not within a group, which sets the states itself.
class PixmapButton : public Button {
public:
    PixmapButton(Frame* windowFrame, Window* windowParent, String windowName);

    // The button takes the size of the larger one.
    void SetImages(std::shared_ptr<Image> on, std::shared_ptr<Image> off);

    void Draw(DrawContext& context) override;

    virtual void SetOn(bool on) = 0;
    virtual bool IsShownOn() const = 0;

    bool togglesOnClick = true;

private:
    std::shared_ptr<Image> onImage, offImage;
};

} // namespace UI
