#pragma once

#include "common/code/core/BFBox.h"
#include "tools/makedata/Parts.h"
#include "tools/makedata/people/Tubes.h"

void RefineForOwnView(std::vector<Tube>& tubes); // players see their own arms from close up
// The player's own arms, as seen in first person. Each arm has its own skeleton; see firstperson.xml.
bool MakeOwnArms(const SkinMesh& mesh, const BFString& texture, const BFString& name,
                 const DataFolders& folders);
