/*
 * Streams a state through a temporary update made by CreateUpdate, so states and updates share one
 * binary format; when that gives null, nothing is read or written.
 */
#include "common/code/framework/BFObjectState.h"

#include "common/code/framework/BFObjectStateUpdate.h"

void BFObjectState::Reset()
{
    mStateTime = 0;
    mEventTime = 0;
    mObjectID = -1;
}

void BFObjectState::ReadBin(std::istream& in)
{
    // Clearing first means that a null update leaves the defaults, not old values.
    Reset();
    if (const BFRef<BFObjectStateUpdate> update = CreateUpdate()) {
        update->ReadBin(in);
        update->ApplyTo(*this);
    }
}

void BFObjectState::WriteBin(std::ostream& out) const
{
    if (const BFRef<BFObjectStateUpdate> update = CreateUpdate()) {
        update->Capture(*this);
        update->WriteBin(out);
    }
}
