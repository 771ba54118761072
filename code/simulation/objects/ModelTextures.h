#pragma once

#include "common/code/core/BFRef.h"

#include <vector>

class BFGeometry;
class BFGroupNode;
class BFSurface;

// Access to a model's textures, to replace them. Without a renderer there are none.
struct ModelTexture {
    BFGeometry* part;
    BFSurface* texture;
};
std::vector<ModelTexture> CollectTextures(BFGroupNode& model); // in the order of its parts
void SetTexture(BFGeometry& part, BFSurface& texture);
BFRef<BFSurface> LoadTexture(const char* file); // null without a renderer
