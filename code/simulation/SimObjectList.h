#pragma once

#include "common/code/core/BFRef.h"
#include "common/code/core/BFString.h"
#include "common/code/simcore/BFNameIndex.h"

#include <list>
#include <vector>

class BFGameMessage;
class OzeSimController;

// All objects in the world: by id, by name, and in the ring of those updated every frame.
class SimObjectList {
public:
    void AddSimObject(OzeSimController& object);
    void RemoveSimObject(OzeSimController& object);
    void LinkForUpdate(OzeSimController& object);   // ignored if already linked
    bool UnlinkSimObject(OzeSimController& object); // false if it was not in the ring

    // Null if no simulated object has that id or name.
    OzeSimController* GetSimObjectFromID(std::int32_t id) const;
    OzeSimController* FindControllerByName(const BFString& name) const { return mNames.Find(name); }
    const std::vector<BFRef<OzeSimController>>& GetSimObjects() const { return mObjects; }
    template <class Visit> void VisitRing(const Visit& visit) // any object may leave during a visit
    {
        const std::size_t walk = mWalks.size(); // visits may be nested
        mWalks.push_back(mRing.begin());
        while (mWalks[walk] != mRing.end()) {
            visit(**mWalks[walk]++);
        }
        mWalks.pop_back();
    }
    std::uint16_t GetHumanCount() const { return mHumanCount; }
    void SetHumanCount(std::uint16_t count) { mHumanCount = count; }

protected:
    SimObjectList();
    ~SimObjectList();
    void RegisterObjectHandlers();
    void FinishRemovals();       // removes deleted objects
    void FinishHiddenRemovals(); // hides objects, which stay listed
    void ClearObjects();
    void ClearMissionObjects(); // keeps those that came with the map

private:
    void HandleGameObjectCreated(const BFGameMessage& message);
    void HandleDeleteObject(const BFGameMessage& message);
    void HandleRemoveCreatedObject(const BFGameMessage& message);

    std::vector<BFRef<OzeSimController>> mObjects; // in order of creation
    BFNameIndex<OzeSimController> mNames{1024};
    std::list<OzeSimController*> mRing;
    std::vector<std::list<OzeSimController*>::iterator> mWalks; // the next object of each visit
    std::vector<BFRef<OzeSimController>> mDeleted, mHidden;
    std::uint16_t mHumanCount = 0;
};
