#pragma once

#include "common/code/core/BFColor.h"
#include "common/code/scene/BFLightDecal.h"
#include "common/code/scene/BFModelNode.h"
#include "common/code/scene/BFOccluder.h"

class Actor;
class BFLight;
class BFMapScene;
class BFPortal;
class BFSimRoom;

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

    const std::vector<Actor*>& GetActors() const { return mActors; }
    const std::vector<BFPortal*>& GetPortals() const { return mPortals; }
    const std::vector<BFLight*>& GetLights() const { return mLights; } // its own, and those that shine in
    const std::vector<std::unique_ptr<BFOccluder>>& GetAttachments() const { return mAttachments; }
    const std::vector<std::unique_ptr<BFLightDecal>>& GetLightDecals() const { return mLightDecals; }

    void AddPortal(BFPortal& portal) { mPortals.push_back(&portal); }
    void AddAttachment(std::unique_ptr<BFOccluder> occluder) { mAttachments.push_back(std::move(occluder)); }
    void AddLightDecal(std::unique_ptr<BFLightDecal> decal) { mLightDecals.push_back(std::move(decal)); }
    void AddLight(BFLight& light, bool isHome);

    // From the map; most are for effects.
    std::array<std::uint8_t, 4> mLookFlags = {0, 0, 1, 0}; // the second: the sky is seen from here
    std::array<std::uint32_t, 2> mLookWords{};
    std::array<std::uint8_t, 3> mLookColour = {255, 255, 255};
    std::array<float, 2> mLookValues = {1, 1};
    std::uint32_t mLightState = 0; // or 1
    bool mIsOutdoor = false;
    BFSimRoom* mSimRoom = nullptr; // the same room for the simulation

private:
    friend Actor; // joins and leaves through SetRoom
    void AddActor(Actor& actor) { mActors.push_back(&actor); }
    void RemoveActor(const Actor& actor) { std::erase(mActors, &actor); }

    BFMapScene& mScene;
    std::uint32_t mIndex;
    BFRef<BFModelNode> mModel;
    std::vector<Actor*> mActors;
    std::vector<BFPortal*> mPortals;
    std::vector<BFLight*> mLights;
    std::vector<std::unique_ptr<BFOccluder>> mAttachments;
    std::vector<std::unique_ptr<BFLightDecal>> mLightDecals;
};
