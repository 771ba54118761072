#pragma once

#include "code/simulation/objects/SimPlacedModel.h"

// An object placed by the mission that people can use: a switch, a bomb, something to pick up.
class SimManipulatableObject : public SimPlacedModel {
public:
    static constexpr std::uint16_t kClassID = 176;
    enum Kind : std::int32_t { // values in mission files; 1 to 3 are switches
        kScenery = 0,
        kDevice = 1,
        kSwitch = 3,
        kObjectiveBomb = 4, // set off by the rules
        kCamera = 5,
        kCaptured = 6,
        kPickedUp = 7,
        kWhole = 8, // animated as a whole
        kBurning = 9,
        kVirus = 10
    };

    float GetUseTime() const { return mUseTime; }        // seconds
    virtual BFVector3 GetUsePoint() const;               // where icons are shown
    bool IsBurning() const { return mFireTimeLeft > 0; } // it explodes when the time is up
    void MarkUsed();                                     // called by the rules of a match
    // Damages its surroundings. `hit` names the attacker; if the object destroys itself, mPendingDamage does.
    void Explode(bool destroys, const DamageInfo& hit);

    void Reset() override;
    void Update() override;
    void OnTouched(const DamageInfo& damage) override;
    void CollectSceneNodes(std::vector<BFGroupNode*>& nodes) const override;
    bool IsManipulatable() const override { return true; }
    bool IsUsable() const override;
    std::int32_t GetObjectKind() const override { return mKind; }
    float GetMotionLevel() const override;
    bool IsAnimating() const override { return !IsHelpIcon() && SimDynamic::IsAnimating(); }

    std::uint16_t GetClassID() const override { return kClassID; }
    void InitializeFromMessage(const BFGameMessage& setup) override;
    void RegisterMessageHandlers() override;
    void UnregisterMessageHandlers() override;
    void HandleMessage(const BFGameMessage& message) override;
    void ReadBin(std::istream& in) override;
    void WriteBin(std::ostream& out) const override;

protected:
    static bool IsMissionPlayed(); // single player or co-op
    virtual void Manipulate(std::int32_t user, std::uint8_t phase);

    bool mIsUsed = false;

private:
    void Complete();
    void Burn() const; // shows flames until it explodes
    bool IsHelpIcon() const { return mKind == kScenery && mModelName.Contains("help_icon"); }
    bool Explodes() const { return mKind == kObjectiveBomb || mKind == kBurning; }

    std::int32_t mKind = kScenery;
    std::uint32_t mMissionIndex = 0; // index in the mission's list of objects
    float mUseTime = 0;
    float mUsedTime = -1; // game time of its use, if it is then to be removed; otherwise -1
    float mFireTimeLeft = 0, mFireDelay = 0; // seconds until it explodes: left, and in total
    DamageInfo mPendingDamage;               // the hit that set it on fire
};
