#pragma once

#include "common/code/render/material/BFPCPrimitive.h"
#include "common/code/scene/geometry/BFPolygonalModelBase.h"
#include "common/code/scene/view/BFRect.h"

class BFRoom;
class BFSceneCamera;

// A flat surface of a room that reflects, or shows what lies behind it: a mirror, a pane of glass, water. Its
// view is rendered to a texture and then drawn over the surface.
class BFMirror {
public:
    enum Flag : std::uint32_t {
        kBlends = 2,
        kReflects = 4,
        kSeesThrough = 8,
        kHidesRooms = 0x10, // shows only actors and the sky
        kNested = 0x100     // uses the options for nested reflections
    };

    static std::uint32_t GetKind(const BFGeometry& part); // 1 to 5, as in maps; 0 if it isn't a mirror
    // Returns null if the part isn't a mirror. The mirror's corners form a tight rectangle around the part.
    static std::unique_ptr<BFMirror> Build(BFRoom& room, BFPolygonalModelBase& model, std::uint32_t part);

    BFRoom& GetRoom() const { return mRoom; }
    const BFPlane& GetPlane() const { return mPlane; }
    BFPolygonalGeometry& GetSource() const { return mModel.GetPart(mPart); } // hidden by the mirror
    bool IsSourceHidden() const { return GetSource().mOptions & BFModelGeometry::kMirrorOnly; }
    BFPolygonalModelBase& GetMesh() const { return *mMesh; }
    const std::array<BFVector3, 4>& GetCorners() const { return mCorners; }
    BFMatrix GetReflection() const; // maps the world to its mirror image

    void SetLightState(std::uint32_t state);             // called when the room's light state changes
    bool ComputeScreenRect(const BFSceneCamera& camera); // false when out of view, or seen from behind
    bool IsVisible() const { return mIsVisible; }        // result of the last ComputeScreenRect
    const BFRect& GetScreenRect() const { return mScreenRect; }
    void DrawMask(BFCamera& camera); // only into the stencil buffer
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
    BFPolygonalModelBase& mModel; // the room's model
    std::uint32_t mPart;
    BFRef<BFPolygonalModelBase> mMesh;
    BFRef<BFPCPrimitive> mMaskMaterial;
    BFPlane mPlane;
    std::array<BFVector3, 4> mCorners;
    bool mIsVisible = false;
    BFRect mScreenRect;
};
