#pragma once

#include "common/code/scene/nodes/BFLightNode.h"
#include "common/code/scene/view/BFFrustumPlanes.h"

class BFSurface;

// A light with a view volume of its own, like a slide projector: it throws a picture along its x axis. The
// picture's width lies along the z axis, its height along the y axis; both are the diameter of a spherical
// one.
class BFProjectorNode : public BFLightNode {
public:
    enum Projection { kPerspective, kOrthographic, kSpherical };

    BFProjectorNode() : BFLightNode(kProjected) {}

    // Settings. UpdateTransform makes them take effect.
    Projection mProjection = kPerspective;
    float mFieldOfView = 0; // radians; see UpdateViewSize
    float mAspect = 1;      // height over width
    float mNear = 0.01f, mFar = 100;
    BFSurface* mTexture = nullptr; // belongs to whoever set it
    bool mCubeTexture = false;
    bool mClips = false;         // cuts triangles at the volume, else takes them whole
    bool mTestsBackFaces = true; // leaves out triangles that face away
    bool mFades = false;         // with the distance

    void UpdateViewSize(); // from the field of view
    void SetIntensityByte(float intensity);
    float GetIntensity() const { return float(mIntensityByte) / 255; }

    void ComputeWorldTransform() override;
    float AttenuationAt(const BFVector3& point) const override;
    bool IsSphereCulled(const BFSphere& sphere) const;
    const BFFrustumPlanes& GetPlanes() const { return mPlanes; } // in the world; a spherical one has none

    // Before the next ones: the frame of the model that the picture falls on.
    void PrepareForModel(const BFTransform& model);
    BFFrustumPlanes BuildPlaneSet() const { return BuildPlanes(mModel); }
    BFVector3 ProjectPoint(const BFVector3& point) const; // u, v, and for a perspective one a depth
    // A spherical one throws its picture flat onto one plane after the other. False when the plane is out of
    // reach; else the next points are projected onto it. Fading dims the colour.
    bool ProjectOnPlane(const BFPlane& plane, BFColor& colour);

    BFMatrix BuildDeviceTextureMatrix() const; // from the world to coordinates in the texture

private:
    struct Frame { // in the world, or in the frame of a model
        BFVector3 eye, forward{1, 0, 0}, up{0, 1, 0}, side{0, 0, 1};
        float width = 1, height = 1, scale = 1;
    };
    Frame GetWorldFrame() const;
    BFFrustumPlanes BuildPlanes(const Frame& frame) const;

    std::uint8_t mIntensityByte = 255;
    BFFrustumPlanes mPlanes;
    Frame mModel;
    BFVector3 mPlaneCenter, mPlaneU, mPlaneV; // of ProjectOnPlane
};
