#pragma once

#include "common/code/animation/BFSkinnedModel.h"
#include "common/code/core/BFMap.h"

// Reads .chr files: the model of somebody, the name of his skeleton's first bone and places for things that
// he wears. A file is read once in a mission; others who ask get copies of the model.
class CharacterLoader {
public:
    using Textures = BFMap<BFString, BFString>; // by the name of the texture that each replaces

    explicit CharacterLoader(float scale) : mScale(scale) {} // against the people of the files

    // Null when there is no such file, or it can't be right.
    BFRef<BFSkinnedModel> LoadCharacterCHR(const BFString& name, BFString& rootBone,
                                           const Textures* textures = nullptr);

    bool mSharesModels = true;  // false: a model of one's own
    bool mKeepsColours = false; // of its corners; people have none beside their textures

private:
    BFRef<BFSkinnedModel> ReadModel(std::istream& in, BFString& rootBone) const;
    bool ReadAttachmentPoints(std::istream& in, BFSkinnedModel& model) const;
    bool ReadMorphTargets(std::istream& in, float version, BFSkinnedModel& model) const;

    float mScale;
};
