#pragma once

#include "common/code/core/BFVector3.h"

// A wind of its own somewhere in the world, which moves what is light.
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
    virtual bool GetForce(const BFVector3& point, Force& force) const = 0; // false: none there

    static bool FindForce(const BFVector3& point, Force& force); // of the newest that reaches so far

private:
    bool mIsRegistered = false;
};
