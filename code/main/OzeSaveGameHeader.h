#pragma once

#include "common/code/core/BFString.h"
#include "common/code/framework/BFGameStateMgr.h"

#include <ctime>
#include <vector>

class BFBinaryExchange;

// The start of a saved game's file: the details that lists show without loading the game.
class OzeSaveGameHeader {
public:
    bool ReadBin(std::istream& in); // false if damaged or too old
    void WriteBin(std::ostream& out) const;

    void TakeMission();                                      // fills in the current mission
    bool HasMissionOf(const OzeSaveGameHeader& other) const; // the same mission, played in the same way
    void SetSaveTime(const std::tm& time);
    int CompareTime(const OzeSaveGameHeader& other) const; // -1 if older, 1 if newer, else 0

    std::int32_t mSlot = 0;
    BFString mTitle, mFileName;
    std::int32_t mMissionNumber = 1;
    std::int32_t mMissionPart = 1; // 1 for the mission's first map
    std::int32_t mMissionType = 0; // a SinglePlayerMissionType
    bool mIsAlone = false;
    std::uint8_t mDifficulty = 1;
    std::uint8_t mHour = 4, mMinute = 30, mDay = 2, mMonth = 12; // local time
    std::uint16_t mYear = 66;
    float mVersion = BFGameStateMgr::kSaveVersion; // version of the file read; saving uses the current one
    float mPlayStart = 0, mPlayEnd = 0;            // clock time, in seconds
    BFString mMission;                             // file name
    std::vector<BFString> mMods;
    std::int64_t mWriteTime = 0; // from the file system; orders saves of the same minute

private:
    void Exchange(BFBinaryExchange& stream);
};
