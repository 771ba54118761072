/*
 * Keeps a fixed pool of rigid bodies and a list of loaded models. RegisterPhysicsModel hands out
 * an index, and SpawnDebris turns it into one body for each part by way of CreateSimRigidBody.
 * ClearDebris also drops the models, so indices from before it must not be used again.
 */
#include "code/simulation/SimDebris.h"

#include "code/simulation/objects/ModelProperties.h"
#include "code/simulation/objects/SimDamageState.h"
#include "common/code/core/BFErrorRecord.h"

#include <algorithm>

SimRigidBody* SimDebris::CreateSimRigidBody(const SimRigidBody::Start& start)
{
    const auto order = [](const SimRigidBody& body) { // free ones first, then the oldest
        // False sorts before true, so free bodies come first, then recyclable ones, then those
        // that must stay, each group by age. If the smallest must stay, all of them must, and the
        // result is null.
        return std::tuple(body.IsActive() && !body.IsRecyclable(), body.IsActive(), body.GetCreationTime());
    };
    SimRigidBody& body = *std::ranges::min_element(mBodies, {}, order);
    if (body.IsActive() && !body.IsRecyclable()) {
        return nullptr;
    }
    if (!body.Initialize(start)) {
        BFErrorRecord("OzeSimulationMgr::CreateSimRigidBody", 6898) << "Couldn't initialize rigid body.\n";
        return nullptr;
    }
    return &body;
}

// A known name returns its old index, which stays valid as models are only appended. Failed loads
// aren't remembered and are tried again.
std::int32_t SimDebris::RegisterPhysicsModel(const BFString& name)
{
    const auto known = std::ranges::find(mModels, name, &Model::name);
    if (known != mModels.end()) {
        return std::int32_t(known - mModels.begin());
    }
    const bool isModel = name.EndsWith("pob") || name.EndsWith("POB");
    const BFRef<BFGroupNode> node = isModel ? LoadThingModel(name) : BFRef<BFGroupNode>();
    if (!node) {
        return -1;
    }
    mModels.push_back({name, node});
    return std::int32_t(mModels.size() - 1);
}

void SimDebris::SpawnDebris(std::int32_t model, const SimRigidBody::Start& start, const BFVector3* pushOrigin,
                            float pushSpeed)
{
    // Also catches the -1 of a model that failed to load.
    if (model < 0 || std::size_t(model) >= mModels.size()) {
        return;
    }
    const std::vector<PhysicsNode> parts = CollectPhysicsNodes(*mModels[std::size_t(model)].node);
    for (const PhysicsNode& part : parts) {
        SimRigidBody::Start piece = start;
        piece.model = part.collision;
        if (parts.size() > 1) { // a single part ignores its offset in the model
            const BFTransform& place = part.group->GetWorld();
            // The part's offset is turned with the whole model before it is added, or a rotated
            // model would come apart in the wrong directions.
            piece.place.position += start.place.rotation.Rotate(place.position);
            piece.place.rotation = start.place.rotation * BFQuaternion::FromMatrix(place.rotation);
        }
        piece.restitution =
            ModelProperties(*part.group).FindFloat("HavokRestitution0_0=").value_or(start.restitution);
        if (pushOrigin) {
            piece.velocity = pushSpeed * (piece.place.position - *pushOrigin).GetNormalized();
        }
        // A null result is ignored: when no body can be replaced, the piece is simply left out.
        CreateSimRigidBody(piece);
    }
}

std::size_t SimDebris::CountDebris() const
{
    return std::size_t(std::ranges::count_if(mBodies, &SimRigidBody::IsActive));
}

void SimDebris::UpdateDebris()
{
    for (SimRigidBody& body : mBodies) {
        if (body.IsActive()) {
            body.Update();
        }
    }
}

void SimDebris::UpdateDebrisLighting()
{
    for (SimRigidBody& body : mBodies) {
        body.UpdateLighting();
    }
}

void SimDebris::ClearDebris()
{
    for (SimRigidBody& body : mBodies) {
        body.Release();
    }
    mModels.clear();
}
