// How sounds get from room to room, and how the players hear them.
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/camera/SimCamera.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/senses/MentalImage.h"
#include "code/simulation/senses/SoundPortal.h"
#include "code/simulation/senses/SoundPropagationManager.h"
#include "code/simulation/senses/SoundTrace.h"
#include "code/sound/Listeners.h"
#include "common/code/core/BFConsole.h"
#include "common/code/core/BFIntersect.h"
#include "common/code/scene/map/BFPortal.h"
#include "common/code/simcore/BFSimScene.h"
#include "common/code/sound/SndEmitter.h"
#include "common/code/sound/SndMgr.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace {

constexpr float kAboveFloor = 0.1f;  // added to a point's height to find its room
constexpr float kLossOfTenth = 3000; // reduces the gain to a tenth
constexpr float kLossOfOpening = 0.1f;

// One mission relies on hearing this sound in this room through the walls.
bool IsHeardThroughWalls(const SoundEvent& event, const BFSimRoom& listener)
{
    constexpr std::int32_t kSound = 0x270042;
    constexpr std::uint16_t kRoom = 28;
    return event.mID == kSound && listener.GetID() == kRoom;
}

// Whether the shooter sees the player: such shots are loud enough to be located from another room.
bool IsAwareOfPlayer(std::int32_t shooter, std::size_t listener)
{
    OzeSimulationMgr& simulation = *OzeSimulationMgr::Get();
    OzeSimController* const human = simulation.GetSimObjectFromID(shooter);
    const SimCamera* const camera = simulation.GetCamera(listener);
    const SimHuman* const player = camera ? camera->GetHuman() : nullptr;
    MentalImage* const image = human && player ? human->GetMentalImage() : nullptr;
    const Awareness* const known = image ? image->FindEntry(player->GetObjectID()) : nullptr;
    return known && known->IsSighting();
}

bool IsHeardThroughOpening(const SoundPath& path, const SoundRange& range)
{
    constexpr int kMuchLoss = 2000;
    constexpr float kLoud = 2;
    return path.mOpenings == 1 && range.mNearest >= kLoud && path.CostPath(range) > kMuchLoss &&
           GetPortalOpenness(path.mLast) > Openness::ShutDoor;
}

} // namespace

std::optional<SoundPath> SoundPropagationManager::IntoMultipleRooms(const SoundPlace& source,
                                                                    const SoundPlace& listener)
{
    if (source.mRoom == listener.mRoom) {
        return SoundPath{.mDistance = BFVector3::Distance(source.mPoint, listener.mPoint)};
    }
    const std::span<const std::uint16_t> rooms = mRooms && source.mRoom && listener.mRoom
                                                     ? mRooms->FindPath(*source.mRoom, *listener.mRoom)
                                                     : std::span<const std::uint16_t>();
    if (SoundTrace::sPaths) {
        std::string text = "path:";
        for (const std::uint16_t room : rooms) {
            text += ' ' + std::to_string(room);
        }
        BFConsole::Get().Printf("%s", text.c_str());
    }
    return rooms.empty() ? std::nullopt : std::optional(mRooms->WalkPath(rooms, source, listener.mPoint));
}

BFSimRoom* SoundPropagationManager::GetRoomOf(SoundPlace& listener, const BFVector3& point)
{
    if (!listener.mRoom || !(point == listener.mPoint)) {
        listener = {BFSimScene::Get()->FindRoomBelow(point, false, kAboveFloor), point};
    }
    return listener.mRoom;
}

BFSimRoom* SoundPropagationManager::GetEmitterRoom(SndEmitter& emitter)
{
    const BFSimScene& scene = *BFSimScene::Get();
    if (emitter.GetRoom() == SndEmitter::kNoRoom) {
        const BFSimRoom* const below = scene.FindRoomBelow(emitter.GetPosition(), false, kAboveFloor);
        emitter.SetRoom(below ? below->GetID() : SndEmitter::kNoRoom);
    }
    return scene.GetRoom(std::size_t(emitter.GetRoom()));
}

