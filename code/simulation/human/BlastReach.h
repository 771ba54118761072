#pragma once

struct BFVector3;
struct ExplosionData;

// Whether an explosion could hurt a person standing at `feet`, whatever their pose: they are in range, and
// walls don't shield the whole body. Other people don't shield them.
bool IsOpenToBlast(const BFVector3& feet, const ExplosionData& explosion, const BFVector3& centre);
