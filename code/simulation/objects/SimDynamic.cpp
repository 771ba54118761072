#include "code/simulation/objects/SimDynamic.h"

#include "code/effects/OzeEffectsMgr.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameMessage.h"
#include "common/code/framework/OzeGameConstants.h"
#include "common/code/scene/map/Actor.h"
#include "common/code/scene/map/BFPortal.h"
#include "common/code/scene/map/BFRoom.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>
#include <array>

namespace {

constexpr std::array<std::uint16_t, 5> kHeard = {kMsgDamage, kMsgPlayObjectAnimation, kMsgDestroyObject,
                                                 kMsgStartObjectAnimating, kMsgStopObjectAnimating};

} // namespace

SimDynamic::SimDynamic() = default;

SimDynamic::~SimDynamic()
{
    for (BFSimPortal* const opening : mOpenings) {
        std::erase(opening->mObjects, this);
    }
    for (const SimDamageState& state : mStates) {
        RemoveBodies(state);
    }
}

void SimDynamic::InitializeFromMessage(const BFGameMessage& setup)
{
    void *actor = nullptr, *node = nullptr, *parent = nullptr;
    if (!setup.Read(actor, node, parent, mIsOfMap) || !actor || !node) {
        return; // pointers are only valid in messages from this machine
    }
    mActor = static_cast<Actor*>(actor);
    mNode = static_cast<BFXformObject*>(node);
    mName = mActor->mName;
    if (parent) {
        static_cast<OzeSimController*>(parent)->AttachChild(*this);
    }
    const BFRoom* const room = mActor->GetRoom();
    SetFirstRoom(room ? room->mSimRoom : nullptr);
    if (!InitializeModels()) {
        BFErrorRecord("SimDynamic::InitializeFromMessage", 572)
            << "Error initializing models controller [" << mName << "]\n";
    }
}

void SimDynamic::SetFirstRoom(BFSimRoom* room)
{
    mFirstRoom = room;
    SetRoom(room);
}

void SimDynamic::FillOpening(BFSimPortal& opening)
{
    if (std::ranges::count(mOpenings, &opening) == 0) {
        mOpenings.push_back(&opening);
        opening.mObjects.push_back(this);
        opening.mPortal.AddAttachedActor(*mActor);
    }
}

void SimDynamic::LeaveOpenings()
{
    for (BFSimPortal* const opening : std::exchange(mOpenings, {})) {
        std::erase(opening->mObjects, this);
    }
}

void SimDynamic::Reset()
{
    OzeSimController::Reset();
    SetFlag(kOutOfWorld, false);
    LeaveOpenings();
    mShapeWeight = mShapeSpeed = 1;
    constexpr std::uint32_t kPassing = kDestroyed | kRunsBackwards | kHangsFree | kMovedByPhysics | kAwake |
                                       kWasAwake | kHasAdvanced | kAnimating;
    mPropFlags = (mPropFlags & ~kPassing) | kActivates | kMoved;
    mDeferredDamage.reset();
    mAnimationStart = 0;
    for (std::size_t i = mStates.size(); i-- > 0;) { // the first one last, so that it stays visible
        ShowState(i);
        for (const SimBody& body : mStates[i].mBodies) {
            body.mGroup->SetLocal(body.mFirstPlace);
        }
        mNode->SetLocal(mFirstPlace);
        mNode->UpdateTransform();
        PoseNode(0);
        SyncBodiesToNodes();
    }
    ReadAnimationLength();
    ApplyDestroyCategory();
    OzeSimulationMgr* const simulation = OzeSimulationMgr::Get();
    if (HasFlag(kStartsDisabled)) {
        LeaveWorld();
        return;
    }
    SetRoom(mFirstRoom);
    if (HasFlag(kStartsAnimating)) {
        SetAnimating(true);
    }
    if (simulation) {
        simulation->LinkForUpdate(*this);
    }
}

// Objects that were destroyed by an animation can still be hit, except for doors and panes.
bool SimDynamic::IsGone() const
{
    return HasFlag(kDestroyed) && (!HasFlag(kPlaysDestruction) || FillsOpenings());
}

void SimDynamic::EnterWorld()
{
    SetFlag(kOutOfWorld, false);
    if (OzeSimulationMgr* const simulation = OzeSimulationMgr::Get()) {
        simulation->LinkForUpdate(*this);
    }
    const BFSimScene* const scene = BFSimScene::Get();
    BFSimRoom* const room = scene ? scene->FindRoomBelow(GetBoundsCentre()) : nullptr;
    SetRoom(room ? room : mFirstRoom);
    if (HasFlag(kStartsAnimating) && !HasFlag(kAnimating)) {
        SetAnimating(true);
    }
    if (!IsGone()) {
        ActivateStateBodies();
    }
    SetFlag(kMoved, true);
    if (!HasFlag(kActivates)) { // otherwise the next update starts the effects
        StartEffects();
    }
    UpdatePortals();
}

void SimDynamic::LeaveWorld()
{
    OzeSimController::LeaveWorld();
    UpdatePortals(); // nothing is left in the opening of a hidden door or pane
}

