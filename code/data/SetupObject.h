#pragma once

#include "common/code/core/BFXMLTag.h"

#include <iosfwd>

// The kinds of objects that make up a mission. Lists and files use these numbers; SetupObjectFactory.cpp has
// the names and classes.
enum class SetupType : std::int32_t {
    None = -1,
    Actor,
    Company,
    Effect,
    Note,
    Object,
    Plan,
    Platoon,
    Room,
    Sound,
    Team,
    Vehicle, // no class
    Waypoint,
    Zone,
    SpawnArea,
    Camera,
    CoverPoint,
    MapObjectTag,
    StreamSound,
    CornerZone,
    ForceGenerator,
    ErrorObject,
    MissionObject,
    SoftBodyObject,
    AdvertisementObject,
    SoundZone,
    SoundObstructionZone, // the last kind with a list in the mission

    SoundPoint = 28,
    PathPoint,
    CameraPathPoint,

    DefendZone = 32, // plan steps start here
    Alertness,
    Ambush,
    Animation,
    CameraPath,
    CameraPathSpline,
    ClearRoom,
    CombatROE,
    UseCoverPoint,
    TakeCoverFrom,
    DestroyTarget,
    Disengage,
    EnterVehicle, // no class
    ExitVehicle,  // no class
    Follow,
    Grenades,
    MoveROE,
    Orientation,
    Pace,
    Path,
    Patrol,
    Restart,
    Stance,
    ToggleAI,
    Voice,
    Wait,
    Sniper,
    WeaponSelect,
};

// One of the objects that make up a mission. Most kinds only declare their fields: see SetupKind.h.
class SetupObject {
public:
    virtual ~SetupObject() = default;

    static SetupType GetTypeByName(std::string_view element); // case-sensitive

    virtual SetupType GetType() const = 0;
    const char* GetTypeName() const;
    const char* GetTagName() const; // name of its XML element
    bool GetKindFlag() const;
    virtual void CopyFrom(const SetupObject& other) = 0; // `other` must be of the same kind

    virtual void ParseXML(const BFXMLTag& tag);
    virtual void XMLParseAttribute(const BFString& name, const BFString& value);
    virtual void XMLParseChild(const BFXMLTag&) {}
    virtual void WriteXML(BFXMLTag& tag) const;

    // The state is what a mission sends to other machines.
    virtual void ReadBin(std::istream& in);
    virtual void WriteBin(std::ostream& out) const;
    virtual void ReadState(std::istream& in) { ReadBin(in); }
    virtual void WriteState(std::ostream& out) const { WriteBin(out); }

    std::int32_t mVeskId = -1; // other objects refer to it by this id; -1: none
};
