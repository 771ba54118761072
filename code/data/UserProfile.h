#pragma once

#include "common/code/core/BFString.h"

#include <array>

class BFXMLTag;

struct UserAccount { // an account with the online service
    BFString mName;
    BFString mPassword;
    // As read from the file, until the password changes: perhaps only another machine can decrypt it.
    BFString mStoredPassword;
    bool operator==(const UserAccount&) const = default;
};

// What the game remembers about the player between runs.
class UserProfile {
public:
    static constexpr std::uint32_t kMissionCount = 16, kAccountCount = 8;
    enum MissionLevel { kNormal = 1, kChallenge = 2 };

    void Reset();
    bool Load(const BFString& path); // on failure, the profile has its defaults
    bool Save(const BFString& path) const;
    void TakeChanges(const UserProfile& before, const UserProfile& now);
    void SetFileName(std::string_view name);

    // Numbers and levels out of range are ignored.
    bool IsMissionCompleted(std::uint32_t mission) const;
    void SetMissionCompleted(std::uint32_t mission, int level);

    const std::array<UserAccount, kAccountCount>& GetAccounts() const { return mAccounts; }
    void GetCurrentAccountName(BFString& name) const;
    void SetAccountName(std::uint32_t account, std::string_view name);
    void SetAccountPassword(std::uint32_t account, std::string_view password);
    int FindAccount(const BFString& name) const; // -1: none
    int FindFreeAccount() const { return FindAccount({}); }

    BFString mFileName;
    float mVersionNumber = 1.2f;
    std::uint8_t mPercentComplete = 0; // progress in the campaign
    std::uint8_t mDifficultyLevel = 1;
    std::uint8_t mCurrentAccount = 0;
    std::array<std::uint8_t, kMissionCount> mMissionFlags = {};
    bool mLoaded = false; // set by the data manager after loading

private:
    void ParseMissions(const BFXMLTag& tag);
    void ParseAccounts(const BFXMLTag& tag);
    void WriteMissions(BFXMLTag& tag) const;
    bool WriteAccounts(BFXMLTag& tag) const; // false when a password could not be protected

    std::array<UserAccount, kAccountCount> mAccounts;
};
