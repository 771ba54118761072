#pragma once

#include "tools/makedata/Parts.h"
#include "tools/makedata/Tubes.h"

class BFXMLTag;

// What players hang on characters of their own: a model that follows one bone, or one for each colour of a
// cloth.
bool MakeWornPiece(const BFXMLTag& tag, const std::vector<Tube>& tubes, const BFString& texture,
                   const DataFolders& folders);
