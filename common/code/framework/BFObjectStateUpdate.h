#pragma once

#include "common/code/core/BFStreamable.h"

class BFObjectState;

// An update of an object's state: either all of it (a key frame) or only the changes. Each kind of object
// adds its own fields.
class BFObjectStateUpdate : public BFStreamable {
public:
    virtual bool Capture(const BFObjectState& state) = 0; // the full state; false if it has another class
    virtual void ApplyTo(BFObjectState& state) const = 0;
    virtual bool IsKeyFrame() const = 0;            // sent reliably; other updates may get lost
    virtual std::uint16_t GetMessageID() const = 0; // id of the message that carries the update
    virtual void Reset();

    void ReadBin(std::istream& in) override;
    void WriteBin(std::ostream& out) const override;

    void SetObjectID(std::int32_t id); // also makes the update valid
    bool IsValid() const { return mValid; }
    std::int32_t GetObjectID() const { return mObjectID; }
    float GetStateTime() const { return mStateTime; }
    float GetEventTime() const { return mEventTime; }

protected:
    bool mValid = false;
    float mStateTime = 0; // in seconds of game time, like mEventTime
    float mEventTime = 0;
    std::int32_t mObjectID = -1;
};
