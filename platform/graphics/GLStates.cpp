#include "platform/graphics/GLStates.h"

#include "platform/graphics/GLPrograms.h"

#include <algorithm>
#include <bit>

namespace gfx {
namespace {

void Enable(GLenum ability, bool on)
{
    on ? glEnable(ability) : glDisable(ability);
}

// Values also come from material files: invalid ones count as the first.
template <std::size_t N> GLenum Translate(const GLenum (&table)[N], std::uint32_t value)
{
    return table[value < N ? value : 0];
}

constexpr GLenum kBlends[] = {GL_ONE,
                              GL_ZERO,
                              GL_ONE,
                              GL_SRC_COLOR,
                              GL_ONE_MINUS_SRC_COLOR,
                              GL_SRC_ALPHA,
                              GL_ONE_MINUS_SRC_ALPHA,
                              GL_DST_ALPHA,
                              GL_ONE_MINUS_DST_ALPHA,
                              GL_DST_COLOR,
                              GL_ONE_MINUS_DST_COLOR};
constexpr GLenum kCompares[] = {GL_ALWAYS,  GL_NEVER,    GL_LESS,   GL_EQUAL, GL_LEQUAL,
                                GL_GREATER, GL_NOTEQUAL, GL_GEQUAL, GL_ALWAYS};
constexpr GLenum kFills[] = {GL_FILL, GL_LINE, GL_POINT};
constexpr GLenum kStencilOps[] = {GL_KEEP, GL_KEEP,   GL_ZERO,      GL_REPLACE,  GL_INCR,
                                  GL_DECR, GL_INVERT, GL_INCR_WRAP, GL_DECR_WRAP};

} // namespace

GLStates::GLStates()
{
    constexpr std::pair<State, std::uint32_t> kDefaults[] = {
        {State::CullMode, CullCounterClockwise},
        {State::SrcBlend, One},
        {State::DestBlend, Zero},
        {State::AlphaFunc, Always},
        {State::DepthTest, 1},
        {State::DepthFunc, LessEqual},
        {State::DepthWrite, 1},
        {State::ColorWrite, 15},
        {State::StencilFunc, Always},
        {State::StencilMask, ~0u},
        {State::StencilWriteMask, ~0u},
        {State::StencilFail, Keep},
        {State::StencilDepthFail, Keep},
        {State::StencilPass, Keep},
    };
    for (const auto& [state, value] : kDefaults) {
        mValues[std::size_t(state)] = value;
    }
}

void GLStates::Set(State state, std::uint32_t value)
{
    std::uint32_t& kept = mValues[std::size_t(state)];
    mChanged |= kept != value;
    kept = value;
}

void GLStates::SetClipPlane(const float plane[4])
{
    std::copy_n(plane, 4, mClipPlane.begin());
    mChanged = true;
}

Compare GLStates::GetAlphaTest() const
{
    const std::uint32_t compare = Get(State::AlphaFunc);
    return Get(State::AlphaTest) != 0 && compare >= Never && compare < Always ? Compare(compare) : Always;
}

bool GLStates::LiesOver() const
{
    return Get(State::BlendEnable) != 0 && Get(State::SrcBlend) == SrcAlpha &&
           Get(State::DestBlend) == InvSrcAlpha && Get(State::DepthWrite) == 0 &&
           Get(State::StencilTest) == 0 && (Get(State::ColorWrite) & 7) == 7;
}

float GLStates::GetFloat(State state) const
{
    return std::bit_cast<float>(Get(state));
}

void GLStates::Apply(GLPrograms& programs)
{
    if (!mChanged) {
        return;
    }
    mChanged = false;
    Enable(GL_CULL_FACE, Get(State::CullMode) != CullNone);
    glCullFace(Get(State::CullMode) == CullClockwise ? GL_FRONT : GL_BACK);
    glPolygonMode(GL_FRONT_AND_BACK, Translate(kFills, Get(State::FillMode)));
    Enable(GL_CLIP_DISTANCE0, Get(State::ClipPlane) != 0);
    ApplyBlending();
    ApplyDepth();
    ApplyStencil();
    FillConstants(programs.ChangeDeviceConstants());
}

void GLStates::ApplyBlending() const
{
    std::uint32_t source = Get(State::SrcBlend);
    std::uint32_t target = Get(State::DestBlend);
    if (source == BothSrcAlpha) {
        source = SrcAlpha;
        target = InvSrcAlpha;
    } else if (source == BothInvSrcAlpha) {
        source = InvSrcAlpha;
        target = SrcAlpha;
    }
    Enable(GL_BLEND, Get(State::BlendEnable) != 0);
    glBlendFunc(Translate(kBlends, source), Translate(kBlends, target));
    const std::uint32_t write = Get(State::ColorWrite);
    glColorMask((write & 1) != 0, (write & 2) != 0, (write & 4) != 0, (write & 8) != 0);
}

void GLStates::ApplyDepth() const
{
    const bool testsDepth = Get(State::DepthTest) != 0;
    Enable(GL_DEPTH_TEST, testsDepth);
    // Multisampling only half covers pixels at the edges of 2-D elements, which leaves light seams in menus.
    Enable(GL_MULTISAMPLE, testsDepth);
    glDepthFunc(Translate(kCompares, Get(State::DepthFunc)));
    glDepthMask(Get(State::DepthWrite) != 0);
    // Slope only: the constant part has different units in each driver, so the vertex shader adds it.
    const float slope = GetFloat(State::SlopeScaledDepthBias);
    Enable(GL_POLYGON_OFFSET_FILL, slope != 0);
    glPolygonOffset(slope, 0);
}

void GLStates::ApplyStencil() const
{
    Enable(GL_STENCIL_TEST, Get(State::StencilTest) != 0);
    glStencilFunc(Translate(kCompares, Get(State::StencilFunc)), GLint(Get(State::StencilRef)),
                  Get(State::StencilMask));
    glStencilMask(Get(State::StencilWriteMask));
    glStencilOp(Translate(kStencilOps, Get(State::StencilFail)),
                Translate(kStencilOps, Get(State::StencilDepthFail)),
                Translate(kStencilOps, Get(State::StencilPass)));
}

void GLStates::FillConstants(DeviceConstants& constants) const
{
    // llvmpipe clips even while clipping is off, but a plane of zeros clips nothing.
    constants.clipPlane = Get(State::ClipPlane) != 0 ? mClipPlane : std::array<float, 4>{};
    constants.place[2] = GetFloat(State::DepthBias);
    constants.place[3] = float(Get(State::AlphaRef));
    for (const int channel : {0, 1, 2}) {
        constants.fogColor[std::size_t(channel)] =
            float(Get(State::FogColor) >> (16 - 8 * channel) & 255) / 255.0f;
    }
}

} // namespace gfx
