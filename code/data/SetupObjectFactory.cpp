#include "code/data/SetupObjectFactory.h"

#include "code/data/PathSteps.h"
#include "code/data/SoundEntries.h"
#include "code/data/WorldEntries.h"

namespace {

template <class T> std::unique_ptr<SetupObject> New()
{
    return std::make_unique<T>();
}

struct Kind {
    SetupType type;
    const char* element; // XML element for this kind; null: only in lists and binary streams
    std::unique_ptr<SetupObject> (*create)();
    const char* typeName;
    const char* tagName; // XML element written for this kind
    bool flag = false;
};
constexpr bool kFlag = true;

template <class T> constexpr Kind Entry(const char* name, bool flag = false)
{
    return {T::kType, name, New<T>, name, name, flag};
}
template <class T> constexpr Kind Step(const char* name)
{
    return {T::kType, name, New<T>, "Step", name};
}

constexpr Kind kKinds[] = {
    Entry<SetupFileActorEntry>("Actor", kFlag),
    Entry<SetupFileCompanyEntry>("Company", kFlag),
    Entry<SetupFileEffectEntry>("Effect", kFlag),
    Entry<SetupFileNoteEntry>("Note"),
    Entry<SetupFileObjectEntry>("Object", kFlag),
    Entry<SetupFilePlanEntry>("Plan", kFlag),
    Entry<SetupFilePlatoonEntry>("Platoon", kFlag),
    Entry<SetupFileRoomEntry>("Room"),
    Entry<SetupFileSoundEntry>("Sound"),
    Entry<SetupFileTeamEntry>("Team", kFlag),
    Entry<SetupFileWaypointEntry>("Waypoint"),
    Entry<SetupFileZoneEntry>("Zone", kFlag),
    Entry<SetupFileSpawnAreaEntry>("SpawnArea", kFlag),
    Entry<SetupFileCameraEntry>("Camera", kFlag),
    Entry<SetupFileCoverPointEntry>("CoverPoint"),
    {SetupType::MapObjectTag, "MapObjectTag", New<SetupFileMapObjectTagEntry>, "MapObjectTag", "InvalidTag"},
    Entry<SetupFileStreamSoundEntry>("StreamSound"),
    Entry<SetupFileCornerZoneEntry>("CornerZone", kFlag),
    Entry<SetupFileForceGeneratorEntry>("ForceGenerator", kFlag),
    {SetupType::ErrorObject, nullptr, New<SetupFileErrorObjectEntry>, "ErrorObject", "InvalidTag"},
    Entry<SetupFileMissionObjectEntry>("MissionObject"),
    {SetupType::SoftBodyObject, nullptr, New<SetupFileSoftBodyObjectEntry>, "SoftBodyObject",
     "SoftBodyObject"},
    Entry<SetupFileAdvertisementEntry>("AdvertisementObject"),
    Entry<SetupFileSoundZoneEntry>("SoundZone", kFlag),
    Entry<SetupFileSoundObstructionZoneEntry>("SoundObstructionZone", kFlag),

    {SetupType::SoundPoint, "SoundPoint", New<SoundPoint>, "SoundPoint", "Point"},
    {SetupType::PathPoint, nullptr, New<PathPoint>, "Point", "Point"},
    {SetupType::CameraPathPoint, nullptr, New<CameraPathPoint>, "Camera", "Camera", kFlag},

    Step<DefendZoneStep>("DefendZone"),
    Step<AlertnessStep>("Alertness"),
    Step<AmbushStep>("Ambush"),
    Step<AnimationStep>("Animation"),
    Step<CameraPathStep>("CameraPath"),
    Step<CameraPathSplineStep>("CameraPathSpline"),
    Step<ClearRoomStep>("ClearRoom"),
    Step<CombatROEStep>("CombatROE"),
    Step<UseCoverPointStep>("UseCoverPoint"),
    Step<TakeCoverFromStep>("TakeCoverFrom"),
    Step<DestroyTargetStep>("DestroyTarget"),
    Step<DisengageStep>("Disengage"),
    Step<FollowStep>("Follow"),
    Step<GrenadesStep>("Grenades"),
    Step<MoveROEStep>("MoveROE"),
    Step<OrientationStep>("Orientation"),
    Step<PaceStep>("Pace"),
    Step<PathStep>("Path"),
    Step<PatrolStep>("Patrol"),
    Step<RestartStep>("Restart"),
    Step<StanceStep>("Stance"),
    Step<ToggleAIStep>("ToggleAI"),
    Step<VoiceStep>("Voice"),
    Step<WaitStep>("Wait"),
    Step<SniperStep>("Sniper"),
    Step<WeaponSelectStep>("WeaponSelect"),
};

const Kind& GetKind(SetupType type)
{
    return *std::ranges::find(kKinds, type, &Kind::type); // every class has a row
}

} // namespace

std::unique_ptr<SetupObject> SetupObjectFactory::Create(SetupType type)
{
    const auto* const kind = std::ranges::find(kKinds, type, &Kind::type);
    return kind != std::end(kKinds) ? kind->create() : nullptr;
}

SetupType SetupObject::GetTypeByName(std::string_view element)
{
    for (const Kind& kind : kKinds) {
        if (kind.element && kind.element == element) {
            return kind.type;
        }
    }
    return SetupType::None;
}

const char* SetupObject::GetTypeName() const
{
    return GetKind(GetType()).typeName;
}

const char* SetupObject::GetTagName() const
{
    return GetKind(GetType()).tagName;
}

bool SetupObject::GetKindFlag() const
{
    return GetKind(GetType()).flag;
}
