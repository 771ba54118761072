#pragma once

#include "common/code/core/BFVector3.h"

// A local source of wind.
class ForceSource {
public:
    struct Force {
        BFVector3 direction;
        float strength = 0;
    };

    ForceSource() = default;
    virtual ~ForceSource() { SetRegistered(false); }
    ForceSource(const ForceSource&) = delete;
    ForceSource& operator=(const ForceSource&) = delete;

    void SetRegistered(bool on);
    virtual bool GetForce(const BFVector3& point, Force& force) const = 0; // false: out of reach

    static bool FindForce(const BFVector3& point, Force& force); // the newest source in reach wins

private:
    bool mIsRegistered = false;
};