// The sound seems to come through the last opening, from a distance equal to the length of its path.
std::optional<BFVector3> SoundPropagationManager::GetApparentPosition(const BFVector3& source,
                                                                      const SoundPath& path,
                                                                      const BFVector3& listener)
{
    const BFSimPortal* opening = path.mLast;
    if (opening->IsWithin(listener, 1) && GetPortalOpenness(opening) > Openness::ShutDoor) {
        opening = path.mOpenings > 2 ? path.mNextToLast : nullptr; // the listener stands in the last opening
    }
    const BFRay ray = {listener, source - listener};
    const std::optional<float> t =
        opening ? RayPlaneIntersect(ray, opening->mPortal.GetPlane()) : std::nullopt;
    if (!t) {
        return {};
    }
    const BFBox box = opening->GetBox();
    const BFVector3 point = *t < 0 ? source : ray.At(*t); // for t < 0, At would give the opening's far end
    const BFVector3 through = {std::clamp(point.x, box.min.x, box.max.x),
                               std::clamp(point.y, box.min.y, box.max.y),
                               std::clamp(point.z, box.min.z, box.max.z)};
    return listener + (through - listener).GetNormalized() * path.mDistance;
}

// In split screen, the player who hears the sound better decides how it is played.
void SoundPropagationManager::PropagateEmitter(SndEmitter& emitter)
{
    const SoundEvent* const event = emitter.GetEvent();
    if (!event || emitter.HasFlags(SndEmitter::kAtListener)) {
        emitter.SetHeard(1);
        return;
    }
    const std::array<BFVector3, 2> listeners = GetListeners();
    Heard best = Hear(emitter, *event, 0, listeners[0]);
    if (!(listeners[1] == listeners[0])) {
        const Heard other = Hear(emitter, *event, 1, listeners[1]);
        const auto loudness = [&](const Heard& heard, const BFVector3& listener) {
            return heard.gain /
                   std::max(BFVector3::Distance(emitter.GetPosition(), listener), event->mMinDistance);
        };
        if (loudness(other, listeners[1]) > loudness(best, listeners[0])) {
            best = other;
        }
    }
    emitter.SetHeard(best.gain, best.opening);
}

SoundPropagationManager::Heard SoundPropagationManager::Hear(SndEmitter& emitter, const SoundEvent& event,
                                                             std::size_t player, const BFVector3& listener)
{
    const BFVector3 source = emitter.GetPosition();
    const SoundRange range = {event.mMinDistance, event.mMaxDistance,
                              event.mRolloff > 0 ? event.mRolloff : std::numeric_limits<float>::max()};
    const float straight = BFVector3::Distance(listener, source);
    BFSimRoom* const room = straight < range.mCutOff ? GetRoomOf(mListeners[player], listener) : nullptr;
    if (!room) {
        return {};
    }
    BFSimRoom* const below = GetEmitterRoom(emitter);
    const bool isHere =
        !below || below == room || IsHeardThroughWalls(event, *room) || IsOnBorder(*room, listener, source);
    BFSimRoom* const sourceRoom = isHere ? room : below;
    const bool isWeapon = event.mName.Contains("w_m_");
    if (isWeapon && sourceRoom != room && IsAwareOfPlayer(emitter.GetSpeaker(), player)) {
        return {1 - kLossOfOpening * float(mRooms->CountPortals(*sourceRoom, *room))};
    }
    std::optional<SoundPath> path = IntoMultipleRooms({sourceRoom, source}, {room, listener});
    if (isWeapon && path && IsHeardThroughOpening(*path, range)) {
        path = SoundPath{.mDistance = straight};
    }
    if (!path || path->mDistance >= range.mCutOff) {
        return {};
    }
    const std::optional<BFVector3> opening =
        path->mLast ? GetApparentPosition(source, *path, listener) : std::nullopt;
    path->mDistance = std::max(path->mDistance - straight, 0.0f); // the mixer applies the straight distance
    if (event.mFlags & SoundEvent::kSameRoomRayCasting) {
        const std::uint16_t here[] = {room->GetID()};
        path->mObstructionLoss = mObstructions.GetLoss(
            source, listener, sourceRoom == room ? here : mRooms->FindPath(*sourceRoom, *room));
    }
    const float gain = std::pow(10.0f, -float(path->CostPath(range)) / kLossOfTenth);
    if (SoundTrace::sSounds) {
        BFConsole::Get().Printf("%s: %d to %d, way %.1f, gain %.2f", event.mName.GetText(),
                                sourceRoom->GetID(), room->GetID(), straight + path->mDistance, gain);
    }
    return {gain, opening};
}
