#pragma once

#include "common/code/core/BFBox.h"
#include "common/code/scene/BFGroupNode.h"

class Actor;
class BFModelNode;
class BFPolygonalModelBase;

// What the simulation and the effects do to the things of a map.

void DeleteMapObject(const Actor& actor); // where there is a map
void AddVerticesAbove(const BFPolygonalModelBase& model, float height, BFBox& box);
void SetGroupChildPosition(BFGroupNode& group, std::size_t index,
                           const BFVector3& position);                      // if it is there
void CollectModels(BFXformObject& node, std::vector<BFModelNode*>& models); // the node itself, or those below
bool IsSeeThrough(const BFGeometry& part);
bool HasBlendedSubmesh(BFXformObject& node); // any of them

// What the node has become, after the last of its damages. FollowSuccessor puts that in its place.
BFGroupNode& GetLastSuccessor(BFGroupNode& node);
void FollowSuccessor(BFGroupNode& node);
