#pragma once

struct BFVector3;
struct ExplosionData;

// Whether an explosion there might hurt who stands at a place, however he holds his arms: he is near enough,
// and no wall shields all of him. People don't.
bool IsOpenToBlast(const BFVector3& feet, const ExplosionData& explosion, const BFVector3& centre);
