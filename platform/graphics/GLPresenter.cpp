#include "platform/graphics/GLPresenter.h"

#include "platform/graphics/GLPass.h"

#include <algorithm>

namespace gfx {
namespace {

// A triangle that covers the window. Row 0 is the top of the picture, but the bottom of the window.
constexpr const char* kVertexText = R"(#version 430 core
out vec2 place;
void main()
{
    place = vec2(gl_VertexID == 1 ? 2.0 : 0.0, gl_VertexID == 2 ? 2.0 : 0.0);
    gl_Position = vec4(place * 2.0 - 1.0, 0.0, 1.0);
}
)";
constexpr const char* kPixelText = R"(#version 430 core
layout(binding = 0) uniform sampler2D picture;
layout(location = 0) uniform float exponent;
in vec2 place;
out vec4 target;
void main()
{
    target = texture(picture, place);
    if (exponent != 1.0)
        target.rgb = pow(target.rgb, vec3(exponent));
}
)";

} // namespace

GLPresenter::GLPresenter() : mProgram(LinkPass(kVertexText, kPixelText)), mSampler(MakePassSampler(GL_LINEAR))
{
    glCreateFramebuffers(1, &mFrame);
    glCreateVertexArrays(1, &mVertices);
}

void GLPresenter::Show(const GLTexture& picture, int width, int height, float gamma) const
{
    if (gamma == 1 && width == picture.desc.width && height == picture.desc.height) {
        // Without scaling and gamma a copy is enough, which takes half the time in software rendering.
        glNamedFramebufferTexture(mFrame, GL_COLOR_ATTACHMENT0, picture.GetId(), 0);
        glBlitNamedFramebuffer(mFrame, 0, 0, 0, width, height, 0, height, width, 0, GL_COLOR_BUFFER_BIT,
                               GL_NEAREST);
        return;
    }
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
    glViewport(0, 0, width, height);
    for (const GLenum ability : {GL_BLEND, GL_CULL_FACE, GL_DEPTH_TEST, GL_STENCIL_TEST, GL_CLIP_DISTANCE0}) {
        glDisable(ability);
    }
    glColorMask(true, true, true, true);
    glUseProgram(mProgram);
    glUniform1f(0, 1 / std::max(gamma, 0.01f));
    glBindTextureUnit(0, picture.GetId());
    glBindSampler(0, mSampler);
    glBindVertexArray(mVertices);
    glDrawArrays(GL_TRIANGLES, 0, 3);
}

} // namespace gfx
