#pragma once

#include "platform/physics/PhysPhantom.h"

class BFSimPortal;

// Stands in an opening and tells people when they step into it, and when they have left.
class BFPortalPhantom : public PhysPhantom {
public:
    explicit BFPortalPhantom(BFSimPortal& portal);

protected:
    bool OnOverlapAdded(PhysPhantom& other) override;
    void OnOverlapRemoved(PhysPhantom& other) override;

private:
    BFSimPortal& mPortal;
};
