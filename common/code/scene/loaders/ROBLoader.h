#pragma once

#include "common/code/scene/loaders/BFQOBLoader.h"

// The same for models that can have a shape for collisions.
class ROBLoader : public BFQOBLoader {
protected:
    BFRef<BFModelNode> LoadGeometry(std::istream& in) override;
};
