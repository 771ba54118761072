#pragma once

#include "common/code/core/BFBox.h"
#include "common/code/scene/nodes/BFGroupNode.h"

#include <functional>
#include <span>

class Actor;
class BFModelNode;
class BFPolygonalModelBase;
class BFProjectorNode;
class BFRoom;

// Operations on map objects, for the simulation and the effects.

void DeleteMapObject(const Actor& actor); // no effect if no map is loaded
void ClearRoomChildren(BFRoom& room);     // removes what was added after loading
std::span<const BFVector3> GetModelVertices(const BFPolygonalModelBase& model);
void AddVerticesAbove(const BFPolygonalModelBase& model, float height, BFBox& box);
void SetGroupChildPosition(BFGroupNode& group, std::size_t index, const BFVector3& position); // if it exists
BFGroupNode* GetGroupChild(const BFGroupNode& group, std::size_t index);    // null if it isn't a group
void CollectModels(BFXformObject& node, std::vector<BFModelNode*>& models); // the node or its descendants
// Collects the models of an actor that a projector may project onto.
void CollectReceivers(const Actor& thing, const BFProjectorNode& projector,
                      std::vector<BFPolygonalModelBase*>& receivers);
BFModelNode* FindFirstMatchingGeometry(BFXformObject& node,
                                       const std::function<bool(const BFModelNode&)>& matches); // or null
bool IsSeeThrough(const BFGeometry& part);
bool HasBlendedSubmesh(BFXformObject& node); // also true for alpha testing

void AddDebugMarkerModel(BFGroupNode& group); // a half-transparent cube in a random colour

// Damaged versions of a node are chained to it. FollowSuccessor replaces the node with the last one.
BFGroupNode& GetLastSuccessor(BFGroupNode& node);
void FollowSuccessor(BFGroupNode& node);
