#include "common/code/effects/BaseEffect.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/framework/OzeGameConstants.h"
#include "common/code/scene/map/BFMapScene.h"
#include "common/code/scene/view/BFCamera.h"

float GetDistanceScale(const BFCamera& camera)
{
    static const float kWidth = 2 * std::tan(OzeGameConstants::kFieldOfView / 2);
    return (camera.GetView().right - camera.GetView().left) / kWidth;
}

void BaseEffect::SetPlace(const EffectPlace& place)
{
    mPosition = place.position;
    mDirection = place.direction;
    Follow(place.node);
    SetRoom(place.room);
}

void BaseEffect::Follow(BFXformObject* node)
{
    if (mNode) {
        mNode->RemoveAccumulatedObject(*this);
    }
    mNode = node;
    if (mNode) {
        mNode->AddAccumulatedObject(*this);
    }
}

void BaseEffect::DetachFromNode(BFXformObject& node)
{
    mPosition = node.GetWorld().TransformPoint(mPosition);
    mDirection = TurnsWithNode() ? node.GetWorld().TransformVector(mDirection) : mDirection;
    Follow(nullptr);
}

BFTransform BaseEffect::GetPlace() const
{
    constexpr float kUpright = 0.99998f;
    const BFVector3 up = {0, 0, 1};
    const BFVector3 z = mDirection.IsZero() ? up : mDirection.GetNormalized();
    const BFVector3 x = (std::abs(z.z) < kUpright ? up : BFVector3{0, -1, 0}).Cross(z).GetNormalized();
    BFTransform place = {mPosition, {x, z.Cross(x), z}};
    if (mNode) {
        place.position = mNode->GetWorld().TransformPoint(mPosition);
        if (TurnsWithNode()) {
            place.rotation = place.rotation * mNode->GetWorld().rotation;
        }
    }
    return place;
}

bool BaseEffect::IsRoomVisible() const
{
    return !mRoom || mRoom->IsVisibleThisFrame();
}

bool BaseEffect::IsRoomVisible(const BFSphere& bounds) const
{
    return !mRoom || mRoom->IsVisibleThisFrame(bounds);
}

std::optional<float> BaseEffect::GetAge(float now)
{
    if (mStartTime < 0) {
        mStartTime = now;
    }
    const float age = now - mStartTime - mDelay;
    return age < 0 ? std::optional<float>() : age;
}

// Nodes are not saved: the effect continues where its node was.
void BaseEffect::WriteBin(std::ostream& out) const
{
    const BFTransform place = GetPlace();
    WriteBytes(out, mFlags);
    WriteBytes(out, place.position);
    WriteBytes(out, place.rotation.r2);
    WriteBytes(out, mRoom ? std::int32_t(mRoom->GetIndex()) : -1);
    WriteBytes(out, mDelay);
    WriteBytes(out, mStartTime);
}

void BaseEffect::ReadBin(std::istream& in)
{
    constexpr std::uint32_t kOfRecord = kEnabled | kKept | kSaved | kIdle | kNormalVision;
    mFlags = (mFlags & ~kOfRecord) | (ReadBytes<std::uint32_t>(in) & kOfRecord);
    ReadBytes(in, mPosition);
    ReadBytes(in, mDirection);
    const auto room = ReadBytes<std::uint32_t>(in);
    ReadBytes(in, mDelay);
    ReadBytes(in, mStartTime);
    const BFMapScene* const scene = BFMapScene::Get();
    Follow(nullptr);
    SetRoom(scene && room < scene->GetRooms().size() ? scene->GetRooms()[room].get() : nullptr);
}
