#include "platform/graphics/GLPass.h"

#include <utility>

namespace gfx {

GLuint LinkPass(const char* vertexText, const char* pixelText)
{
    const GLuint program = glCreateProgram();
    for (const auto& [stage, text] :
         {std::pair{GL_VERTEX_SHADER, vertexText}, {GL_FRAGMENT_SHADER, pixelText}}) {
        const GLuint shader = glCreateShader(GLenum(stage));
        glShaderSource(shader, 1, &text, nullptr);
        glCompileShader(shader);
        glAttachShader(program, shader);
        glDeleteShader(shader);
    }
    glLinkProgram(program);
    return program;
}

GLuint MakePassSampler(GLenum filter)
{
    GLuint sampler = 0;
    glCreateSamplers(1, &sampler);
    for (const GLenum size : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER}) {
        glSamplerParameteri(sampler, size, GLint(filter));
    }
    for (const GLenum direction : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T}) {
        glSamplerParameteri(sampler, direction, GL_CLAMP_TO_EDGE);
    }
    return sampler;
}

} // namespace gfx
