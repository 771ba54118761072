#pragma once

class SimHuman;
struct BFVector3;
struct ExplosionData;

// Whether an explosion there would hurt him: he is near enough, and nothing shields all of him.
bool IsOpenToBlast(const SimHuman& human, const ExplosionData& explosion, const BFVector3& centre);
