#pragma once

#include "code/sound/Breathing.h"
#include "code/sound/BulletSounds.h"
#include "code/sound/PlacedSounds.h"
#include "code/sound/RoomEcho.h"
#include "code/sound/RoomTones.h"
#include "code/sound/SoundZones.h"
#include "code/sound/SpeechMgr.h"
#include "code/sound/Thunder.h"

// All sounds of a mission. Each kind has its own class, which plays them through the sound manager.
class MissionSounds {
public:
    MissionSounds();
    ~MissionSounds();
    MissionSounds(const MissionSounds&) = delete;
    MissionSounds& operator=(const MissionSounds&) = delete;

    void Update();
    void Clear();
    SpeechMgr& GetSpeech() { return mSpeech; }
    PlacedSounds& GetPlaced() { return mPlaced; }
    void Exchange(BFBinaryExchange& stream); // reads or writes a saved game

private:
    void HandleWorldPopulated(const BFGameMessage& message);
    void HandleMissionBuilt(const BFGameMessage& message);
    void HandleItemUseSoundMessage(const BFGameMessage& message);
    void HandlePositionSoundMessage(const BFGameMessage& message);
    void HandleTimeWarningMessage(const BFGameMessage& message);
    void HandleFlagCapturedMessage(const BFGameMessage& message);
    void HandleFlagReturned(const BFGameMessage& message);
    void UpdateZones();
    void PlayRoomStream();

    PlacedSounds mPlaced;
    BulletSounds mBullets;
    SpeechMgr mSpeech;
    Breathing mBreathing;
    SoundZones mZones;
    RoomTones mTones;
    RoomEcho mEcho;
    Thunder mThunder;
    bool mKnowsRoom = false; // the room where the player started
};
