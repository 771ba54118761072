#pragma once

// Announcements of multiplayer matches to the player of this machine, worded for their side. Spectators hear
// none.
void PlayTeamAnnouncer(int team); // that team has taken the flag
void AnnounceCapture(int team);
void AnnounceReturn();      // a flag has returned to its starting position
void AnnounceMatchWinner(); // only if a side has won most rounds

enum class ObjectiveCue { // events of Rivalry matches
    BombArming,
    BombArmed,
    BombDisarming,
    BombDisarmed,
    BombDetonated,
    ComputerAccessed, // by Corvale
    ComputerSecured,
    ComputerHacking, // by the mercenaries
    ComputerHacked,
    HostageReached, // by Corvale
    HostageRescued,
    HostageAttacked, // by the mercenaries
    HostageCaptured,
    FirstLaptopReached,
    FirstLaptopAccessed,
    SecondLaptopReached,
    SecondLaptopAccessed
};
void QueueObjectiveCue(ObjectiveCue cue);
