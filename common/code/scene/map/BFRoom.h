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

// A room of the map, or an outdoor area: its walls and everything that belongs to it.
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
    std::uint32_t GetIndex() const { return mIndex; } // index in the scene
    BFModelNode* GetModel() const { return mModel.Get(); }
    void SetModel(BFRef<BFModelNode> model);              // also replaces its mirrors
    BFXformObject* FindNode(std::string_view name) const; // the room's model, or a node of an actor; or null
    BFGroupNode& GetDynamicChildren() { return mDynamicChildren; } // added after loading

    const std::vector<Actor*>& GetActors() const { return mActors; }
    const std::vector<BFPortal*>& GetPortals() const { return mPortals; }
    const std::vector<std::unique_ptr<BFOccluder>>& GetAttachments() const { return mAttachments; }
    const std::vector<std::unique_ptr<BFMirror>>& GetMirrors() const { return mMirrors; }
    void AddMirrors(BFPolygonalModelBase& model); // one for each part that is a mirror
    void RemoveMirror(const BFMirror& mirror);
    void AddPortal(BFPortal& portal) { mPortals.push_back(&portal); }
    void AddAttachment(std::unique_ptr<BFOccluder> occluder) { mAttachments.push_back(std::move(occluder)); }
    void AddLightDecal(std::unique_ptr<BFLightDecal> decal);

    bool IsVisibleThisFrame() const;
    bool IsVisibleThisFrame(const BFSphere& effect) const; // also true if it reaches a visible neighbour
    bool IsLinkedTo(const BFRoom& other) const;            // through an open portal
    void Draw(BFCamera& camera);
    void DrawLit(BFCamera& camera, BFModelNode& surface) const; // draws the light passes, too

    // Lights of the map that shine in this room: its own, and those of other rooms.
    const std::vector<BFLight*>& GetLights() const { return mLights; }
    void AddLight(BFLight& light, bool isHome);
    // Lights that currently project a texture onto the room.
    void AddProjectorLight(BFLight& light);
    void RemoveProjectorLight(BFLight& light);
    // Additional lights on the room and its actors, such as torches.
    const std::vector<BFProjectorNode*>& GetLightPasses() const { return mLightPasses; }
    void AddLightPass(BFProjectorNode& light) { mLightPasses.push_back(&light); }
    void RemoveLightPass(BFProjectorNode& light) { std::erase(mLightPasses, &light); }

    void ToggleLights();
    void SetLightState(std::uint32_t state); // 0 or 1; also switches the colours of models

    struct Fog {
        bool isOfMap = true; // uses the fog of the whole map instead of the fields below
        bool isOn = false;
        std::array<std::uint8_t, 3> colour = {255, 255, 255};
        float density = 1;
    };
    Fog mFog;
    bool mIsLitByLightning = false;
    std::uint32_t mLightState = 0; // 0 or 1
    bool mIsOutdoor = false;
    bool mHasChangedLights = false; // true if its lights have changed in this frame
    BFSimRoom* mSimRoom = nullptr;  // its counterpart in the simulation

private:
    friend Actor;      // joins and leaves through SetRoom
    friend BFMapScene; // walks through rooms
    // Add the actors that are visible within these planes to the image.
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

    std::uint32_t mVisitPass = 0; // last pass that visited the room
    std::size_t mEntry = 0;       // index of the room in that pass's image
};
