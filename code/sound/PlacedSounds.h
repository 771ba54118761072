#pragma once

#include "code/sound/LineSndEmitter.h"
#include "common/code/core/BFString.h"

class BFGameMessage;
class SetupFileSoundEntry;
class SetupFileStreamSoundEntry;
class StreamSndEmitter;

// Sounds that designers have placed in the world, at points and along lines. Scripts start and stop them by
// event and position. Those of helicopters move, so the event alone identifies them.
class PlacedSounds {
public:
    PlacedSounds();
    ~PlacedSounds();
    PlacedSounds(const PlacedSounds&) = delete;
    PlacedSounds& operator=(const PlacedSounds&) = delete;

    void SetupMissionEmitters(); // once the world is populated
    void Update();
    void Clear();

    // Saved games keep what scripts have changed. ReadBin takes effect in SetupMissionEmitters.
    void ReadBin(std::istream& in);
    void WriteBin(std::ostream& out) const;

private:
    struct Sound {
        SndEmitterRef mEmitter;
        std::int32_t mEvent = -1; // event in a sound bank, if there is no stream
        BFString mStream;
        std::int32_t mFollowed = -1;
        bool mIsGrounded = false; // its height comes from the floor, not from the mission

        bool IsHelicopter() const;
        void PlayAfterPause();
    };
    struct SavedSound { // as stored in saved games
        BFVector3 mPlace;
        std::int32_t mFollowed = -1;
        float mLevel = 0;
        std::uint16_t mIsOn = 0, mIsEverywhere = 0;
    };
    struct Line {
        LineSndEmitter mLine;
        std::int32_t mEvent = -1;
        BFString mStream;
        SndEmitterRef mEmitter; // only used for streams
    };
    void Add(const SetupFileSoundEntry& entry, const BFString& stream);
    static SavedSound Save(const Sound& sound);
    void Restore(const std::vector<SavedSound>& saved);
    void HandlePlaySoundEmitter(const BFGameMessage& message);
    void HandleStopSoundEmitter(const BFGameMessage& message);
    void HandleLinkSoundToObject(const BFGameMessage& message);
    void HandlePlayStreamEmitter(const BFGameMessage& message);
    void HandleStopStreamEmitter(const BFGameMessage& message);
    BFVector3 FindPlace(std::int32_t event, const BFVector3& named) const;
    Sound* FindSound(std::int32_t event, const BFVector3& named);
    Sound* FindStream(const BFString& stream, const BFVector3& place);

    std::vector<Sound> mSounds;
    std::vector<Line> mLines;
    std::vector<SavedSound> mSaved; // read from a saved game; SetupMissionEmitters applies them
};
