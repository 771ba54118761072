#pragma once

#include "platform/graphics/Types.h"

#include <array>

namespace gfx {

struct DeviceConstants;
class GLPrograms;

// Collects the render states and sends them at the next draw.
class GLStates {
public:
    GLStates();
    void Set(State state, std::uint32_t value);
    void SetClipPlane(const float plane[4]);
    void Invalidate() { mChanged = true; } // call after other code has changed OpenGL's state
    void Apply(GLPrograms& programs);

    bool HasFog() const { return Get(State::FogEnable) != 0; }
    Compare GetAlphaTest() const;
    bool LiesOver() const; // plain alpha blending without depth writes and stencil test

private:
    std::uint32_t Get(State state) const { return mValues[std::size_t(state)]; }
    float GetFloat(State state) const;
    void ApplyBlending() const;
    void ApplyDepth() const;
    void ApplyStencil() const;
    void FillConstants(DeviceConstants& constants) const;

    std::array<std::uint32_t, std::size_t(State::Count)> mValues{};
    std::array<float, 4> mClipPlane{};
    bool mChanged = true;
};

} // namespace gfx
