// OpenGL as the compositor calls it. The library is loaded only when the engine starts.
#pragma once

#define GL_GLEXT_PROTOTYPES
#include <GL/gl.h>

#include <functional>

namespace Swirlent::GL {

// clang-format off
#define SWIRLENT_GL_FUNCTIONS(F) \
    F(AttachShader) F(Begin) F(BindBuffer) F(BindTexture) F(BlendFunc) F(BufferData) F(BufferSubData) F(Clear) \
    F(ClearColor) F(Color4f) F(CompileShader) F(CreateProgram) F(CreateShader) F(DeleteBuffers) F(DeleteProgram) \
    F(DeleteShader) F(DeleteTextures) F(Disable) F(DisableVertexAttribArray) F(DrawElements) F(Enable) \
    F(EnableVertexAttribArray) F(End) F(GenBuffers) F(GenTextures) F(GetAttribLocation) F(GetProgramiv) \
    F(GetShaderiv) F(GetString) F(GetUniformLocation) F(LineWidth) F(LinkProgram) F(LoadIdentity) F(MatrixMode) \
    F(MultMatrixf) F(Ortho) F(PixelStorei) F(PopMatrix) F(PushMatrix) F(ReadPixels) F(ShaderSource) F(TexImage2D) \
    F(TexParameteri) F(TexSubImage2D) F(Translatef) F(Uniform1i) F(Uniform2f) F(UseProgram) F(Vertex2f) \
    F(VertexAttribPointer) F(Viewport)

// clang-format on

struct Functions {
#define SWIRLENT_GL_DECLARE(name) decltype(&::gl##name) name = nullptr;
    SWIRLENT_GL_FUNCTIONS(SWIRLENT_GL_DECLARE)
#undef SWIRLENT_GL_DECLARE

    // Gets each function by its name; false when one is missing.
    bool Load(const std::function<void*(const char* name)>& find);
};

} // namespace Swirlent::GL
