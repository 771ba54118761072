#pragma once

#include "tools/makedata/models/Shapes.h"

// Writes models as the engine's loaders read them.

struct ModelTexture {
    BFString name;
    std::uint8_t reflects = 0; // see Mesh
};
using ModelTextures = std::vector<ModelTexture>;
ModelTextures CollectTextures(const std::vector<ModelSource>& models); // each once

// A material for each texture, in this order; models refer to them by their places.
std::string MakeMaterialList(const ModelTextures& textures);
// What a list of geometry holds. The collision data, if any, follow the model.
std::string MakeModelRecord(const ModelSource& model, const ModelTextures& textures,
                            const std::string& collision = {});
std::string MakeGeometryList(const std::vector<std::string>& records);

// What the physics knows of a model. Without a mass it can't be moved.
enum class CollisionShape : std::uint32_t { Box = 0, Hull = 4, Triangles = 7 };
std::string MakeCollision(const std::vector<BFVector3>& vertices, const BFVector3& centreOfMass,
                          const BFVector3& inertia, float mass, CollisionShape shape,
                          const std::string& description);
std::string MakeNoCollision();
std::string MakeBoxCollision(const BFBox& box, float turn, float mass, std::uint16_t material); // in degrees
std::string MakeRoundCollision(const BFBox& box, float mass, std::uint16_t material); // an upright barrel

std::string MakeQob(const ModelSource& model);
// With as many collision records as models.
std::string MakePob(const std::vector<ModelSource>& models, const std::vector<std::string>& collisions,
                    const std::string& rootNode);

// Nodes of a tree.
std::string MakeModelReference(const BFString& model);
struct Turn {
    float seconds, degrees; // about the z axis
    BFVector3 at = {};      // against its place
};
// A group at a place, which moves as these keys say. They are in the order of their times.
std::string MakeGroup(const BFString& name, const BFString& properties, const BFVector3& place,
                      const std::vector<Turn>& turns, bool loops, const std::vector<std::string>& children,
                      const std::string& rest = {}); // what only maps have
