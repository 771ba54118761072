#pragma once

#include "platform/graphics/GLTexture.h"

namespace gfx {

// The texture stages. Sampler states belong to the stage, so there is one OpenGL sampler for each combination
// in use.
class GLTextureUnits {
public:
    void Set(int stage, Sampler state, std::uint32_t value);
    void SetTexture(int stage, const GLTexture* texture);
    bool Apply();      // true when it has bound a texture that can be a target
    void Invalidate(); // call after other code has changed OpenGL's state
    void Forget(const GLTexture& texture);
    bool Reads(const GLTexture* texture, std::uint32_t stages) const; // bit n: check stage n

private:
    using States = std::array<std::uint32_t, std::size_t(Sampler::Count)>;
    struct Unit {
        const GLTexture* texture = nullptr;
        States states{Wrap, Wrap, Wrap, Point, Point, NoFilter, 1};
        bool changed = true;
    };
    GLuint GetSampler(const States& states, bool depth);

    std::array<Unit, kStages> mUnits;
    std::map<std::pair<States, bool>, GLuint> mSamplers;
};

} // namespace gfx
