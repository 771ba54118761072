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

// Creates people on all machines and finds places for them to start. For the authority only.
class SimPeople {
public:
    struct Post { // a place in the chain of command, and the player who controls it
        std::uint32_t company, platoon, fireTeam, member;
        std::uint8_t machine, playerSlot;
        bool isOfPlayers = false; // a player or a member of their squad
        std::uint32_t playerClass = 0;
        std::uint32_t numberInName = 0; // tells two people of the same name apart; 0: none
    };
    // Both return the object's id, or -1. The inventory is created separately.
    std::int32_t CreateHuman(const SetupFileActorEntry& entry, const Post& post);
    std::int32_t CreateHumanMP(const SetupFileActorEntry& entry, OzePlayerLook& look, const Post& post);

    static SetupPosition PickStart(const SetupFileSpawnAreaEntry& area); // a random point in the chosen part
    // Takes a person from a pool. False if all of them are in play.
    static bool CreateHumanFromPool(const SetupFileActorEntry& entry, const BFString& pool, const Post& post);

    void FindHumanStartLocationInsertionZone(BFVector3& position, float& heading, std::int32_t side);
    int DeterminePlayer(const SimHuman* human) const; // 0 or 1: local player; 255: neither
    static bool IsFreeForAll();

protected:
    static constexpr int kNone = -1;

    SimPeople() { ForgetPlayers(); }
    void ForgetPlayers() { mPlayers.fill(kNone); } // when the mission ends
    void BuildInsertionZoneDrawTable();
    // Where the player starts in single-player missions; null if there is no zone.
    static const SetupFileZoneEntry* GetStartZone();

    static int Fail(const char* operation, const char* text, const BFString& name); // returns kNone
    static bool MayCreate(const char* operation, const char* text, const BFString& name);

private:
    std::int32_t PlaceHuman(const SetupFileActorEntry& entry, const BFRef<ActorData>& actor,
                            const Post& post);
    static void AttachAgent(std::int32_t human, const BFString& name, const Post& post);

    std::array<std::int32_t, kPlayerSlotCount> mPlayers; // object id per player slot, reused on respawn
    std::array<int, 16> mInsertionZones{};               // shuffled; drawn in this order
    std::size_t mNextInsertionZone = 0;
};
