#pragma once

#include "code/script/ScriptFile.h"

// Compiles the source text of a script, which consists of blocks:
//     block 2 Tick once                ; block <group> <trigger> [key] [once] [off]
//       query CountActiveMembers -2    ; literals are pushed first, from left to right
//       query Equal 0
//       call Require
//       call DeclareMissionComplete
//     end
// Returns false, with the reason in the error, if the source is invalid.
bool AssembleScript(std::istream& source, ScriptFile& script, std::string& error);
