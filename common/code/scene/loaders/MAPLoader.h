#pragma once

#include "common/code/scene/loaders/POBLoader.h"
#include "common/code/scene/map/BFMapScene.h"

#include <span>

// These let the simulation create its counterparts of map objects. Any may be empty.
struct BFMapLoadCallbacks {
    std::function<void(Actor& actor)> objectCreated; // not called for purely visual objects
    std::function<void(const BFString& name, BFPortal& portal)> portalCreated;
    std::function<BFSimRoom*(BFNodeData* collision, BFRoom& room)> roomCreated;
    std::function<void(const BFString& name, std::uint32_t firstRoom, std::uint32_t secondRoom,
                       std::span<const BFVector3> corners, const BFSphere& sphere)>
        portalLinked; // rooms by their index in the scene
};

// Loads a map into the scene: first the models, then the rooms, portals, lights and actors.
class MAPLoader : public ROBLoader {
public:
    // Returns false and leaves no scene if the map is damaged. Otherwise the simulation's data come next in
    // the stream.
    bool LoadWithSim(const BFString& name, std::istringstream& stream, std::uint32_t& headerWord,
                     Group group);

    BFMapLoadCallbacks mCallbacks;

protected:
    bool ReadBeginToken(std::istream& in) override;
    BFRef<BFModelNode> CreateModel(std::uint32_t kind) override;

private:
    struct Section;

    bool LoadSections(const BFString& name, std::istream& in);
    void CreatePOBLoader();
    bool LoadMapMaterials(std::istream& in) { return LoadMaterials(in, mGroup); }
    bool LoadGeometries(std::istream& in);

    bool LoadRooms(std::istream& in);
    bool LoadRoom(std::istream& in);
    BFRoom* FindOrCreateRoom(const BFString& name); // null if it has no model
    static bool LoadOccluder(std::istream& in, BFRoom& room);
    static bool LoadVolume(std::istream& in);
    static bool LoadLightDecal(std::istream& in, BFRoom& room);
    bool LoadLightSwitcher(std::istream& in);

    bool LoadPortals(std::istream& in);
    bool LoadPortal(std::istream& in, std::uint32_t number);
    BFPortal& NewPortal(const BFString& name);
    void RegisterPortal(BFPortal& portal, const std::array<BFVector3, 4>& corners);

    bool LoadLights(std::istream& in);
    bool LoadLight(std::istream& in);
    BFLight& NewLight(const BFString& name);
    bool LoadLightLists(std::istream& in);
    BFLightNode* GetLightNode(std::uint32_t index) const { return mLights[index]->mNode.Get(); } // or null

    bool LoadObjects(std::istream& in);
    bool LoadObject(std::istream& in, std::uint32_t listVersion);
    bool PlaceActor(Actor& actor);
    static BFString FindRoomName(const BFString& objectName);

    float mMapVersion = 0;
    BFMapScene* mScene = nullptr;
    std::unique_ptr<POBLoader> mObjectLoader;
    std::vector<BFLight*> mLights;                // in the order of the file
    std::unordered_map<BFString, Actor*> mActors; // by name; the first if several share it
};
