#pragma once

#include "common/code/core/BFBox.h"
#include "tools/makedata/Tubes.h"

// Writes models of people and their skeleton as the engine's loaders read them.

struct CharacterPoint { // where something can be attached
    BFString name;
    BFVector3 offset; // at rest
    BFQuaternion rotation;
    std::uint8_t bone;
};

std::string MakeCharacter(const BFString& name, const SkinMesh& mesh, const BFString& texture,
                          const BFBox& skinBox, const std::vector<CharacterPoint>& points);
std::string MakeSkeleton();
