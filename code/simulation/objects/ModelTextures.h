#pragma once

#include "common/code/core/BFRef.h"

#include <vector>

class BFGeometry;
class BFGroupNode;
class BFSurface;

// The textures of a model, for things that exchange them. Nothing is found where nothing is drawn.
struct ModelTexture {
    BFGeometry* part;
    BFSurface* texture;
};
std::vector<ModelTexture> CollectTextures(BFGroupNode& model); // in the order of its parts
void SetTexture(BFGeometry& part, BFSurface& texture);
BFRef<BFSurface> LoadTexture(const char* file); // null where nothing is drawn
