/*
 * Compiles and links the two shaders, then looks up the attributes and uniforms that drawing code
 * sets. A failure at any step leaves the program at 0, which is how validity is told.
 */
#include "Canvas/UI/Swirlent/GL/LayerProgram.h"

namespace Swirlent::GL {

namespace {

constexpr const char* VertexShader = R"(
#version 110

attribute vec2 vertexPosition;
attribute vec2 vertexTexCoord;
varying vec2 texCoord;

void main()
{
    texCoord = vertexTexCoord;
    gl_Position = gl_ModelViewProjectionMatrix * vec4(vertexPosition, 0.0, 1.0);
}
)";

// The sum wraps at the size of the view within the texture: with a size of 0.5, a coordinate of
// 0.4 and an origin of 0.3 give 0.2.
constexpr const char* FragmentShader = R"(
#version 110

uniform sampler2D texture;
uniform vec2 viewOriginTex;
uniform vec2 viewSizeTex;
varying vec2 texCoord;

void main()
{
    gl_FragColor = texture2D(texture, mod(texCoord + viewOriginTex, viewSizeTex));
}
)";

} // namespace

// Needs a current context. On success the program is left in use.
LayerProgram::LayerProgram(const Functions& functions) : gl(functions) {
    const GLuint vertexShader = Compile(GL_VERTEX_SHADER, VertexShader);
    const GLuint fragmentShader = Compile(GL_FRAGMENT_SHADER, FragmentShader);
    GLint linked = GL_FALSE;
    if (vertexShader && fragmentShader) {
        program = gl.CreateProgram();
        gl.AttachShader(program, vertexShader);
        gl.AttachShader(program, fragmentShader);
        gl.LinkProgram(program);
        gl.GetProgramiv(program, GL_LINK_STATUS, &linked);
    }
    // OpenGL ignores a 0 here, so a shader that failed to compile needs no test. The same holds
    // for the program below.
    gl.DeleteShader(vertexShader); // a program keeps its own
    gl.DeleteShader(fragmentShader);
    if (!linked) {
        gl.DeleteProgram(program);
        program = 0;
        return;
    }
    // Uniform1i sets a value in the program in use, so this has to come before it.
    Use(true);
    vertexPosition = static_cast<GLuint>(gl.GetAttribLocation(program, "vertexPosition"));
    vertexTexCoord = static_cast<GLuint>(gl.GetAttribLocation(program, "vertexTexCoord"));
    viewOriginTex = gl.GetUniformLocation(program, "viewOriginTex");
    viewSizeTex = gl.GetUniformLocation(program, "viewSizeTex");
    gl.Uniform1i(gl.GetUniformLocation(program, "texture"), 0);
}

LayerProgram::~LayerProgram() { gl.DeleteProgram(program); }

// Returns 0 for a refused shader, which is deleted here; otherwise the caller has to delete it.
GLuint LayerProgram::Compile(GLenum kind, const char* source) const {
    const GLuint shader = gl.CreateShader(kind);
    gl.ShaderSource(shader, 1, &source, nullptr);
    gl.CompileShader(shader);
    GLint compiled = GL_FALSE;
    gl.GetShaderiv(shader, GL_COMPILE_STATUS, &compiled);
    if (compiled)
        return shader;
    gl.DeleteShader(shader);
    return 0;
}

} // namespace Swirlent::GL
