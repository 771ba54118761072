#pragma once

#include "common/code/core/BFString.h"
#include "common/code/framework/BFGameStateMgr.h"

#include <ctime>
#include <vector>

class BFBinaryExchange;

// What the lists of saved games show of one without loading it: the beginning of its file.
class OzeSaveGameHeader {
public:
    bool ReadBin(std::istream& in); // false when it is damaged, or too old for us
    void WriteBin(std::ostream& out) const;

    void TakeMission();                                      // that is played now
    bool HasMissionOf(const OzeSaveGameHeader& other) const; // and in the same way
    void SetSaveTime(const std::tm& time);
    int CompareTime(const OzeSaveGameHeader& other) const; // -1 when it is older, 0 or 1

    std::int32_t mSlot = 0;
    BFString mTitle, mFileName;
    std::int32_t mMissionNumber = 1;
    std::int32_t mMissionPart = 1; // maps since the mission began, and one
    std::int32_t mMissionType = 0; // as SinglePlayerMissionType
    bool mIsAlone = false;
    std::uint8_t mDifficulty = 1;
    std::uint8_t mHour = 4, mMinute = 30, mDay = 2, mMonth = 12; // local time
    std::uint16_t mYear = 66;
    float mVersion = BFGameStateMgr::kSaveVersion; // of the file that was read; ours is written
    float mPlayStart = 0, mPlayEnd = 0;            // on the game's clock
    BFString mMission;                             // its file
    std::vector<BFString> mMods;
    std::int64_t mWriteTime = 0; // of its file, which doesn't hold it; tells two of the same minute apart

private:
    void Exchange(BFBinaryExchange& stream);
};
