#pragma once

#include "platform/graphics/GLTexture.h"

namespace gfx {

// A layer of a quarter of the width and height, which is then laid over the picture: large soft things cost
// little in it. What they pass behind keeps its sharp edges. Changes shaders, states and texture stages
// behind the other classes' back.
class GLSoftLayer {
public:
    explicit GLSoftLayer(const GLOwnerRef& owner);

    bool Begin(const GLTexture& color, const GLTexture& depth); // of the picture; false: there is none for it
    void Lay();                                                 // over the picture, which is bound again

private:
    GLOwnerRef mOwner;
    GLuint mProgram, mSmooth, mSharp, mFrame = 0, mDepthFrame = 0, mVertices = 0;
    std::unique_ptr<GLTexture> mColor, mDepth;
    const GLTexture* mBehind = nullptr; // depths of the picture
};

} // namespace gfx
