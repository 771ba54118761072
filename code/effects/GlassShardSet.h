#pragma once

#include "code/effects/GlassPattern.h"
#include "common/code/core/BFQuaternion.h"
#include "common/code/scene/geometry/BFPolygonalModelBase.h"

#include <optional>

class BFRoom;

// A breaking pane. Cracks spread from each hit; shards that lose their hold on the frame fall, bounce, lie
// for a while and fade.
class GlassShardSet {
public:
    struct Pane {
        std::int32_t key = -1; // id of the broken object
        BFTransform place;
        std::vector<BFVector3> outline; // relative to place
        BFRoom* room = nullptr;
    };
    struct Hit { // in world space
        BFVector3 point, direction;
        float radius = 0; // radius of the hole; 0: a bullet hole
        bool isBlast = false;
    };
    GlassShardSet(const Pane& pane, const Hit& hit, int detail);

    void AddHole(const Hit& hit);
    void BlowOut(const BFVector3& from, float force); // force 0: the shards just fall
    void Update(float seconds);
    void Draw(BFCamera& camera);

    std::int32_t GetKey() const { return mPane.key; }
    bool HasStandingShards() const { return mStanding > 0; }
    bool IsGone() const;  // all shards have faded
    bool KeepSplinters(); // removes all but the splinters in the frame; false if there are none

    GlassShardSet() = default; // ReadBin fills it from a saved game
    void WriteBin(std::ostream& out) const;
    bool ReadBin(std::istream& in); // false: the record is damaged

private:
    enum class Phase : std::uint8_t { Stands, Flies, Lies, Gone };
    struct Shard {
        BFVector3 position, velocity;
        BFVector3 lastChecked;
        BFVector3 axis;
        float angle = 0, spin = 0;
        float time = 0; // seconds until the next collision test, or until it fades
        float alpha = 1;
        Phase phase = Phase::Stands;
        BFQuaternion orientation; // rotates from the plane to world space
    };
    struct Crack {
        BFVector2 centre;
        float radius = 0, speed = 1.8f;
    };

    void FindPlane();
    BFVector2 ToPlane(const BFVector3& world) const;
    void MeasurePane();
    void BuildMesh();
    void PlayBreakSound() const;
    void FollowPane();
    void ShowSplinters();
    void Break(std::size_t index, const BFVector3& velocity);
    void DropHangingShards();
    bool IsCrackedAllOver() const;
    void SpreadCracks(float seconds);
    void Fly(std::size_t index, float seconds);
    void Bounce(Shard& shard, const BFVector3& point, const BFVector3& normal);
    void UpdateMesh();
    void ShowShard(std::size_t index);

    Pane mPane;
    BFQuaternion mToWorld; // rotates from the plane to world space: x is the first side, z the normal
    BFVector3 mOrigin;     // first corner of the outline, in world space
    BFColor mLight;
    GlassPattern mPattern;
    std::vector<Shard> mShards;
    std::vector<Crack> mCracks;
    std::size_t mStanding = 0;
    float mArea = 0;
    BFBox mExtent; // bounds of all shards, in the plane
    float mAge = 0;
    int mBounces = 0;
    std::optional<BFTransform> mPanePlace; // where the pane was at the last update
    BFRef<BFPolygonalModelBase> mModel;    // four vertices per shard, then four per splinter
};
