// The shaders that draw a layer's pixels, moved and wrapped around as far as the layer has scrolled.
#pragma once

#include "Canvas/UI/Swirlent/GL/Functions.h"
#include "VyxBase/Util/Types.h"

namespace Swirlent::GL {

// Lives while the context is current.
class LayerProgram : noncopyable {
public:
    explicit LayerProgram(const Functions& functions);
    ~LayerProgram();

    // False if the driver has refused a shader.
    bool IsValid() const { return program != 0; }

    void Use(bool use) const { gl.UseProgram(use ? program : 0); }

    const Functions& gl;
    GLuint vertexPosition = 0, vertexTexCoord = 0; // attributes
    GLint viewOriginTex = 0, viewSizeTex = 0;      // uniforms

private:
    GLuint Compile(GLenum kind, const char* source) const;

    GLuint program = 0;
};

} // namespace Swirlent::GL
