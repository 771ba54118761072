#pragma once

#include "code/simulation/senses/Awareness.h"
#include "code/simulation/senses/OpeningTracker.h"
#include "code/simulation/senses/RoomPairTable.h"
#include "code/simulation/senses/SoundObstructions.h"

#include <array>
#include <memory>
#include <optional>

class BFGameMessage;
class OzeSimController;
class SimHuman;
class SndEmitter;
struct SoundEvent;

// Decides how sounds get from room to room and what people notice: they hear shots, doors and steps, and take
// turns to look around. The results are stored in their MentalImage.
class SoundPropagationManager {
public:
    SoundPropagationManager();
    ~SoundPropagationManager();
    SoundPropagationManager(const SoundPropagationManager&) = delete;
    SoundPropagationManager& operator=(const SoundPropagationManager&) = delete;

    void RegisterMessageHandlers();
    void Build(); // once the map is loaded and its doors are in place
    void Clear();
    void Update();

    // Sound paths (...Paths.cpp). Empty if there is none or it is too long.
    std::optional<SoundPath> IntoMultipleRooms(const SoundPlace& source, const SoundPlace& listener);
    // Called when doors or panes start to let sounds through differently, now or after a delay in seconds.
    static void RecordOpenings(std::span<BFSimPortal* const> openings, float delay = 0);
    void PropagateEmitter(SndEmitter& emitter); // sets how the players hear it

    // Hearing (...Hearing.cpp). In percent; empty if inaudible.
    std::optional<float> GetAudibility(const SoundPlace& source, const SoundPlace& listener,
                                       const SoundRange& range = {});
    float GetHearingFactor(const SoundPlace& source, const SoundPlace& listener); // 1: as in the same room
    void AlertHumansToSound(const SoundPlace& place, const OzeSimController& source, Awareness::Detail kind,
                            const SoundRange& range = {});
    bool CanHearMovement(const SimHuman& observer, const OzeSimController& target, float distance);

    // Sight (...Sight.cpp).
    void CheckAwareness(SimHuman& observer, OzeSimController& target);
    void UpdatePerception();
    int GetRayCount() const { return mRays; } // rays cast for sight in the last update

private:
    void HandleShotNotice(const BFGameMessage& message);
    void HandleOperateDoor(const BFGameMessage& message);
    static std::optional<BFVector3> GetApparentPosition(const BFVector3& source, const SoundPath& path,
                                                        const BFVector3& listener);
    BFSimRoom* GetEmitterRoom(SndEmitter& emitter);
    static BFSimRoom* GetRoomOf(SoundPlace& listener, const BFVector3& point);
    struct Heard {
        float gain = 0;
        std::optional<BFVector3> opening = {}; // apparent place of the sound, through an opening
    };
    Heard Hear(SndEmitter& emitter, const SoundEvent& event, std::size_t player, const BFVector3& listener);
    void FollowSecondListener();

    std::unique_ptr<RoomPairTable> mRooms; // null without a map
    OpeningTracker mOpenings;
    SoundObstructions mObstructions;
    std::array<SoundPlace, 2> mListeners; // the players; their rooms are updated when they move
    BFVector3 mSecondListener;            // position at the last update of the emitters

    // People take turns to look around. Those who don't finish in one frame continue in the next.
    bool LookAt(SimHuman& observer, const OzeSimController& target, bool isTracked, bool isNear);
    void ChooseObservers();
    std::vector<OzeSimController*> mSensed; // people and projectiles in this frame
    std::vector<std::int32_t> mObservers;   // people whose turn it is; the last one goes first
    std::size_t mTarget = 0;                // index in mSensed to look at next
    std::size_t mPhase = 0;
    float mSinceLook = 0; // seconds since the last checks of what people see
    static constexpr int kChest = 5;
    int mSightPoint = kChest; // which of the six body points is looked for; they take turns
    int mRays = 0;
};
