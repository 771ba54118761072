#pragma once

#include "code/ai/behaviors/BehaviorList.h"
#include "common/code/core/BFCounted.h"
#include "common/code/core/BFString.h"

class BehaviorStream;

// Base of companies, platoons, fire teams and agents, each with a name and a list of behaviours.
class AIUnit : public BFCounted {
public:
    explicit AIUnit(const BFString& name = {}) : mName(name) {}

    virtual void Update() = 0;                     // once per frame
    virtual void Exchange(BehaviorStream& stream); // reads or writes the saved fields, in file order

    BFString mName;
    BehaviorList mBehaviors;
};
