#pragma once

#include "common/code/render/material/BFPCPrimitive.h"
#include "common/code/scene/geometry/BFPolygonalModelBase.h"
#include "common/code/scene/view/BFRect.h"

class BFRoom;
class BFSceneCamera;

// A flat part of a room in which the room is mirrored, or through which one sees what lies behind: mirrors,
// panes of glass, water. What it shows is drawn as a picture of its own, and then laid over its surface.
class BFMirror {
public:
    enum Flag : std::uint32_t {
        kBlends = 2,
        kReflects = 4,
        kSeesThrough = 8,
        kHidesRooms = 0x10, // shows actors and the sky alone
        kNested = 0x100     // shows little; see SceneImage
    };

    static std::uint32_t GetKind(const BFGeometry& part); // 1 to 5, as maps have it; 0: no mirror
    // Null when that part is no mirror. The rectangle round it fits it closely.
    static std::unique_ptr<BFMirror> Build(BFRoom& room, BFPolygonalModelBase& model, std::uint32_t part);

    BFRoom& GetRoom() const { return mRoom; }
    const BFPlane& GetPlane() const { return mPlane; }
    BFPolygonalGeometry& GetSource() const { return mModel.GetPart(mPart); } // hidden while we take its place
    bool IsSourceHidden() const { return GetSource().mOptions & BFModelGeometry::kMirrorOnly; }
    BFPolygonalModelBase& GetMesh() const { return *mMesh; }
    const std::array<BFVector3, 4>& GetCorners() const { return mCorners; }
    BFMatrix GetReflection() const; // from the world to what is behind the mirror

    void SetLightState(std::uint32_t state);             // that of the room
    bool ComputeScreenRect(const BFSceneCamera& camera); // false when out of view, or seen from behind
    bool IsVisible() const { return mIsVisible; }        // said the last time
    const BFRect& GetScreenRect() const { return mScreenRect; }
    void DrawMask(BFCamera& camera); // into the stencil buffer alone
    void DrawSurface(BFCamera& camera);

    std::uint32_t mFlags = 0;

private:
    BFMirror(BFRoom& room, BFPolygonalModelBase& model, std::uint32_t part)
        : mRoom(room), mModel(model), mPart(part)
    {
    }
    void CopyGeometry();
    void CopyVariant();
    void FitRectangle();
    void CreateMaterials(const BFPCPrimitive& material);

    BFRoom& mRoom;
    BFPolygonalModelBase& mModel; // of the room
    std::uint32_t mPart;
    BFRef<BFPolygonalModelBase> mMesh;
    BFRef<BFPCPrimitive> mMaskMaterial;
    BFPlane mPlane;
    std::array<BFVector3, 4> mCorners;
    bool mIsVisible = false;
    BFRect mScreenRect;
};
