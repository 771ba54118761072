#pragma once

#include "common/code/core/BFMath.h"
#include "common/code/core/BFMatrix.h"
#include "common/code/core/BFQuaternion.h"
#include "common/code/scene/nodes/BFSceneNode.h"
#include "common/code/scene/view/BFFrustumPlanes.h"
#include "common/code/scene/view/BFRect.h"

class BFDrawBatchList;
class BFOccluder;
class BFSortedDrawQueue;
class BFXformObject;
struct BFBatchKey;

// What the renderer needs to know of a view.
struct BFView {
    BFVector3 eye, target; // the target lies 1 in front of the eye
    BFVector3 forward = {1, 0, 0}, up = {0, 1, 0}, side = {0, 0, 1};
    float left = 0, right = 0, top = 0, bottom = 0; // of the picture 1 in front of the eye
    float nearDistance = 0, farDistance = 0;
    BFRect viewport;
    float fieldOfView = 0, aspect = 0;
    BFMatrix view, projection;
};

// The view that nodes are drawn with. It culls them, and knows the lights of the nodes being drawn.
class BFCamera {
public:
    enum Projection : std::uint32_t { kPerspective, kOrthographic };
    using PlaneMask = std::uint8_t; // bits 0 to 5: left, right, top, bottom, near, far

    // Settings; they take effect with UpdateMatrices.
    Projection mProjection = kPerspective;
    BFVector3 mEye;
    BFMatrix3 mOrientation;
    BFVector3 mLookDirection = {1, 0, 0}; // in the frame of the orientation, like the next
    BFVector3 mUp = {0, 1, 0};
    float mLookDistance = 1;
    float mFieldOfView = kBFPi / 4;      // radians, across the width; the height of an orthographic view
    float mAspect = 4.0f / 3;            // width over height
    float mNear = 0, mFar = 0;           // must be set
    BFRect mViewport = {0, 640, 0, 480}; // pixels
    BFRect mPart = {0, 1, 0, 1};         // of the picture: what fills the viewport

    bool mSortedDraw = false; // nodes that want to be drawn later go to the queue; see below
    bool mBatching = false;   // and those that want to be drawn together to the batch list
    bool mCulling = true;
    std::size_t mPlayer = 0; // who looks, on a split screen

    void SetLookAt(const BFVector3& eye, const BFVector3& target, const BFVector3& up);
    void UpdateMatrices();
    void UpdateFrustum(); // is enough when the renderer's clip plane or base matrix has changed
    void Apply() const;   // hands the view to the renderer
    const BFView& GetView() const { return mView; }
    // In the frame of the nodes: while a mirror is drawn, from behind it.
    BFVector3 GetSceneEye() const;
    BFView GetSceneView() const; // but for its matrices
    const BFMatrix& GetViewProjection() const { return mViewProjection; }
    BFVector4 ProjectToScreen(const BFVector3& point) const; // pixels and depth; w is 1
    // Turns x into the direction, and z as far up as that allows.
    static BFQuaternion LookRotation(const BFVector3& direction, const BFVector3& up);

    // True when the sphere cannot be seen. Planes that it lies wholly inside are switched off for what is
    // drawn below the node, until the mask is handed back.
    bool CullSphereMasked(const BFSphere& sphere, PlaneMask& mask);
    void RestorePlanes(PlaneMask mask) { mActivePlanes |= mask; }
    PlaneMask GetActivePlanes() const { return mActivePlanes; }
    bool IsSphereCulled(const BFSphere& sphere) const;
    bool IsBoxCulled(const std::array<BFVector3, 8>& corners) const;
    const BFFrustumPlanes& GetPlanes() const { return mPlanes; }
    // What shows in a part of the viewport; LookThrough culls all else until the next UpdateFrustum.
    BFFrustumPlanes GetPlanesThrough(const BFRect& pixels) const;
    void LookThrough(const BFRect& pixels) { mPlanes = GetPlanesThrough(pixels); }
    bool AddOccluder(const BFOccluder& occluder); // one in effect; false when there are 200 already
    void ClearOccluders() { mOccluders.clear(); }

    void PushLight(const BFPassEntry& entry);
    void PopLight();
    const std::vector<BFPassEntry>& GetLights() const { return mLights; }

    // Drawn later: the queue draws from back to front, the batch list by material. Both belong to the owner
    // of the camera; without one nothing is drawn there.
    void SetDrawQueue(BFSortedDrawQueue* queue) { mQueue = queue; }
    void SetBatchList(BFDrawBatchList* list) { mBatchList = list; }
    void BeginListener();
    void EndListener();                                                             // draws the queue
    bool DrawThroughListener(BFSceneNode& part, BFXformObject& node, int category); // false without a queue
    void BeginCollect();
    void EndCollect(); // draws the batches
    void CollectNode(BFSceneNode& part, BFXformObject& node, bool second, int category);
    void CollectPart(BFSceneNode& part, BFSceneNode* card, BFXformObject& node, const BFBatchKey& key,
                     int category);

    bool ReadBinary(std::istream& in); // call UpdateMatrices afterwards
    bool WriteBinary(std::ostream& out) const;

private:
    bool IsHidden(const BFSphere& sphere) const; // by an occluder

    BFView mView;
    BFMatrix mViewProjection;
    BFFrustumPlanes mPlanes;
    PlaneMask mActivePlanes = 0x3F;
    std::vector<const BFOccluder*> mOccluders;
    std::vector<BFPassEntry> mLights;
    BFSortedDrawQueue* mQueue = nullptr;
    BFDrawBatchList* mBatchList = nullptr;
};
