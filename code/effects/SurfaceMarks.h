#pragma once

#include "common/code/effects/CharacterDecals.h"
#include "common/code/effects/DecalManager.h"

#include <memory>

class SimHuman;

// Bullet holes, other decals and blood, within the limits of the player's options.
class SurfaceMarks {
public:
    // Thin surfaces are two-sided: they get another hole on the back.
    void AddWorldBulletHole(const BFVector3& point, const BFVector3& normal, std::uint32_t material,
                            const BFSimRoom& room, bool isTwoSided);
    void AddObjectBulletHole(const BFVector3& point, const BFVector3& normal, std::uint32_t material,
                             BFGroupNode& node, std::span<PhysBody* const> bodies, const BFSimRoom* room);
    void AddDefinitionDecal(const BFVector3& point, const BFVector3& direction,
                            const DecalEffectData& definition, const BFSimRoom& room);
    // Blood where a bullet or shrapnel hits a person.
    void SpawnBloodHit(const SimHuman& human, std::size_t bone, const BFVector3& point,
                       const BFVector3& direction);
    void AddShrapnelBlood(const SimHuman& human, std::size_t bone, const BFVector3& point,
                          const BFVector3& direction);
    void RemoveNodeDecals(BFGroupNode& node);
    void MoveNodeDecals(BFGroupNode& from, BFGroupNode& to);

protected:
    SurfaceMarks() = default;
    void SetUpMarks(); // once per mission
    void ClearMarks();

private:
    DecalManager* GetDecals() const; // null if the options turn marks off
    void AddBlood(const SimHuman& human, const CharacterDecals::Mark& mark, const char* definition);

    CharacterDecals mBlood;
    std::unique_ptr<DecalManager> mDecals;
};
