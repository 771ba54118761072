#pragma once

#include "tools/makedata/Parts.h"
#include "tools/makedata/models/Shapes.h"
#include "tools/makedata/people/Tubes.h"

#include <functional>

// What players hang on characters of their own: each piece is a model that follows one bone.

BFColor MakeWornColour(const BFVector3& colour); // of parts up to 255
// A white corner of it.
Mesh::Vertex MakeWornVertex(const SkinCorner& corner, int bone, const BFVector2& texture);

// One file for each of the piece's "colours", with its number in place of "#", or just one, which is white.
using MakeWornMesh = std::function<Mesh(int bone, const BFVector3& colour)>; // of parts up to 255
bool WriteWornPiece(const BFXMLTag& tag, const MakeWornMesh& make, const DataFolders& folders);

// Of tubes that have a texture of their own, which shows the cloth with several colours white.
bool MakeWornPiece(const BFXMLTag& tag, const std::vector<Tube>& tubes, const BFString& texture,
                   const DataFolders& folders);
