#pragma once

#include "common/code/scene/nodes/BFLightNode.h"
#include "common/code/scene/view/BFFrustumPlanes.h"

class BFSurface;

// A light with its own view volume, like a slide projector. It projects a texture along its x axis, with the
// width along the z axis and the height along the y axis. For a spherical projector, both are its diameter.
class BFProjectorNode : public BFLightNode {
public:
    enum Projection { kPerspective, kOrthographic, kSpherical };

    BFProjectorNode() : BFLightNode(kProjected) {}

    // Settings. Call UpdateTransform after changing them.
    Projection mProjection = kPerspective;
    float mFieldOfView = 0; // in radians; see UpdateViewSize
    float mAspect = 1;      // height over width
    float mNear = 0.01f, mFar = 100;
    BFSurface* mTexture = nullptr; // not owned
    bool mCubeTexture = false;
    bool mClips = false;         // clips triangles to the volume; otherwise keeps them whole
    bool mTestsBackFaces = true; // skips triangles that face away
    bool mFades = false;         // light weakens with distance

    void UpdateViewSize(); // computes mWidth and mHeight from the field of view
    void SetIntensityByte(float intensity);
    float GetIntensity() const { return float(mIntensityByte) / 255; }

    void ComputeWorldTransform() override;
    float AttenuationAt(const BFVector3& point) const override;
    bool IsSphereCulled(const BFSphere& sphere) const;
    const BFFrustumPlanes& GetPlanes() const { return mPlanes; } // in world space; unused if spherical

    // Call this before the functions below, with the transform of the model to project onto.
    void PrepareForModel(const BFTransform& model);
    BFFrustumPlanes BuildPlaneSet() const { return BuildPlanes(mModel); }
    BFVector3 ProjectPoint(const BFVector3& point) const; // u, v and, in perspective, a depth
    // Spherical projectors project flatly onto one plane at a time: this sets the plane for ProjectPoint.
    // Returns false if it is out of range. With mFades, sets `colour` to the remaining brightness.
    bool ProjectOnPlane(const BFPlane& plane, BFColor& colour);

    BFMatrix BuildDeviceTextureMatrix() const; // converts world space to texture coordinates

private:
    struct Frame { // in world or model space
        BFVector3 eye, forward{1, 0, 0}, up{0, 1, 0}, side{0, 0, 1};
        float width = 1, height = 1, scale = 1;
    };
    Frame GetWorldFrame() const;
    BFFrustumPlanes BuildPlanes(const Frame& frame) const;

    std::uint8_t mIntensityByte = 255;
    BFFrustumPlanes mPlanes;
    Frame mModel;
    BFVector3 mPlaneCenter, mPlaneU, mPlaneV; // set by ProjectOnPlane
};
