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

// The parameters of a view that the renderer needs.
struct BFView {
    BFVector3 eye, target; // the target lies 1 in front of the eye
    BFVector3 forward = {1, 0, 0}, up = {0, 1, 0}, side = {0, 0, 1};
    float left = 0, right = 0, top = 0, bottom = 0; // extents of the view at distance 1
    float nearDistance = 0, farDistance = 0;
    BFRect viewport;
    float fieldOfView = 0, aspect = 0;
    BFMatrix view, projection;
};

// The view that nodes are drawn with. It culls them and keeps the lights that apply to the node being drawn.
class BFCamera {
public:
    enum Projection : std::uint32_t { kPerspective, kOrthographic };
    using PlaneMask = std::uint8_t; // bits 0 to 5: left, right, top, bottom, near, far

    // Settings; they take effect with UpdateMatrices.
    Projection mProjection = kPerspective;
    BFVector3 mEye;
    BFMatrix3 mOrientation;
    BFVector3 mLookDirection = {1, 0, 0}; // relative to the orientation, like mUp
    BFVector3 mUp = {0, 1, 0};
    float mLookDistance = 1;
    float mFieldOfView = kBFPi / 4;      // horizontal, in radians; the height of an orthographic view
    float mAspect = 4.0f / 3;            // width over height
    float mNear = 0, mFar = 0;           // must be set
    BFRect mViewport = {0, 640, 0, 480}; // pixels
    BFRect mPart = {0, 1, 0, 1};         // fraction of the whole image that fills the viewport

    bool mSortedDraw = false; // nodes that need sorting go to the draw queue
    bool mBatching = false;   // nodes that can be batched go to the batch list
    bool mCulling = true;
    std::size_t mPlayer = 0; // player index on a split screen

    void SetLookAt(const BFVector3& eye, const BFVector3& target, const BFVector3& up);
    void UpdateMatrices();
    void UpdateFrustum(); // enough if only the renderer's clip plane or base matrix has changed
    void Apply() const;   // passes the view to the renderer
    const BFView& GetView() const { return mView; }
    // In the nodes' space: while a reflection is drawn, the eye is behind the mirror.
    BFVector3 GetSceneEye() const;
    BFView GetSceneView() const; // its matrices are not converted
    const BFMatrix& GetViewProjection() const { return mViewProjection; }
    BFVector4 ProjectToScreen(const BFVector3& point) const; // pixels and depth; w is 1
    // Rotates the x axis to the direction, and the z axis as close to `up` as possible.
    static BFQuaternion LookRotation(const BFVector3& direction, const BFVector3& up);

    // Returns true if the sphere can't be seen. Planes that it lies entirely inside of are disabled while the
    // node's children are drawn; pass the mask to RestorePlanes afterwards.
    bool CullSphereMasked(const BFSphere& sphere, PlaneMask& mask);
    void RestorePlanes(PlaneMask mask) { mActivePlanes |= mask; }
    PlaneMask GetActivePlanes() const { return mActivePlanes; }
    bool IsSphereCulled(const BFSphere& sphere) const;
    bool IsBoxCulled(const std::array<BFVector3, 8>& corners) const;
    const BFFrustumPlanes& GetPlanes() const { return mPlanes; }
    // The frustum of a part of the viewport. LookThrough culls by it until the next UpdateFrustum.
    BFFrustumPlanes GetPlanesThrough(const BFRect& pixels) const;
    void LookThrough(const BFRect& pixels) { mPlanes = GetPlanesThrough(pixels); }
    bool AddOccluder(const BFOccluder& occluder); // must be active; false beyond 200 occluders
    void ClearOccluders() { mOccluders.clear(); }

    void PushLight(const BFPassEntry& entry);
    void PopLight();
    const std::vector<BFPassEntry>& GetLights() const { return mLights; }

    // Deferred drawing: the queue draws from back to front, the batch list by material. Both belong to the
    // camera's owner; without them, nothing deferred is drawn.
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
    bool IsHidden(const BFSphere& sphere) const; // true if an occluder covers it

    BFView mView;
    BFMatrix mViewProjection;
    BFFrustumPlanes mPlanes;
    PlaneMask mActivePlanes = 0x3F;
    std::vector<const BFOccluder*> mOccluders;
    std::vector<BFPassEntry> mLights;
    BFSortedDrawQueue* mQueue = nullptr;
    BFDrawBatchList* mBatchList = nullptr;
};
