#pragma once

#include "platform/physics/PhysMesh.h"

// Triangles of rooms and objects.
class BFMeshShape : public PhysMesh {};
