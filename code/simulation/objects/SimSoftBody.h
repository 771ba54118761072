#pragma once

#include "code/effects/ThingLight.h"
#include "code/simulation/OzeSimController.h"
#include "code/simulation/objects/RopeSlide.h"
#include "code/simulation/objects/SoftBodyCloth.h"

#include <map>
#include <memory>

class BFSkinnedModel;
class PhysPhantom;
class SimHuman;
class SkeletonInstance;

// A rope, flag or curtain. The bones of its model follow the points of a simulated cloth, which wind, people
// and objects push around.
class SimSoftBody : public OzeSimController {
public:
    static constexpr std::uint16_t kClassID = 203;

    SimSoftBody();
    ~SimSoftBody() override;

    // The rope that hangs from a point or near it; null if there is none.
    static SimSoftBody* FindRope(const BFVector3& point);
    // Lets a bullet tug at the cloth that it passes through. The authority calls this.
    static void TugAlong(const LineSegment& way);

    const SoftBodyCloth& GetCloth() const { return mCloth; }
    void Furl(bool on);                                      // hides the cloth, gathered at its first pin
    void SetAnchor(const BFVector3& point, std::size_t pin); // moves a pin, and the cloth with it
    void Reseat(const BFVector3& point);                     // moves the cloth there, in its rest shape
    void AttachSlider(const SimHuman& human);
    const RopeSlide* FindSlide(const SimHuman& human) const;

    BFVector3 GetPosition() const override { return mPosition; }
    BFQuaternion GetOrientation() const override { return mOrientation; }
    BFVector3 GetBoundsCentre() const override;
    bool IsInWorld() const override { return !HasFlag(kOutOfWorld); }
    bool IsTargetable() const override { return true; }
    float GetMotionLevel() const override;
    void EnterWorld() override;
    void LeaveWorld() override;
    void Update() override;
    void UpdateVisuals() override;
    void OnDamage(const DamageInfo& damage) override;
    void ApplyBlastDamage(const OzeSimController* ignored, OzeSimController* attacker,
                          const BFVector3& centre, BFSimRoom* room, std::span<const BFPlane> bounds,
                          const ExplosionData& explosion, bool isCore) override;

    std::uint16_t GetClassID() const override { return kClassID; }
    void InitializeFromMessage(const BFGameMessage& setup) override;
    void RegisterMessageHandlers() override;
    void UnregisterMessageHandlers() override;
    void HandleMessage(const BFGameMessage& message) override;
    void ReadBin(std::istream& in) override;
    void WriteBin(std::ostream& out) const override;

private:
    struct Sway { // the mission's own wind
        bool mIsOn = false;
        float mBase = 0, mSpan = 0;
        BFQuaternion mFirst, mSecond;
        float mTurnPeriod = 3, mForcePeriod = 2; // seconds
        float mTime = 0;

        BFVector3 Advance(); // call once per step of the cloth; returns the wind
    };

    bool LoadChrFile();
    void CreateMapObject();
    void BuildCloth();
    void AddPin(std::string_view name);
    void ReconnectModel();
    BFVector3 GetBonePoint(std::size_t bone) const; // in the world, from the skeleton's current pose
    std::size_t GetStrandLength() const;

    std::vector<SoftBodyCloth::Capsule> FindCapsules() const;
    void StepSlides();
    void PullTowardsBlast(const DamageInfo& blast);
    void FitBones();
    void PlaceProxy();

    BFVector3 mPosition;
    BFQuaternion mOrientation;
    BFRef<BFSkinnedModel> mModel;
    std::shared_ptr<SkeletonInstance> mSkeleton; // its root bone has no point
    ThingLight mLight;
    SoftBodyCloth mCloth;
    std::vector<BFVector3> mSavedPoints; // read from a saved game, kept until the cloth is built
    BFRef<PhysPhantom> mProxy;           // bounding box, for raycasts and collisions
    std::uint32_t mGroup = 0;
    bool mCollides = true;
    bool mWasRoped = false; // nothing pushes it any more once someone has slid down
    Sway mSway;
    std::map<std::int32_t, RopeSlide> mSlides; // by the person's object id
    bool mIsFurled = false;
    float mUnfurlDelay = 0.5f; // seconds until a rope falls faster
    float mUnspentTime = 0;
};
