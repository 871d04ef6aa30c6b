/*
 * Keeps a picture of any size at the start of a texture whose sides are powers of two, and draws
 * it as a quad of two triangles. Resize has to come first: it writes the quad and reserves the
 * storage, and its size is what Upload checks and wraps against. Draw then gives the shader the
 * origin and the content's size as fractions of the texture, as the content mostly fills only a
 * part of it.
 */
#include "Canvas/UI/Swirlent/GL/LayerTexture.h"

#include <algorithm>
#include <array>
#include <bit>

namespace Swirlent::GL {

namespace {

// Corners run bottom left, top left, top right, bottom right, in the order of the quad in Resize;
// both triangles share the diagonal from 0 to 2 and turn the same way.
constexpr std::array<GLuint, 6> Triangles{0, 2, 1, 0, 3, 2};
constexpr std::size_t CoordinatesOffset = 8 * sizeof(float); // after the four positions

// 300 becomes 512 and 256 stays. The lower limit of 1 keeps a negative extent from turning into a
// huge unsigned one.
int RoundUpToPower(int extent) {
    return static_cast<int>(std::bit_ceil(static_cast<unsigned>(std::max(extent, 1))));
}

const void* ToBufferOffset(std::size_t offset) { return reinterpret_cast<const void*>(offset); }

} // namespace

LayerTexture::LayerTexture(const LayerProgram& layerProgram) : program(layerProgram), gl(layerProgram.gl) {
    gl.GenTextures(1, &texture);
    gl.GenBuffers(1, &vertices);
    gl.GenBuffers(1, &indices);
    gl.BindBuffer(GL_ELEMENT_ARRAY_BUFFER, indices);
    gl.BufferData(GL_ELEMENT_ARRAY_BUFFER, sizeof Triangles, Triangles.data(), GL_STATIC_DRAW);
    gl.BindBuffer(GL_ELEMENT_ARRAY_BUFFER, 0);
}

LayerTexture::~LayerTexture() {
    gl.DeleteTextures(1, &texture);
    gl.DeleteBuffers(1, &vertices);
    gl.DeleteBuffers(1, &indices);
}

// For 300 by 200 pixels the texture is 512 by 256, and the quad ends at s = 0.586 and t = 0.781.
// Growing to 400 by 250 then rewrites only the quad.
void LayerTexture::Resize(UI::Size newSize) {
    if (newSize == size)
        return;
    size = newSize;
    const UI::Size newTextureSize{RoundUpToPower(size.m_xWidth), RoundUpToPower(size.m_yHeight)};
    const auto width = static_cast<float>(size.m_xWidth), height = static_cast<float>(size.m_yHeight);
    const float s = width / static_cast<float>(newTextureSize.m_xWidth);
    const float t = height / static_cast<float>(newTextureSize.m_yHeight);
    // The picture hangs down from its place.
    const std::array<float, 16> quad{0, -height, 0, 0, width, 0, width, -height, 0, t, 0, 0, s, 0, s, t};
    gl.BindBuffer(GL_ARRAY_BUFFER, vertices);
    gl.BufferData(GL_ARRAY_BUFFER, sizeof quad, quad.data(), GL_DYNAMIC_DRAW);
    gl.BindBuffer(GL_ARRAY_BUFFER, 0);
    if (newTextureSize == textureSize)
        return;
    textureSize = newTextureSize;
    gl.BindTexture(GL_TEXTURE_2D, texture);
    for (const GLenum filter : {GL_TEXTURE_MAG_FILTER, GL_TEXTURE_MIN_FILTER})
        gl.TexParameteri(GL_TEXTURE_2D, filter, GL_LINEAR);
    for (const GLenum wrap : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
        gl.TexParameteri(GL_TEXTURE_2D, wrap, GL_CLAMP_TO_EDGE);
    // Without data the new storage has undefined contents, so the whole picture must be uploaded
    // again after this.
    gl.TexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, textureSize.m_xWidth, textureSize.m_yHeight, 0, GL_BGRA,
                  GL_UNSIGNED_BYTE, nullptr);
}

void LayerTexture::Upload(const PixelBuffer& pixels, UI::Point position) {
    // Pixels no larger than the content pass each edge at most once, so four parts are always
    // enough.
    if (!pixels.pixels || !UI::Rect::At({}, size).Contains(position) || pixels.width > size.m_xWidth ||
        pixels.height > size.m_yHeight)
        return;
    gl.BindTexture(GL_TEXTURE_2D, texture);
    gl.PixelStorei(GL_UNPACK_ROW_LENGTH, pixels.rowLength);
    const int width = std::min(size.m_xWidth - position.m_x, pixels.width);
    const int height = std::min(size.m_yHeight - position.m_y, pixels.height);
    const auto upload = [&](int x, int y, int column, int row, int partWidth, int partHeight) {
        if (partWidth > 0 && partHeight > 0)
            gl.TexSubImage2D(GL_TEXTURE_2D, 0, x, y, partWidth, partHeight, GL_BGRA, GL_UNSIGNED_BYTE,
                             pixels.pixels + static_cast<std::ptrdiff_t>(row) * pixels.rowLength + column);
    };
    // With content 100 wide, 30 columns at x = 90 split into 10 at x = 90 and the other 20 at x =
    // 0. Parts that come out empty are skipped.
    upload(position.m_x, position.m_y, 0, 0, width, height);
    upload(0, position.m_y, width, 0, pixels.width - width, height);
    upload(position.m_x, 0, 0, height, width, pixels.height - height);
    upload(0, 0, width, height, pixels.width - width, pixels.height - height);
}

void LayerTexture::Draw(float x, float y, UI::Point origin) const {
    if (size.IsEmpty())
        return;
    const auto width = static_cast<float>(textureSize.m_xWidth),
               height = static_cast<float>(textureSize.m_yHeight);
    gl.PushMatrix();
    gl.Translatef(x, y, 0);
    gl.BindBuffer(GL_ARRAY_BUFFER, vertices);
    gl.BindBuffer(GL_ELEMENT_ARRAY_BUFFER, indices);
    gl.Uniform2f(program.viewOriginTex, static_cast<float>(origin.m_x) / width,
                 static_cast<float>(origin.m_y) / height);
    gl.Uniform2f(program.viewSizeTex, static_cast<float>(size.m_xWidth) / width,
                 static_cast<float>(size.m_yHeight) / height);
    gl.EnableVertexAttribArray(program.vertexPosition);
    gl.EnableVertexAttribArray(program.vertexTexCoord);
    // The pointers refer to the buffer bound at this moment, so the vertices must be bound before;
    // the last argument is then an offset into it.
    gl.VertexAttribPointer(program.vertexPosition, 2, GL_FLOAT, GL_FALSE, 0, ToBufferOffset(0));
    gl.VertexAttribPointer(program.vertexTexCoord, 2, GL_FLOAT, GL_FALSE, 0,
                           ToBufferOffset(CoordinatesOffset));
    gl.BindTexture(GL_TEXTURE_2D, texture);
    gl.DrawElements(GL_TRIANGLES, static_cast<GLsizei>(Triangles.size()), GL_UNSIGNED_INT, nullptr);
    gl.DisableVertexAttribArray(program.vertexPosition);
    gl.DisableVertexAttribArray(program.vertexTexCoord);
    gl.BindBuffer(GL_ARRAY_BUFFER, 0);
    gl.BindBuffer(GL_ELEMENT_ARRAY_BUFFER, 0);
    gl.PopMatrix();
}

} // namespace Swirlent::GL
