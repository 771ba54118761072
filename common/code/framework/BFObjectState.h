#pragma once

#include "common/code/core/BFRef.h"
#include "common/code/core/BFStreamable.h"

class BFObjectStateUpdate;

// The state of an object that is replicated to other machines. Objects keep it and send it as updates.
class BFObjectState : public BFStreamable {
public:
    virtual BFRef<BFObjectStateUpdate> CreateUpdate() const = 0; // an empty update of the matching class
    virtual void Reset();

    void ReadBin(std::istream& in) override;
    void WriteBin(std::ostream& out) const override; // writes a full update

    float GetStateTime() const { return mStateTime; }
    float GetEventTime() const { return mEventTime; }
    std::int32_t GetObjectID() const { return mObjectID; }

protected:
    float mStateTime = 0; // in seconds of game time, like mEventTime
    float mEventTime = 0;
    std::int32_t mObjectID = -1;
};
