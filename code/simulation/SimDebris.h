#pragma once

#include "code/simulation/objects/SimRigidBody.h"
#include "common/code/core/BFString.h"
#include "common/code/scene/nodes/BFGroupNode.h"

#include <array>
#include <span>
#include <vector>

// The loose pieces of the world. There is room for so many; new ones take the place of the oldest.
class SimDebris {
public:
    SimRigidBody* CreateSimRigidBody(const SimRigidBody::Start& start); // null when all places are taken
    // A model whose parts fly apart, by its number; -1 when there is none.
    std::int32_t RegisterPhysicsModel(const BFString& name);
    // Each part of it, as described but for the model. What a push from somewhere makes of its speed replaces
    // the one it has.
    void SpawnDebris(std::int32_t model, const SimRigidBody::Start& start, const BFVector3* pushOrigin,
                     float pushSpeed);
    std::size_t CountDebris() const;
    std::span<const SimRigidBody> GetDebris() const { return mBodies; } // also the places that are free

protected:
    void UpdateDebris();
    void UpdateDebrisLighting();
    void ClearDebris();

private:
    struct Model {
        BFString name;
        BFRef<BFGroupNode> node;
    };

    std::array<SimRigidBody, 32> mBodies;
    std::vector<Model> mModels;
};
