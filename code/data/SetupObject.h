#pragma once

#include "common/code/core/BFXMLTag.h"

#include <iosfwd>

// The kinds of things that a mission is set up from, by their numbers in lists and files. The table of
// SetupObjectFactory.cpp holds their names and classes.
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
    SoundObstructionZone, // the last of those that a mission keeps in lists

    SoundPoint = 28,
    PathPoint,
    CameraPathPoint,

    DefendZone = 32, // from here on: the steps of plans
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

// Anything that a mission is set up from. Most kinds only describe their fields: see SetupKind.h.
class SetupObject {
public:
    virtual ~SetupObject() = default;

    static SetupType GetTypeByName(std::string_view element); // in exact letters

    virtual SetupType GetType() const = 0;
    const char* GetTypeName() const;
    const char* GetTagName() const; // of its XML element
    bool GetKindFlag() const;
    virtual void CopyFrom(const SetupObject& other) = 0; // of the same kind

    virtual void ParseXML(const BFXMLTag& tag);
    virtual void XMLParseAttribute(const BFString& name, const BFString& value);
    virtual void XMLParseChild(const BFXMLTag&) {}
    virtual void WriteXML(BFXMLTag& tag) const;

    // The state is what a mission sends to other machines.
    virtual void ReadBin(std::istream& in);
    virtual void WriteBin(std::ostream& out) const;
    virtual void ReadState(std::istream& in) { ReadBin(in); }
    virtual void WriteState(std::ostream& out) const { WriteBin(out); }

    std::int32_t mVeskId = -1; // by which others refer to it; -1: none
};
