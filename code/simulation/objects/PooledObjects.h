#pragma once

#include <cstdint>

class BFString;
class SpawnPoolSet;

// Fills the pools of projectiles and charges before the play begins, and takes free ones out of them.
class PooledObjects {
public:
    static void PrecreatePooledProjectiles(); // of every kind there is
    static void PrecreatePooledExplosives();

    static void CreateSpawnPools(const SpawnPoolSet& pools); // of people

    // The object id of a free one of this data file; where all are in use, of a further one.
    static std::int32_t GetPooledProjectile(const BFString& file);
    static std::int32_t GetPooledExplosive(const BFString& file);

protected:
    PooledObjects() = default;
};
