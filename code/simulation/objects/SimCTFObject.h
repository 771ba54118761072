#pragma once

#include "code/simulation/objects/SimManipulatableObject.h"

class BFSurface;
class SimHuman;

// A flag on a pole that both sides of a match want to capture. People who run into it carry it on their backs
// until they die. A dropped flag soon returns to its starting position.
class SimCTFObject : public SimManipulatableObject {
public:
    static constexpr std::uint16_t kClassID = 89;

    SimCTFObject();
    ~SimCTFObject() override;

    std::int32_t GetCarrier() const { return mCarrierID; } // -1: none
    std::int32_t GetCarrierTeam() const;                   // -1: none
    void DropByCarrier(std::int32_t human); // called by the rules when the carrier dies or leaves

    bool IsUsable() const override { return false; } // using it by hand would drop it again at once
    float GetMotionLevel() const override;
    void CollectSceneNodes(std::vector<BFGroupNode*>& nodes) const override;
    void Reset() override;
    void Update() override;
    void UpdateVisuals() override;

    std::uint16_t GetClassID() const override { return kClassID; }
    void InitializeFromMessage(const BFGameMessage& setup) override;
    void RegisterMessageHandlers() override;
    void UnregisterMessageHandlers() override;
    void HandleMessage(const BFGameMessage& message) override;
    void ReadBin(std::istream& in) override;
    void WriteBin(std::ostream& out) const override;

protected:
    void Activate() override;
    void Manipulate(std::int32_t user, std::uint8_t phase) override;
    void AttachParts() override;

private:
    enum Skin : std::uint8_t { kNeutral, kFirstTeam, kSecondTeam };

    void SetupFlagModel();
    void SetupGoalIcon();
    void LoadSkins();
    void UpdateSkin();
    void ShowGoalIcon(bool on);
    void PlaceIn(BFSimRoom* room, const BFVector3& position, const BFQuaternion& orientation);
    void ReturnHome();
    void PickUp(SimHuman& human);
    void Drop(const SimHuman& human);
    void RestoreCarrierItem();
    void FollowCarrier(const SimHuman& carrier);
    void WaitForReturn();
    void FindToucher();
    bool IsTouchedBy(const SimHuman& human) const;
    SimHuman* GetCarryingHuman() const;

    BFVector3 mHomePosition;
    BFQuaternion mHomeRotation;
    BFSimRoom* mHomeRoom = nullptr;
    std::int32_t mCarrierID = -1;
    std::uint8_t mCarrierItem = 255;          // weapon slot to restore: carriers use only a pistol
    float mCarryDistance = 0;                 // from the foot of the pole to the carrier's belt
    float mLastTouchCheck = 0, mDropTime = 0; // game time
    bool mDropped = false, mReturnWarned = false;

    float mWaveTarget = 1, mWaveSpeed = 1, mWaveTime = 0;
    BFRef<BFGroupNode> mFlagNode, mGoalIcon;
    std::array<BFRef<BFSurface>, 3> mSkins; // indexed by Skin
};
