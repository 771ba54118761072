#pragma once

#include "common/code/core/BFBox.h"
#include "tools/makedata/Parts.h"
#include "tools/makedata/people/Tubes.h"

void RefineForOwnView(std::vector<Tube>& tubes); // one's own arms are nearer than those of others
// The arms that a player sees of himself. Each follows a skeleton of its own; see firstperson.xml.
bool MakeOwnArms(const SkinMesh& mesh, const BFString& texture, const BFString& name,
                 const DataFolders& folders);
