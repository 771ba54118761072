#pragma once

#include "tools/makedata/Parts.h"
#include "tools/makedata/models/Shapes.h"
#include "tools/makedata/people/Tubes.h"

#include <functional>

// Gear for players' own characters: each piece is a model that follows one bone.

BFColor MakeWornColour(const BFVector3& colour); // components up to 255
// A white vertex, relative to the bone.
Mesh::Vertex MakeWornVertex(const SkinCorner& corner, int bone, const BFVector2& texture);

// Writes a file for each of the piece's "colours", with its number in place of "#", or a single white one.
using MakeWornMesh = std::function<Mesh(int bone, const BFVector3& colour)>; // components up to 255
bool WriteWornPiece(const BFXMLTag& tag, const MakeWornMesh& make, const DataFolders& folders);

// For tubes with their own texture, in which the cloth that comes in several colours is white.
bool MakeWornPiece(const BFXMLTag& tag, const std::vector<Tube>& tubes, const BFString& texture,
                   const DataFolders& folders);
