#pragma once

#include "common/code/scene/Actor.h"
#include "common/code/scene/BFLight.h"
#include "common/code/scene/BFLightSwitcher.h"
#include "common/code/scene/BFPortal.h"
#include "common/code/scene/BFRoom.h"

// The loaded map as it is drawn: rooms, the portals between them, lights, and actors in the rooms. The map
// loader fills it.
class BFMapScene {
public:
    static BFMapScene* Get(); // null while no map is loaded
    static BFMapScene& Create();
    static void Destroy();

    BFRoom& CreateRoom(BFRef<BFModelNode> model);
    BFPortal& CreatePortal();
    BFLight& CreateLight();
    Actor& CreateActor();
    void DeleteActor(const Actor& actor); // the last one takes its place

    BFRoom* FindRoomByName(std::string_view name) const; // null when there is none

    const std::vector<std::unique_ptr<BFRoom>>& GetRooms() const { return mRooms; }
    const std::vector<std::unique_ptr<BFPortal>>& GetPortals() const { return mPortals; }
    const std::vector<std::unique_ptr<BFLight>>& GetLights() const
    {
        return mLights;
    } // in the order of the file
    const std::vector<std::unique_ptr<Actor>>& GetActors() const { return mActors; }

    void PrepareLoadedGeometry(); // once all is there

    BFString mName;
    bool mHasLightLists = false;             // the map says which lights shine on which geometry
    std::vector<BFRef<BFModelNode>> mModels; // of the map, which live as long as it
    std::vector<std::unique_ptr<BFLightSwitcher>> mSwitchers;

private:
    // What comes later refers to what comes before, and goes first.
    std::vector<std::unique_ptr<BFPortal>> mPortals;
    std::vector<std::unique_ptr<BFRoom>> mRooms;
    std::vector<std::unique_ptr<Actor>> mActors;
    std::vector<std::unique_ptr<BFLight>> mLights;
};
