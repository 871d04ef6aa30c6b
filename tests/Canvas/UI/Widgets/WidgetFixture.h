// A frame with the product's font, for tests and pictures of controls.
#pragma once

#include "Canvas/UI/FrameFixture.h"
#include "Canvas/UI/Graphics/DIBSection.h"
#include "Canvas/UI/Graphics/MemoryDrawContext.h"
#include "Canvas/UI/Text/Font.h"
#include "support/PictureFile.h"
#include "support/ProjectFolder.h"

namespace UI {

// Adds fonts and input helpers to the frame and canvas of FrameFixture. The messages go through
// the frame, so hit testing, capture and focus take part as they do for a user.
class WidgetFixture : public FrameFixture {
protected:
    WidgetFixture() {
        // Fills the font ids that the tests draw with. A derived fixture may replace one
        // afterwards, as TextTest does with font 2.
        for (const unsigned id : {0, 1, 2})
            SetFont(id, 12);
    }

    void SetFont(unsigned id, int size) {
        FontDescription description;
        description.path = String(TestSupport::GetResourcesFolder() + "/UI/fonts/Roboto-Regular.ttf");
        description.size = size;
        description.antialias = description.rendererKind = 1;
        canvas->SetFont(id, std::make_shared<Font>(canvas.get(), description));
    }

    // Returns what the frame reports, that is, whether a window handled the message.
    bool Send(MouseMessage message, Point point, unsigned flags = 0, float wheel = 0) {
        return frame->deliverMouseMessageToPoint(message, point, flags, 0, wheel);
    }

    // A whole click or drag, from one point to the next.
    void Drag(std::initializer_list<Point> points, unsigned flags = 0) {
        // The list must not be empty. The loop below starts with this same point again, so a
        // single point gives a press, a move and a release in one place.
        Send(MouseMessage::LeftDown, *points.begin(), flags | InputFlag::LeftButton);
        // A slot may destroy the frame in the middle of a drag, so it is checked before the
        // messages that follow the press.
        for (const Point point : points)
            if (frame)
                Send(MouseMessage::Move, point, flags | InputFlag::LeftButton);
        if (frame)
            Send(MouseMessage::LeftUp, *(points.end() - 1), flags);
    }

    bool PressKey(unsigned keyCode, unsigned flags = 0) {
        // The first argument tells a release from a press; ReleaseKey passes true.
        return frame->deliverKeyMessage(false, keyCode, 0, flags, false);
    }

    void ReleaseKey(unsigned keyCode) { frame->deliverKeyMessage(true, keyCode, 0, 0, false); }

    // Draws all top-level windows on a background, at both scales, to files. Returns the larger picture.
    std::shared_ptr<Native::DIBSection> DrawPictures(const std::string& name, Size size,
                                                     std::uint32_t ground = 0xFFFFFFFF) const {
        std::shared_ptr<Native::DIBSection> buffer;
        // The larger scale comes last, so its buffer is the one left to return. The file names end
        // in 1 and 2.
        for (const float scale : {1.f, 2.f}) {
            OffscreenMemoryDrawContext context("Picture");
            context.SetSize(size, scale);
            context.SetClipRect(Rect::At({}, size));
            context.DrawRect(Rect::At({}, size), ShapeStyle::Filled, ground, 255);
            // Hidden and fully transparent windows are left out here, since this loop draws the
            // windows directly.
            for (Window* window : frame->GetTopLevelWindows())
                if (window->IsVisible() && window->GetEffectiveAlpha() != 0)
                    Window::DrawChild(context, *window);
            buffer = context.GetPixelBuffer();
            // The distance between rows is taken from the addresses of the first two, as it may
            // differ from the width. The picture therefore needs at least two rows.
            TestSupport::WritePicture(name + std::to_string(static_cast<int>(scale)),
                                      {buffer->GetRow(0), buffer->GetWidth(), buffer->GetHeight(),
                                       static_cast<int>(buffer->GetRow(1) - buffer->GetRow(0))});
        }
        return buffer;
    }
};

} // namespace UI
