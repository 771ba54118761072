#pragma once

#include "code/ai/behaviors/BehaviorList.h"
#include "common/code/core/BFCounted.h"
#include "common/code/core/BFString.h"

class BehaviorStream;

// A company, platoon, fire team or agent: it has a name and does one thing after the other.
class AIUnit : public BFCounted {
public:
    explicit AIUnit(const BFString& name = {}) : mName(name) {}

    virtual void Update() = 0;                     // one frame
    virtual void Exchange(BehaviorStream& stream); // its fields, in the order of a saved game

    BFString mName;
    BehaviorList mBehaviors;
};
