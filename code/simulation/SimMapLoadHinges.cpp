// Creates a map's hinges. Each is an object whose properties name the bodies that it connects.
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/objects/ModelProperties.h"
#include "code/simulation/objects/SimDynamic.h"
#include "common/code/scene/map/Actor.h"
#include "common/code/scene/map/BFRoom.h"
#include "common/code/simcore/BFSimScene.h"
#include "common/code/simcore/BFSimSettings.h"

namespace {

SimDynamic* FindBodyOwner(std::optional<std::string_view> name) // ignores case; null if it has no body
{
    for (const BFRef<OzeSimController>& object : OzeSimulationMgr::Get()->GetSimObjects()) {
        auto* const thing = dynamic_cast<SimDynamic*>(object.Get());
        if (name && thing && thing->HasBodies() && EqualsAnyCase(thing->mName, *name)) {
            return thing;
        }
    }
    return nullptr;
}

PhysBody& GetFirstBody(const SimDynamic& thing)
{
    return *thing.GetState().mBodies.front().mPieces.front().body;
}

// Lets the body come to rest in any position.
void LetSwing(PhysBody& body)
{
    const BFBox box = body.GetShape()->GetBox({}, 0);
    body.SetDeactivator(2, {BFVector3::DistanceSquared(box.min, box.max) / 4, 0.01f, 0.001f, 0.1f, 0});
}

void CreateHinge(const Actor& actor)
{
    constexpr float kDegree = kBFPi / 180;
    const BFGroupNode* const group = actor.mNode->AsGroup();
    const ModelProperties properties(group ? group->GetPropertyText().View() : std::string_view());
    SimDynamic* const first = FindBodyOwner(properties.Find("bodyA="));
    if (!first) {
        return;
    }
    SimDynamic* const second = FindBodyOwner(properties.Find("bodyB="));
    PhysBody& a = GetFirstBody(*first);
    PhysBody& b = second ? GetFirstBody(*second) : *BFSimScene::Get()->GetWorld()->GetFixedBody();
    const BFTransform& place = actor.mNode->GetWorld();
    PhysHingeInfo hinge =
        PhysConstraint::HingeInWorld(a, b, place.position, place.TransformVector(BFSimSettings::kUp));
    hinge.maxFrictionTorque = properties.FindFloat("hingeFriction=").value_or(0);
    hinge.limited = properties.Has("isLimited=") || hinge.maxFrictionTorque > 0;
    const auto readAngle = [&](const char* key, float none) {
        const std::optional<float> degrees = properties.FindFloat(key);
        return degrees ? *degrees * kDegree : none;
    };
    const float least = readAngle("minAngle=", -kBFPi);
    const float most = readAngle("maxAngle=", kBFPi);
    std::tie(hinge.minAngle, hinge.maxAngle) = std::minmax(least, most);
    first->AddHinge(*PhysConstraint::MakeHinge(&a, &b, hinge));
    LetSwing(a);
    if (second) {
        LetSwing(b);
    }
}

} // namespace

void SimMapLoad::CreateHingeConstraints()
{
    for (const std::unique_ptr<BFSimRoom>& room : BFSimScene::Get()->GetRooms()) {
        for (const Actor* const actor : room->mRoom->GetActors()) {
            if (actor->mNode && actor->mName.Contains("hkHinge")) {
                CreateHinge(*actor);
            }
        }
    }
}
