#pragma once

#include "code/sound/LineSndEmitter.h"
#include "common/code/core/BFString.h"

class BFGameMessage;
class SetupFileSoundEntry;
class SetupFileStreamSoundEntry;
class StreamSndEmitter;

// The sounds that designers have put into the world: at points and along lines. Scripts start and stop them,
// finding them by event and place; those of helicopters by the event alone, as they move.
class PlacedSounds {
public:
    PlacedSounds();
    ~PlacedSounds();
    PlacedSounds(const PlacedSounds&) = delete;
    PlacedSounds& operator=(const PlacedSounds&) = delete;

    void SetupMissionEmitters(); // once the world stands
    void Update();
    void Clear();

    // In saved games: what scripts have made of them. It takes effect when they are set up.
    void ReadBin(std::istream& in);
    void WriteBin(std::ostream& out) const;

private:
    struct Sound {
        SndEmitterRef mEmitter;
        std::int32_t mEvent = -1; // of a bank,
        BFString mStream;         // or this
        std::int32_t mFollowed = -1;

        bool IsHelicopter() const;
        void PlayAfterPause();
    };
    struct SavedSound { // as it stands in the file
        BFVector3 mPlace;
        std::int32_t mFollowed = -1;
        float mLevel = 0;
        std::uint16_t mIsOn = 0, mIsEverywhere = 0;
    };
    struct Line {
        LineSndEmitter mLine;
        std::int32_t mEvent = -1;
        BFString mStream;
        SndEmitterRef mEmitter; // of the stream
    };
    void Add(const SetupFileSoundEntry& entry, const BFString& stream);
    static SavedSound Save(const Sound& sound);
    void Restore(const std::vector<SavedSound>& saved);
    void HandlePlaySoundEmitter(const BFGameMessage& message);
    void HandleStopSoundEmitter(const BFGameMessage& message);
    void HandleLinkSoundToObject(const BFGameMessage& message);
    void HandlePlayStreamEmitter(const BFGameMessage& message);
    void HandleStopStreamEmitter(const BFGameMessage& message);
    Sound* FindSound(std::int32_t event, const BFVector3& place);
    Sound* FindStream(const BFString& stream, const BFVector3& place);

    std::vector<Sound> mSounds;
    std::vector<Line> mLines;
    std::vector<SavedSound> mSaved; // until they are set up
};
