// Sounds of people's steps, work and devices.
#include "code/effects/OzeEffectsMgr.h"
#include "code/simulation/UsePhase.h"
#include "code/simulation/human/SimHumanMessages.h"
#include "code/simulation/items/Firearm.h"
#include "code/simulation/objects/SimManipulatableObject.h"
#include "code/simulation/objects/SurfaceMaterials.h"
#include "code/sound/GameSounds.h"
#include "code/sound/MaterialSounds.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/simcore/BFSimRoom.h"
#include "common/code/sound/ResidentSndEmitter.h"
#include "common/code/sound/SndMgr.h"

namespace {

void PlayStep(SimHuman& human, const BFGameMessage& message)
{
    constexpr float kSoonest = 0.15f; // seconds: gaits that blend both put the same foot down
    const float now = BFClockMgr::Get()->GetTime(), passed = now - human.mStride.mLastStep;
    if (passed >= 0 && passed < kSoonest) {
        return;
    }
    human.mStride.mLastStep = now;
    const MaterialSounds floor = GetMaterialSounds(human.mStride.mFloorMaterial);
    const bool runs = (human.mState.mControls.mKeys & kSpeedRun) != 0;
    bool isRightFoot = false;
    PlayHumanSound(human, runs ? floor.mRun : floor.mWalk);
    if (floor.mWalk >= 0 && message.Get(1, isRightFoot) && isRightFoot) {
        PlayOwnSound(human, runs ? OwnSound::GearRuns : OwnSound::GearWalks);
    }
    if (IsWater(human.mStride.mFloorMaterial) && human.GetRoom() && OzeEffectsMgr::Get()) {
        OzeEffectsMgr::Get()->SpawnPuddleSplash(
            human.GetBonePoint(isRightFoot ? HumanBone::RightFoot : HumanBone::LeftFoot),
            OzeGameConstants::kUp, human.GetRoom()->mRoom, runs);
    }
}

void PlayRopeSounds(SimHuman& human, const BFGameMessage& message)
{
    constexpr std::int32_t kSlide = 0x80021;
    std::int32_t event = 0;
    std::uint32_t step = 0;
    if (!message.Get(1, event) || event != kEventMotionRequest || !message.Get(2, step) ||
        !human.IsLocallyOwned() || !human.mState.mControls.mIsOnRope) {
        return;
    }
    if (step == kSlideDown && !human.mUseSound) {
        human.mUseSound = HoldHumanSound(human, kSlide);
    } else if (step == kLetGo && human.mUseSound) {
        human.mUseSound.Release();
        PlayHumanSound(human, GetMaterialSounds(human.mStride.mFloorMaterial).mLand);
    }
}

void HoldFireLoop(SimHuman& human, const BFGameMessage& message)
{
    Firearm* const gun = human.mInventory.GetSelectedWeapon();
    if (gun && !gun->IsMagazineEmpty()) {
        gun->HoldFireLoop(human, message.GetID() == kMsgStartFireLoop);
    }
}

constexpr HumanMessageRow kRows[] = {{kMsgFootstep, PlayStep},
                                     {kMsgActionEvent, PlayRopeSounds},
                                     {kMsgStartFireLoop, HoldFireLoop},
                                     {kMsgStopFireLoop, HoldFireLoop}};

} // namespace

std::span<const HumanMessageRow> GetHumanSoundMessages()
{
    return kRows;
}

// Sounds of work on an object, for the person and everyone nearby.
void SimHuman::PlayUseSounds(const BFGameMessage& manipulation)
{
    using Thing = SimManipulatableObject;
    constexpr std::int32_t kWorkSound = 0x520008, kDoneSound = 0x520005, kTakeSound = 0x80023,
                           kTakenSound = 0x80022;
    constexpr float kBeforeWork = 1; // seconds
    std::int32_t id = -1, user = -1;
    std::uint8_t phase = kUseStarted;
    OzeSimController* const object =
        manipulation.Read(id, user, phase) ? BFGameObjectMgr::Find<OzeSimController>(id) : nullptr;
    if (!object) {
        return;
    }
    const std::int32_t kind = object->GetObjectKind();
    if (kind == Thing::kPickedUp && IsLocalPlayerControlled() && phase <= kUseCompleted) {
        PlayHumanSound(*this, phase == kUseStarted ? kTakeSound : kTakenSound);
    } else if (kind == Thing::kDevice || kind == Thing::kSwitch) {
        if (phase == kUseStarted) {
            mUseSound = HoldSoundAt(kWorkSound, object->GetPosition(), kBeforeWork);
        } else {
            mUseSound.Release();
        }
    } else if (auto* const captive = dynamic_cast<SimHuman*>(object)) {
        captive->ArmCaptureCue();
    }
    if (phase == kUseCompleted) {
        PlaySoundAt(kDoneSound, object->GetPosition());
    }
}

// Vision devices make sounds as they go on and off. The overlay plays those of night vision.
void SimHuman::UpdateVisionSound()
{
    constexpr std::int32_t kNone = -1;
    struct Sounds {
        std::int32_t on, off, runs, stops;
    };
    static constexpr Sounds kSounds[] = {{kNone, kNone, kNone, kNone},
                                         {kNone, kNone, kNone, kNone},
                                         {0x1000B, 0x1000C, 0x10007, 0x10008},
                                         {kNone, kNone, 20, 21}}; // indexed by mode
    constexpr float kFadeIn = 1;
    const std::uint32_t last = std::exchange(mVision.mHeardMode, mVision.mMode);
    SndMgr* const sounds = SndMgr::Get();
    if (last == mVision.mMode || !sounds || !IsPlayerOfThisMachine()) {
        return;
    }
    mVision.mSound = HoldHumanSound(*this, kSounds[mVision.mMode].runs, kFadeIn);
    sounds->PlaySound(kSounds[last].off);
    sounds->PlaySound(kSounds[last].stops);
    sounds->PlaySound(kSounds[mVision.mMode].on);
}
