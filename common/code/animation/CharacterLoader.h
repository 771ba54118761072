#pragma once

#include "common/code/animation/BFSkinnedModel.h"
#include "common/code/core/BFMap.h"

// Reads .chr files: a character's model, the name of its skeleton's root bone and its attachment points. Each
// file is read once per mission; later calls return copies of the model.
class CharacterLoader {
public:
    using Textures = BFMap<BFString, BFString>; // replacement textures by original name

    explicit CharacterLoader(float scale) : mScale(scale) {} // relative to the size in the files

    // Null if the file is missing or invalid.
    BFRef<BFSkinnedModel> LoadCharacterCHR(const BFString& name, BFString& rootBone,
                                           const Textures* textures = nullptr);

    bool mSharesModels = true;  // false: always reads the file
    bool mKeepsColours = false; // false: drops vertex colours, which people don't need

private:
    BFRef<BFSkinnedModel> ReadModel(std::istream& in, BFString& rootBone) const;
    bool ReadAttachmentPoints(std::istream& in, BFSkinnedModel& model) const;
    bool ReadMorphTargets(std::istream& in, float version, BFSkinnedModel& model) const;

    float mScale;
};
