// The pixels of the background or of a layer in the graphics card's memory.
#pragma once

#include "Canvas/UI/Swirlent/GL/LayerProgram.h"
#include "Canvas/UI/Swirlent/LayerData.h"

namespace Swirlent::GL {

// Lives while the context is current.
class LayerTexture : noncopyable {
public:
    explicit LayerTexture(const LayerProgram& layerProgram);
    ~LayerTexture();

    // The size is that of the content. Pixels stay as long as the next powers of two do.
    void Resize(UI::Size newSize);

    UI::Size GetSize() const { return size; }

    // What passes the right or bottom edge of the content goes on at the left or top. Pixels from outside of
    // the content are refused.
    void Upload(const PixelBuffer& pixels, UI::Point position);
    // Draws it with its top left corner at x and y, in the coordinates of OpenGL, beginning with the
    // content's pixel at the origin.
    void Draw(float x, float y, UI::Point origin) const;

private:
    const LayerProgram& program;
    const Functions& gl;
    GLuint texture = 0, vertices = 0, indices = 0;
    UI::Size size{0, 0};        // of the content
    UI::Size textureSize{0, 0}; // powers of two
};

} // namespace Swirlent::GL
