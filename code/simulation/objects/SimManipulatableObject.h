#pragma once

#include "code/simulation/objects/SimPlacedModel.h"

// What the mission places and people can use: switches, things to pick up, bombs.
class SimManipulatableObject : public SimPlacedModel {
public:
    static constexpr std::uint16_t kClassID = 176;
    enum Kind : std::int32_t { // numbers of the mission file; 1 to 3 are switches
        kScenery = 0,
        kDevice = 1,
        kSwitch = 3,
        kObjectiveBomb = 4, // which the rules set off
        kCamera = 5,
        kCaptured = 6,
        kPickedUp = 7,
        kWhole = 8, // animated as one
        kBurning = 9,
        kVirus = 10
    };

    float GetUseTime() const { return mUseTime; }        // seconds
    virtual BFVector3 GetUsePoint() const;               // above it, for icons
    bool IsBurning() const { return mFireTimeLeft > 0; } // until it explodes
    void MarkUsed();                                     // by the rules of a match
    // Takes what is around it along; the hit tells by whose hand. A bomb of the rules does not go itself.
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
    static bool IsMissionPlayed(); // alone or with others, not against them
    virtual void Manipulate(std::int32_t user, std::uint8_t phase);

    bool mIsUsed = false;

private:
    void Complete();
    void Burn() const; // as long as is left
    bool IsHelpIcon() const { return mKind == kScenery && mModelName.Contains("help_icon"); }
    bool Explodes() const { return mKind == kObjectiveBomb || mKind == kBurning; }

    std::int32_t mKind = kScenery;
    std::uint32_t mMissionIndex = 0; // in the mission's list
    float mUseTime = 0;
    float mUsedTime = -1;                    // since when it waits to be removed
    float mFireTimeLeft = 0, mFireDelay = 0; // how long it burns before it explodes
    DamageInfo mPendingDamage;               // the hit that set it on fire
};
