#pragma once

#include "common/code/scene/loaders/BFQOBLoader.h"

// Reads models that can have a collision shape.
class ROBLoader : public BFQOBLoader {
protected:
    BFRef<BFModelNode> LoadGeometry(std::istream& in) override;
};
