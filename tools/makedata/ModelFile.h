#pragma once

#include "tools/makedata/Shapes.h"

// Writes models as the engine's loaders read them.

// A material for each texture, in this order; models refer to them by their places.
std::string MakeMaterialList(const std::vector<BFString>& textures);
// What a list of geometry holds. The collision data, if any, follow the model.
std::string MakeModelRecord(const ModelSource& model, const std::vector<BFString>& textures,
                            const std::string& collision = {});
std::string MakeGeometryList(const std::vector<std::string>& records);

std::string MakeQob(const ModelSource& model);
std::string MakePob(const std::vector<ModelSource>& models, const std::string& rootNode);

std::vector<BFString> CollectTextures(const std::vector<ModelSource>& models); // each once

// Nodes of a tree.
std::string MakeModelReference(const BFString& model);
struct Turn { // about the z axis
    float seconds, degrees;
};
// A group at a place, which turns as these keys say. They are in the order of their times.
std::string MakeGroup(const BFString& name, const BFString& properties, const BFVector3& place,
                      const std::vector<Turn>& turns, bool loops, const std::vector<std::string>& children);
