#pragma once

class SimHuman;
struct BFRayCastResult;

// What somebody looks at, to use it. False: nothing so near.
bool CastUseRay(const SimHuman& human, float length, BFRayCastResult& hit);
