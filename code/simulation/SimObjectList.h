#pragma once

#include "common/code/core/BFRef.h"
#include "common/code/core/BFString.h"
#include "common/code/simcore/BFNameIndex.h"

#include <list>
#include <vector>

class BFGameMessage;
class OzeSimController;

// Everything that lives in the world: by id, by name, and in the ring of those that are updated each frame.
class SimObjectList {
public:
    void AddSimObject(OzeSimController& object);
    void RemoveSimObject(OzeSimController& object);
    void LinkForUpdate(OzeSimController& object);   // once
    bool UnlinkSimObject(OzeSimController& object); // false when it was not in the ring

    // Null for ids and names of nothing, or of something else than a simulated object.
    OzeSimController* GetSimObjectFromID(std::int32_t id) const;
    OzeSimController* FindControllerByName(const BFString& name) const { return mNames.Find(name); }
    const std::vector<BFRef<OzeSimController>>& GetSimObjects() const { return mObjects; }
    template <class Visit> void VisitRing(const Visit& visit) // objects may leave, also the next one
    {
        const std::size_t walk = mWalks.size(); // one may start another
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
    void FinishRemovals();       // of those that were deleted
    void FinishHiddenRemovals(); // of things of the map, which stay listed
    void ClearObjects();
    void ClearMissionObjects(); // those that the same map does not have by itself

private:
    void HandleGameObjectCreated(const BFGameMessage& message);
    void HandleDeleteObject(const BFGameMessage& message);
    void HandleRemoveCreatedObject(const BFGameMessage& message);

    std::vector<BFRef<OzeSimController>> mObjects; // in the order of their creation
    BFNameIndex<OzeSimController> mNames{1024};
    std::list<OzeSimController*> mRing;
    std::vector<std::list<OzeSimController*>::iterator> mWalks; // where each goes on
    std::vector<BFRef<OzeSimController>> mDeleted, mHidden;
    std::uint16_t mHumanCount = 0;
};
