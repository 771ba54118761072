#pragma once

#include "tools/makedata/models/Shapes.h"

// Writes models in the format that the engine loads.

struct ModelTexture {
    BFString name;
    std::uint8_t reflects = 0; // see Mesh
};
using ModelTextures = std::vector<ModelTexture>;
ModelTextures CollectTextures(const std::vector<ModelSource>& models); // without duplicates

// One material for each texture, in the same order; models refer to them by index.
std::string MakeMaterialList(const ModelTextures& textures);
// An entry of a geometry list: the model, then its collision data, if any.
std::string MakeModelRecord(const ModelSource& model, const ModelTextures& textures,
                            const std::string& collision = {});
std::string MakeGeometryList(const std::vector<std::string>& records);

// Collision data for the physics. An object without a mass can't be moved.
enum class CollisionShape : std::uint32_t { Box = 0, Hull = 4, Triangles = 7 };
std::string MakeCollision(const std::vector<BFVector3>& vertices, const BFVector3& centreOfMass,
                          const BFVector3& inertia, float mass, CollisionShape shape,
                          const std::string& description);
std::string MakeNoCollision();
// The turn is in degrees about the z axis.
std::string MakeBoxCollision(const BFBox& box, float turn, float mass, std::uint16_t material);
std::string MakeRoundCollision(const BFBox& box, float mass, std::uint16_t material); // an upright cylinder

std::string MakeQob(const ModelSource& model);
// Needs a collision record for each model.
std::string MakePob(const std::vector<ModelSource>& models, const std::vector<std::string>& collisions,
                    const std::string& rootNode);

// Nodes of the trees in .pob and map files.
std::string MakeModelReference(const BFString& model);
struct Turn {
    float seconds, degrees; // about the z axis
    BFVector3 at = {};      // offset from the group's place
};
// A group of nodes, animated by these keyframes, which must be in order of time.
std::string MakeGroup(const BFString& name, const BFString& properties, const BFVector3& place,
                      const std::vector<Turn>& turns, bool loops, const std::vector<std::string>& children,
                      const std::string& rest = {}); // further data, only in maps