void SimDynamic::SetRoom(BFSimRoom* room)
{
    const bool isNew = room != GetRoom();
    OzeSimController::SetRoom(room);
    OzeEffectsMgr* const effects = isNew && mNode ? OzeEffectsMgr::Get() : nullptr;
    if (!room) {
        RemoveStateBodies();
    }
    if (effects && !room) {
        effects->GetEffects().StopOn(*mNode);
    } else if (effects && room->mRoom) {
        effects->GetEffects().SetNodeEffectsRoom(*mNode, *room->mRoom);
    }
}

// Starts the effects that the model names, such as fire, steam or light.
void SimDynamic::StartEffects()
{
    OzeEffectsMgr& effects = *OzeEffectsMgr::Get();
    effects.GetEffects().StopOn(*mNode);
    if (GetRoom() && !HasFlag(kDestroyed)) {
        effects.SpawnModelEffects(*mNode->AsGroup(), GetRoom()->mRoom, {}, {}, true);
    }
}

void SimDynamic::Activate()
{
    if (HasFlag(kStartsAnimating) && !HasFlag(kAnimating)) {
        SetAnimating(true);
    }
    SetFlag(kActivates, false);
    StartEffects();
}

void SimDynamic::Update()
{
    if (HasFlag(kOutOfWorld)) {
        return;
    }
    if (HasFlag(kActivates)) {
        Activate();
    }
    if (HasFlag(kAnimating)) {
        UpdateAnimation(BFClockMgr::Get()->GetTime());
        SyncBodiesToNodes();
    }
}

void SimDynamic::UpdateVisuals()
{
    if (HasFlag(kChangesShape)) {
        mNode->SetSkinnedModelPair(std::exchange(mShapeWeight, 1.0f), std::exchange(mShapeSpeed, 1.0f));
        SetFlag(kChangesShape, false);
    }
    if (GetRoom() && HasFlag(kMoved)) {
        mIsAsMapLitIt = IsAsMapLitIt();
        SetFlag(kMoved, false);
    }
    if (GetRoom() && !mStates.empty() && !mIsAsMapLitIt) {
        mLight.Update(*mNode->AsGroup(), GetRoom()->mRoom, !mActor || mActor->IsVisibleThisFrame());
    } else {
        mLight.Leave();
    }
}

// The vertex colours of the map's objects include the light at their initial position. A loose object can
// keep them within the same room, unless it has moved between sun and shade. Its broken model comes from a
// file without such colours.
bool SimDynamic::IsAsMapLitIt() const
{
    if (!mIsOfMap || !IsLoose()) {
        return mIsOfMap;
    }
    // Must be the same point as in ThingLight: another one could be in the sun at the edge of the shade.
    const BFVector3 middle = GetPlace().ToLocalPoint(mNode->GetWorldSphere().center);
    const auto isSunlit = [&](const BFTransform& place) {
        return RoomLights::IsLitBySun(*GetRoom()->mRoom, place.TransformPoint(middle));
    };
    return mState == 0 && GetRoom() == mFirstRoom && isSunlit(GetPlace()) == isSunlit(mFirstPlace);
}

void SimDynamic::MarkMoved()
{
    InvalidateTransform();
    SetFlag(kMoved, true);
}

BFVector3 SimDynamic::GetBoundsCentre() const
{
    return GetPlace().TransformPoint(mBox.GetCenter());
}

float SimDynamic::GetMotionLevel() const
{
    if (!HasFlag(kAnimating)) {
        return 0;
    }
    float moving = 0, turning = 0;
    mNode->SampleAnimation(moving, turning, true);
    return std::min(moving / OzeGameConstants::kMaxSpeed + turning / OzeGameConstants::kMotionTurnRate, 1.0f);
}

void SimDynamic::RegisterMessageHandlers()
{
    OzeSimController::RegisterMessageHandlers();
    ListenTo(kHeard);
}

void SimDynamic::UnregisterMessageHandlers()
{
    StopListeningTo(kHeard);
    OzeSimController::UnregisterMessageHandlers();
}

void SimDynamic::HandleMessage(const BFGameMessage& message)
{
    constexpr float kForce = 10;
    constexpr std::uint16_t kKind = kFatalDamage | kBlastDamage | kBlastCoreDamage;
    if (message.GetID() == kMsgDamage) {
        HandleDamageEvent(message);
    } else if (message.GetID() == kMsgPlayObjectAnimation) {
        std::int32_t id = -1;
        BFString file;
        if (message.Read(id, file)) {
            PlayAnimation(file);
        }
    } else if (message.GetID() == kMsgDestroyObject && !HasFlag(kDestroyed)) {
        OnTouched({.mDirection = OzeGameConstants::kUp, .mForce = kForce, .mKind = kKind}); // at its origin
    } else if (message.GetID() == kMsgStartObjectAnimating || message.GetID() == kMsgStopObjectAnimating) {
        if (!HasFlag(kDestroyed)) {
            const bool starts = message.GetID() == kMsgStartObjectAnimating;
            SetAnimating(starts);
            if (starts && GetRoom()) {
                OzeEffectsMgr::Get()->SpawnModelEffects(*mNode->AsGroup(), GetRoom()->mRoom, {}, "[a]", true);
            }
        }
    } else {
        OzeSimController::HandleMessage(message);
    }
}
