#pragma once

class SimHuman;
struct BFRayCastResult;

// Finds what the person is looking at, in order to use it. False if nothing is in range.
bool CastUseRay(const SimHuman& human, float length, BFRayCastResult& hit);
