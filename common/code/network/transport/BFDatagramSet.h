#pragma once

#include "common/code/network/transport/BFNetSet.h"

// Base of the sets that have one endpoint and no connections: their messages go to addresses, and may get
// lost.
class BFDatagramSet : public BFNetSet {
public:
    using BFNetSet::BFNetSet;

    bool SendTo(const BFAddress& destination, const BFTransportMessage& message);

    void Stop() override { mLink.reset(); }
    void UpdateSend() override;
    void UpdateReceive() override;
    bool IsRunning() const override { return mLink != nullptr; }

protected:
    bool OpenLink(const BFAddress& local); // in the place of an earlier one
    const Link& GetLink() const { return mLink; }

private:
    Link mLink;
};
