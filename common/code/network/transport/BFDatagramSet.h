#pragma once

#include "common/code/network/transport/BFNetSet.h"

// Base of the sets that have a single socket and no connections. Their messages go to addresses and may get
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
    bool OpenLink(const BFAddress& local); // replaces an earlier link
    const Link& GetLink() const { return mLink; }

private:
    Link mLink;
};
