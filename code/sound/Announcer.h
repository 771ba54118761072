#pragma once

// What a game with others tells the player of this machine, each side in its own words. Who watches hears
// nothing.
void PlayTeamAnnouncer(int team); // it has taken the flag
void AnnounceCapture(int team);
void AnnounceReturn();      // of a flag to its place
void AnnounceMatchWinner(); // once a side has won most rounds

enum class ObjectiveCue { // of a rivalry
    BombArming,
    BombArmed,
    BombDisarming,
    BombDisarmed,
    BombDetonated,
    ComputerAccessed, // by the first side
    ComputerSecured,
    ComputerHacking, // by the second side
    ComputerHacked,
    HostageReached, // by the first side
    HostageRescued,
    HostageAttacked, // by the second side
    HostageCaptured,
    FirstLaptopReached,
    FirstLaptopAccessed,
    SecondLaptopReached,
    SecondLaptopAccessed
};
void QueueObjectiveCue(ObjectiveCue cue);
