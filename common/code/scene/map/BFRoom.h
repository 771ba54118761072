#pragma once

#include "common/code/core/BFColor.h"
#include "common/code/scene/map/BFLightDecal.h"
#include "common/code/scene/map/BFMirror.h"
#include "common/code/scene/map/BFOccluder.h"
#include "common/code/scene/nodes/BFGroupNode.h"
#include "common/code/scene/nodes/BFModelNode.h"

class Actor;
class BFLight;
class BFMapScene;
class BFPortal;
class BFProjectorNode;
class BFSceneCamera;
class BFSimRoom;
struct BFFrustumPlanes;
struct SceneImage;

// A room of the map, or the open sky: its walls and all that belongs to it.
class BFRoom {
public:
    BFRoom(BFMapScene& scene, std::uint32_t index, BFRef<BFModelNode> model)
        : mScene(scene), mIndex(index), mModel(std::move(model))
    {
    }
    ~BFRoom();
    BFRoom(const BFRoom&) = delete;
    BFRoom& operator=(const BFRoom&) = delete;

    const BFString& GetName() const { return mModel->GetName(); }
    BFMapScene& GetScene() const { return mScene; }
    std::uint32_t GetIndex() const { return mIndex; } // in the scene
    BFModelNode* GetModel() const { return mModel.Get(); }
    void SetModel(BFRef<BFModelNode> model);              // its mirrors go, and those of the new one come
    BFXformObject* FindNode(std::string_view name) const; // the model, or one of an actor; null for neither
    BFGroupNode& GetDynamicChildren() { return mDynamicChildren; } // what is built into the room later

    const std::vector<Actor*>& GetActors() const { return mActors; }
    const std::vector<BFPortal*>& GetPortals() const { return mPortals; }
    const std::vector<std::unique_ptr<BFOccluder>>& GetAttachments() const { return mAttachments; }
    const std::vector<std::unique_ptr<BFMirror>>& GetMirrors() const { return mMirrors; }
    void AddMirrors(BFPolygonalModelBase& model); // those among its parts
    void RemoveMirror(const BFMirror& mirror);
    void AddPortal(BFPortal& portal) { mPortals.push_back(&portal); }
    void AddAttachment(std::unique_ptr<BFOccluder> occluder) { mAttachments.push_back(std::move(occluder)); }
    void AddLightDecal(std::unique_ptr<BFLightDecal> decal);

    bool IsVisibleThisFrame() const;
    bool IsVisibleThisFrame(const BFSphere& effect) const; // which may reach into the next room
    bool IsLinkedTo(const BFRoom& other) const;            // through an open portal
    void Draw(BFCamera& camera);
    void DrawLit(BFCamera& camera, BFModelNode& surface) const; // by the light passes

    // Lights of the map: its own, and those that shine in.
    const std::vector<BFLight*>& GetLights() const { return mLights; }
    void AddLight(BFLight& light, bool isHome);
    // Those that throw a picture on the walls, for as long as they do.
    void AddProjectorLight(BFLight& light);
    void RemoveProjectorLight(BFLight& light);
    // Further lights, such as torches, that fall on the room and its actors.
    const std::vector<BFProjectorNode*>& GetLightPasses() const { return mLightPasses; }
    void AddLightPass(BFProjectorNode& light) { mLightPasses.push_back(&light); }
    void RemoveLightPass(BFProjectorNode& light) { std::erase(mLightPasses, &light); }

    void ToggleLights();
    void SetLightState(std::uint32_t state); // 0 or 1; models change their colours with the lights

    struct Fog {
        bool isOfMap = true; // as everywhere; else the rest counts
        bool isOn = false;
        std::array<std::uint8_t, 3> colour = {255, 255, 255};
        float density = 1;
    };
    Fog mFog;
    bool mIsLitByLightning = false;
    std::uint32_t mLightState = 0; // or 1
    bool mIsOutdoor = false;
    bool mHasChangedLights = false; // in this frame
    BFSimRoom* mSimRoom = nullptr;  // the same room for the simulation

private:
    friend Actor;      // joins and leaves through SetRoom
    friend BFMapScene; // walks through rooms
    // Where one sees through to the room.
    void CollectActors(const BFSceneCamera& camera, SceneImage& image, const BFFrustumPlanes& seen) const;
    void CollectNeighbourActors(const BFSceneCamera& camera, SceneImage& image,
                                const BFFrustumPlanes& seen) const;
    void AddActor(Actor& actor) { mActors.push_back(&actor); }
    void RemoveActor(const Actor& actor);

    BFMapScene& mScene;
    std::uint32_t mIndex;
    BFRef<BFModelNode> mModel;
    BFGroupNode mDynamicChildren;
    std::vector<Actor*> mActors;
    std::vector<BFPortal*> mPortals;
    std::vector<BFLight*> mLights, mProjectorLights;
    std::vector<BFProjectorNode*> mLightPasses;
    std::vector<std::unique_ptr<BFOccluder>> mAttachments;
    std::vector<std::unique_ptr<BFLightDecal>> mLightDecals;
    std::vector<std::unique_ptr<BFMirror>> mMirrors;

    std::uint32_t mVisitPass = 0; // the last one that came here,
    std::size_t mEntry = 0;       // and the place of the room in its image
};
