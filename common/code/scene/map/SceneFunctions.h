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

// What the simulation and the effects do to the things of a map.

void DeleteMapObject(const Actor& actor); // where there is a map
void ClearRoomChildren(BFRoom& room);     // what was built into it later
std::span<const BFVector3> GetModelVertices(const BFPolygonalModelBase& model);
void AddVerticesAbove(const BFPolygonalModelBase& model, float height, BFBox& box);
void SetGroupChildPosition(BFGroupNode& group, std::size_t index,
                           const BFVector3& position);                      // if it is there
BFGroupNode* GetGroupChild(const BFGroupNode& group, std::size_t index);    // null when it is none
void CollectModels(BFXformObject& node, std::vector<BFModelNode*>& models); // the node itself, or those below
// Of a thing, what the picture of a projector may fall on.
void CollectReceivers(const Actor& thing, const BFProjectorNode& projector,
                      std::vector<BFPolygonalModelBase*>& receivers);
BFModelNode* FindFirstMatchingGeometry(BFXformObject& node,
                                       const std::function<bool(const BFModelNode&)>& matches); // or null
bool IsSeeThrough(const BFGeometry& part);
bool HasBlendedSubmesh(BFXformObject& node); // any of them

void AddDebugMarkerModel(BFGroupNode& group); // a cube in any colour, half transparent

// What the node has become, after the last of its damages. FollowSuccessor puts that in its place.
BFGroupNode& GetLastSuccessor(BFGroupNode& node);
void FollowSuccessor(BFGroupNode& node);
