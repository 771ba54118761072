#pragma once

#include "platform/physics/PhysPhantom.h"

class BFSimPortal;

// A trigger volume in a portal. It notifies people when they enter and leave it.
class BFPortalPhantom : public PhysPhantom {
public:
    explicit BFPortalPhantom(BFSimPortal& portal);

protected:
    bool OnOverlapAdded(PhysPhantom& other) override;
    void OnOverlapRemoved(PhysPhantom& other) override;

private:
    BFSimPortal& mPortal;
};
