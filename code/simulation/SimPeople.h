#pragma once

#include "common/code/core/BFRef.h"
#include "common/code/core/BFString.h"
#include "common/code/core/BFVector3.h"
#include "common/code/framework/BFGameRulesMgr.h"

class ActorData;
class OzePlayerLook;
class SetupFileActorEntry;
class SetupFileSpawnAreaEntry;
class SetupFileZoneEntry;
class SimHuman;
struct SetupPosition;

// Makes people, on every machine alike, and finds places where they can start. Only the authority does.
class SimPeople {
public:
    struct Post { // in the order of command, and who leads the one there
        std::uint32_t company, platoon, fireTeam, member;
        std::uint8_t machine, playerSlot;
        bool isOfPlayers = false; // a player, or one of his squad
        std::uint32_t playerClass = 0;
    };
    // Both answer an object's id, or -1. What he carries comes later.
    std::int32_t CreateHuman(const SetupFileActorEntry& entry, const Post& post);
    std::int32_t CreateHumanMP(const SetupFileActorEntry& entry, OzePlayerLook& look, const Post& post);

    static SetupPosition PickStart(const SetupFileSpawnAreaEntry& area); // anywhere in its chosen part
    // One whom a pool keeps ready. False: all of them are in play.
    static bool CreateHumanFromPool(const SetupFileActorEntry& entry, const BFString& pool, const Post& post);

    void FindHumanStartLocationInsertionZone(BFVector3& position, float& heading, std::int32_t side);
    int DeterminePlayer(const SimHuman* human) const; // 0 or 1 of this machine; 255: neither
    static bool IsFreeForAll();                       // a match of each against all others

protected:
    static constexpr int kNone = -1;

    SimPeople() { ForgetPlayers(); }
    void ForgetPlayers() { mPlayers.fill(kNone); } // with the mission
    void BuildInsertionZoneDrawTable();
    // Where a player alone starts; null when there is none.
    static const SetupFileZoneEntry* GetStartZone();

    static int Fail(const char* operation, const char* text, const BFString& name); // answers kNone
    static bool MayCreate(const char* operation, const char* text, const BFString& name);

private:
    std::int32_t PlaceHuman(const SetupFileActorEntry& entry, const BFRef<ActorData>& actor,
                            const Post& post);
    static void AttachAgent(std::int32_t human, const BFString& name, const Post& post);

    std::array<std::int32_t, kPlayerSlotCount> mPlayers; // their humans, also when dead: they come back
    std::array<int, 16> mInsertionZones{};               // in the order in which they are drawn
    std::size_t mNextInsertionZone = 0;
};
