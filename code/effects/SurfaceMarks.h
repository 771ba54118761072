#pragma once

#include "common/code/effects/CharacterDecals.h"
#include "common/code/effects/DecalManager.h"

#include <memory>

class SimHuman;

// Marks on walls and things, as far as the player's options want them.
class SurfaceMarks {
public:
    // The direction is that of the bullet. Two-sided: what is thin has another hole behind.
    void AddWorldBulletHole(const BFVector3& point, const BFVector3& normal, std::uint32_t material,
                            const BFSimRoom& room, bool isTwoSided);
    void AddObjectBulletHole(const BFVector3& point, const BFVector3& normal, std::uint32_t material,
                             BFGroupNode& node, std::span<PhysBody* const> bodies, const BFSimRoom* room);
    void AddDefinitionDecal(const BFVector3& point, const BFVector3& direction,
                            const DecalEffectData& definition, const BFSimRoom& room);
    // Where a bullet meets somebody, or splinters do.
    void SpawnBloodHit(const SimHuman& human, std::size_t bone, const BFVector3& point,
                       const BFVector3& direction);
    void AddShrapnelBlood(const SimHuman& human, std::size_t bone, const BFVector3& point,
                          const BFVector3& direction);
    void RemoveNodeDecals(BFGroupNode& node);
    void MoveNodeDecals(BFGroupNode& from, BFGroupNode& to);

protected:
    SurfaceMarks() = default;
    void SetUpMarks(); // for a mission
    void ClearMarks();

private:
    DecalManager* GetDecals() const; // null where nobody wants marks
    void AddBlood(const SimHuman& human, const CharacterDecals::Mark& mark, const char* definition);

    CharacterDecals mBlood;
    std::unique_ptr<DecalManager> mDecals;
};
