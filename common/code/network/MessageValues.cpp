#include "common/code/network/MessageValues.h"

#include "common/code/core/BFTypedValues.h"
#include "common/code/core/BFVector3.h"
#include "common/code/framework/BFGameMessage.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>
#include <cmath>

namespace {

// One letter per value: "p" is a position on or near the map, or zeros for none yet, "d" a direction, "v" a
// velocity or displacement, "s" a length, strength or duration, which can't be negative, "D" a door or an
// object that no longer exists, and "." a value that only needs the general checks, like those without a
// letter.
struct ValueRow {
    std::uint16_t id;
    const char* values;
};

constexpr ValueRow kRows[] = {
    {kMsgProjectileSetup, "..pv"},
    {kMsgRequestRespawn, "....p"},
    {kMsgExplosiveSetup, "..p"},
    {kMsgShotNotice, "..ds"},
    {kMsgExplosionEffect, "pd"},
    {kMsgSpawnNamedEffect, ".pd"},
    {kMsgPlaySoundEmitter, "p"},
    {kMsgPlayStreamEmitter, "p"},
    {kMsgFireRequest, "..pd"},
    {kMsgShotImpact, "..pdpd"},
    {kMsgShotHit, "...pd..vd"},
    {kMsgShotMiss, "..d"},
    {kMsgImpactDecal, "pd"},
    {kMsgRequestLaunch, "..pds"},
    {kMsgDamage, "..pd.svd"},
    {kMsgRequestPlaceItem, "..p.D"},
    {kMsgLeaveHelicopter, "..p"},
    {kMsgSetStunned, "..ss"},
    {kMsgHitReport, "..spd"},
    {kMsgHelicopterTarget, ".p"},
    {kMsgReuseHuman, "..p"},
    {kMsgLaunchProjectile, ".pvs"},
    {kMsgPlaceExplosive, ".p.s.D"},
    {kMsgSetFacing, ".d"},
    {kMsgSetAim, ".d"},
    {kMsgSetPosition, ".p"},
    {kMsgReusePlayerHuman, ".p"},
    {kMsgThrowItem, "..pd"},
    {kMsgGasExposure, "..p.ssss"},
    {kMsgReleaseGas, "p.sssss"},
    {kMsgSetLaserBeam, ".s"},
    {kMsgPlaceCaptureObject, ".p.v"},
};

constexpr float kMost = 1e6f; // limits all numbers; still fits where they are stored in milliseconds

bool IsNumber(float value)
{
    return std::abs(value) <= kMost; // false for NaN
}

bool IsOnMap(const BFVector3& place)
{
    constexpr float kBeyond = 200; // range of a shot that hits nothing
    const BFSimScene* const scene = BFSimScene::Get();
    const BFBox box = scene ? scene->GetWorldBox() : BFBox{};
    const auto isBetween = [](float least, float value, float most) {
        return value >= least - kBeyond && value <= most + kBeyond;
    };
    return isBetween(box.min.x, place.x, box.max.x) && isBetween(box.min.y, place.y, box.max.y) &&
           isBetween(box.min.z, place.z, box.max.z);
}

bool IsDoor(std::int32_t id) // also true for an object that no longer exists
{
    constexpr std::uint16_t kDoor = 78;
    const BFGameObject* const thing = BFGameObjectMgr::Instance()->GetObject(id);
    return !thing || thing->GetClassID() == kDoor;
}

bool Fits(char letter, const BFGameMessage& message, std::size_t index)
{
    constexpr float kLongestDirection = 1.1f, kFastest = 1000;
    BFVector3 vector;
    float number = 0;
    std::int32_t id = -1;
    switch (letter) {
    case 'p':
        return !message.Get(index, vector) || vector.IsZero() || IsOnMap(vector);
    case 'd':
        return !message.Get(index, vector) || vector.Length() <= kLongestDirection;
    case 'v':
        return !message.Get(index, vector) || vector.Length() <= kFastest;
    case 's':
        return !message.Get(index, number) || number >= 0;
    case 'D':
        return !message.Get(index, id) || IsDoor(id);
    default:
        return true;
    }
}

bool IsSoundValue(const BFStreamable& value)
{
    switch (value.GetClassID()) {
    case BFVoidPtr::kClassID: // meaningless here, and following it would crash the game
        return false;
    case BFFloat::kClassID:
        return IsNumber(value.GetFloat());
    case BFFloat3::kClassID:
        return std::all_of(value.GetFloat3(), value.GetFloat3() + 3,
                           [](float part) { return IsNumber(part); });
    case BFFloat4::kClassID: { // a rotation: must be a unit quaternion
        const float* const turn = value.GetFloat4();
        const float length = turn[0] * turn[0] + turn[1] * turn[1] + turn[2] * turn[2] + turn[3] * turn[3];
        return length > 0.9f && length < 1.1f;
    }
    default: {
        const auto* const message = dynamic_cast<const BFGameMessage*>(&value); // nested: sets up an object
        return !message || MessageValues::AreSound(*message);
    }
    }
}

} // namespace

bool MessageValues::AreSound(const BFGameMessage& message)
{
    for (std::size_t i = 0; i < message.GetPayloadCount(); ++i) {
        if (const BFStreamable* const value = message.GetObject(i); value && !IsSoundValue(*value)) {
            return false;
        }
    }
    const auto row = std::ranges::find(kRows, message.GetID(), &ValueRow::id);
    if (row == std::end(kRows)) {
        return true;
    }
    std::size_t index = 0;
    return std::ranges::all_of(std::string_view(row->values),
                               [&](char letter) { return Fits(letter, message, index++); });
}
