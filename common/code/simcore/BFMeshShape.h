#pragma once

#include "platform/physics/PhysMesh.h"

// Triangles of rooms and things.
class BFMeshShape : public PhysMesh {};
