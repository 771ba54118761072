#pragma once

#include <cstdint>

class BFString;
class SpawnPoolSet;

// Fills the object pools before play begins, and finds free projectiles and charges in them.
class PooledObjects {
public:
    static void PrecreatePooledProjectiles(); // fills a pool for each projectile file
    static void PrecreatePooledExplosives();

    static void CreateSpawnPools(const SpawnPoolSet& pools); // these pools contain people

    // Returns the id of a free object with this data file. If all are in use, a new one is created.
    static std::int32_t GetPooledProjectile(const BFString& file);
    static std::int32_t GetPooledExplosive(const BFString& file);

protected:
    PooledObjects() = default;
};
