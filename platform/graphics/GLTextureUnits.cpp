#include "platform/graphics/GLTextureUnits.h"

#include <algorithm>
#include <bit>
#include <cassert>

namespace gfx {
namespace {

GLint GetWrapping(std::uint32_t address)
{
    switch (address) {
    case Mirror:
        return GL_MIRRORED_REPEAT;
    case Clamp:
        return GL_CLAMP_TO_EDGE;
    case MirrorOnce:
        return GL_MIRROR_CLAMP_TO_EDGE;
    default:
        return GL_REPEAT;
    }
}

GLint GetMinFilter(std::uint32_t within, std::uint32_t between)
{
    const bool smooth = within >= Linear;
    if (between == NoFilter) {
        return smooth ? GL_LINEAR : GL_NEAREST;
    }
    if (between == Point) {
        return smooth ? GL_LINEAR_MIPMAP_NEAREST : GL_NEAREST_MIPMAP_NEAREST;
    }
    return smooth ? GL_LINEAR_MIPMAP_LINEAR : GL_NEAREST_MIPMAP_LINEAR;
}

} // namespace

void GLTextureUnits::Set(int stage, Sampler state, std::uint32_t value)
{
    assert(stage >= 0 && stage < kStages);
    Unit& unit = mUnits[std::size_t(stage)];
    std::uint32_t& kept = unit.states[std::size_t(state)];
    unit.changed |= kept != value;
    kept = value;
}

void GLTextureUnits::SetTexture(int stage, const GLTexture* texture)
{
    assert(stage >= 0 && stage < kStages);
    Unit& unit = mUnits[std::size_t(stage)];
    unit.changed |= unit.texture != texture;
    unit.texture = texture;
}

bool GLTextureUnits::Apply()
{
    bool hasTarget = false;
    for (std::size_t i = 0; i < mUnits.size(); ++i) {
        Unit& unit = mUnits[i];
        if (unit.changed) {
            unit.changed = false;
            hasTarget |= unit.texture && unit.texture->desc.target;
            glBindTextureUnit(GLuint(i), unit.texture ? unit.texture->GetId() : 0);
            glBindSampler(GLuint(i), unit.texture ? GetSampler(unit.states, unit.texture->IsDepth()) : 0);
        }
    }
    return hasTarget;
}

void GLTextureUnits::Invalidate()
{
    for (Unit& unit : mUnits) {
        unit.changed = true;
    }
}

void GLTextureUnits::Forget(const GLTexture& texture)
{
    for (Unit& unit : mUnits) {
        if (unit.texture == &texture) {
            unit.texture = nullptr;
            unit.changed = true;
        }
    }
}

bool GLTextureUnits::Reads(const GLTexture* texture, std::uint32_t stages) const
{
    for (std::size_t i = 0; texture && i < mUnits.size(); ++i) {
        if (stages >> i & 1 && mUnits[i].texture == texture) {
            return true;
        }
    }
    return false;
}

GLuint GLTextureUnits::GetSampler(const States& states, bool depth)
{
    GLuint& id = mSamplers[{states, depth}];
    if (id != 0) {
        return id;
    }
    const auto get = [&states](Sampler state) { return states[std::size_t(state)]; };
    const std::uint32_t smallest = get(Sampler::MinFilter);
    glCreateSamplers(1, &id);
    glSamplerParameteri(id, GL_TEXTURE_WRAP_S, GetWrapping(get(Sampler::AddressU)));
    glSamplerParameteri(id, GL_TEXTURE_WRAP_T, GetWrapping(get(Sampler::AddressV)));
    glSamplerParameteri(id, GL_TEXTURE_WRAP_R, GetWrapping(get(Sampler::AddressW)));
    glSamplerParameteri(id, GL_TEXTURE_MIN_FILTER, GetMinFilter(smallest, get(Sampler::MipFilter)));
    glSamplerParameteri(id, GL_TEXTURE_MAG_FILTER,
                        get(Sampler::MagFilter) >= Linear ? GL_LINEAR : GL_NEAREST);
    glSamplerParameterf(id, GL_TEXTURE_LOD_BIAS, std::bit_cast<float>(get(Sampler::MipLodBias)));
    if (smallest == Anisotropic) {
        glSamplerParameterf(id, GL_TEXTURE_MAX_ANISOTROPY, float(std::max(1u, get(Sampler::MaxAnisotropy))));
    }
    if (depth) {
        glSamplerParameteri(id, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
        glSamplerParameteri(id, GL_TEXTURE_COMPARE_FUNC, GL_LEQUAL);
    }
    return id;
}

} // namespace gfx
