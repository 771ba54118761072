#include "platform/graphics/GLSoftLayer.h"

#include "platform/graphics/GLDevice.h"
#include "platform/graphics/GLPass.h"

namespace gfx {
namespace {

// A triangle that covers the view.
constexpr const char* kVertexText = R"(#version 430 core
out vec2 place;
void main()
{
    place = vec2(gl_VertexID == 1 ? 2.0 : 0.0, gl_VertexID == 2 ? 2.0 : 0.0);
    gl_Position = vec4(place.x * 2.0 - 1.0, 1.0 - place.y * 2.0, 0.0, 1.0);
}
)";
// Depth-aware upsampling: blends the layer's four neighbouring texels if their depths match the pixel's. At
// edges it uses only the one with the closest depth.
constexpr const char* kPixelText = R"(#version 430 core
layout(binding = 0) uniform sampler2D layer;
layout(binding = 1) uniform sampler2D layerDepth;
layout(binding = 2) uniform sampler2D depth;
in vec2 place;
out vec4 target;
void main()
{
    float near = 1.0 - texelFetch(depth, ivec2(gl_FragCoord.xy), 0).x;
    vec4 nears = 1.0 - textureGather(layerDepth, place);
    vec4 unlike = abs(nears - near);
    if (any(greaterThan(unlike, vec4(0.1 * near + 0.00001)))) {
        vec2 size = vec2(textureSize(layer, 0));
        vec2 first = floor(place * size - 0.5) + 0.5;
        vec2 best = unlike.w <= unlike.z ? vec2(0, 0) : vec2(1, 0);
        float least = min(unlike.w, unlike.z);
        best = unlike.x < least ? vec2(0, 1) : best;
        least = min(unlike.x, least);
        best = unlike.y < least ? vec2(1, 1) : best;
        target = textureLod(layer, (first + best) / size, 0.0);
    } else {
        target = textureLod(layer, place, 0.0);
    }
}
)";

void Attach(GLuint frame, const GLTexture& depth)
{
    glNamedFramebufferTexture(frame, GL_DEPTH_ATTACHMENT, depth.GetId(), 0);
    glNamedFramebufferTexture(frame, GL_STENCIL_ATTACHMENT, depth.GetId(), 0);
}

} // namespace

GLSoftLayer::GLSoftLayer(const GLOwnerRef& owner)
    : mOwner(owner), mProgram(LinkPass(kVertexText, kPixelText)), mSmooth(MakePassSampler(GL_LINEAR)),
      mSharp(MakePassSampler(GL_NEAREST))
{
    glCreateFramebuffers(1, &mFrame);
    glCreateFramebuffers(1, &mDepthFrame);
    glCreateVertexArrays(1, &mVertices);
}

bool GLSoftLayer::Begin(const GLTexture& color, const GLTexture& depth, const Viewport& view)
{
    constexpr int kPart = 4;
    TextureDesc desc{.width = view.width / kPart, .height = view.height / kPart, .target = true};
    if (color.desc.samples > 0 || depth.desc.format != Format::D24S8 || desc.width < 1 || desc.height < 1) {
        return false;
    }
    if (!mColor || mColor->desc.width != desc.width || mColor->desc.height != desc.height) {
        constexpr auto kAnyBudget = std::size_t(-1);
        const Result made = GLTexture::Create(desc, kAnyBudget, mOwner, mColor);
        desc.format = Format::D24S8;
        if (made != Result::Ok || GLTexture::Create(desc, kAnyBudget, mOwner, mDepth) != Result::Ok) {
            mColor.reset();
            return false;
        }
        glNamedFramebufferTexture(mFrame, GL_COLOR_ATTACHMENT0, mColor->GetId(), 0);
        Attach(mFrame, *mDepth);
    }
    mBehind = &depth;
    Attach(mDepthFrame, depth);
    glBlitNamedFramebuffer(mDepthFrame, mFrame, view.x, view.y, view.x + view.width, view.y + view.height, 0,
                           0, desc.width, desc.height, GL_DEPTH_BUFFER_BIT, GL_NEAREST);
    mOwner->device->SendDraws();
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, mFrame);
    glViewport(0, 0, desc.width, desc.height);
    glColorMask(true, true, true, true);
    constexpr float kNothing[] = {0, 0, 0, 1}; // alpha is how much of the picture shows through
    glClearBufferfv(GL_COLOR, 0, kNothing);
    glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ZERO, GL_ONE_MINUS_SRC_ALPHA);
    return true;
}

void GLSoftLayer::Lay()
{
    glColorMask(true, true, true, false);
    for (const GLenum ability : {GL_CULL_FACE, GL_DEPTH_TEST, GL_STENCIL_TEST, GL_CLIP_DISTANCE0}) {
        glDisable(ability);
    }
    glBlendFunc(GL_ONE, GL_SRC_ALPHA);
    glUseProgram(mProgram);
    const GLuint textures[] = {mColor->GetId(), mDepth->GetId(), mBehind->GetId()};
    const GLuint samplers[] = {mSmooth, mSharp, mSharp};
    glBindTextures(0, 3, textures);
    glBindSamplers(0, 3, samplers);
    glBindVertexArray(mVertices);
    glDrawArrays(GL_TRIANGLES, 0, 3);
}

} // namespace gfx
