/*
 * Shows one of two images, chosen by the state that a derived class reports through IsShownOn. A
 * click runs the handler made in the constructor, which flips that state through SetOn; the state
 * itself is held by the derived class, not here.
 */
#include "Canvas/UI/Widgets/Buttons/PixmapButton.h"

#include "Canvas/UI/Graphics/DrawContext.h"
#include "Canvas/UI/Image.h"

#include <algorithm>
#include <utility>

namespace UI {

PixmapButton::PixmapButton(Frame* windowFrame, Window* windowParent, String windowName)
    : Button(windowFrame, windowParent, std::move(windowName)) {
    GetClickedSignal().Connect(*this, [this] {
        if (togglesOnClick)
            SetOn(!IsShownOn());
    });
}

void PixmapButton::SetImages(std::shared_ptr<Image> on, std::shared_ptr<Image> off) {
    onImage = std::move(on);
    offImage = std::move(off);
    Size size{0, 0};
    // A null image adds nothing to the size: 20 by 30 with 25 by 10 gives 25 by 30, and two nulls
    // give 0 by 0.
    for (const auto& image : {onImage, offImage})
        if (image)
            size = {std::max(size.m_xWidth, image->GetSize().m_xWidth),
                    std::max(size.m_yHeight, image->GetSize().m_yHeight)};
    SetWindowRect(GetRect().left, GetRect().top, size.m_xWidth, size.m_yHeight);
    Invalidate();
}

void PixmapButton::Draw(DrawContext& context) {
    if (const auto& image = IsShownOn() ? onImage : offImage)
        context.DrawImage(*image, {}, GetEffectiveAlpha());
    Window::Draw(context);
}

} // namespace UI
