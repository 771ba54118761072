#pragma once

#include "code/script/ScriptFile.h"

// Compiles a script that people write, one block after the other:
//     block 2 Tick once                ; block <group> <trigger> [key] [once] [off]
//       query CountActiveMembers -2    ; literals are pushed first, from left to right
//       query Equal 0
//       call Require
//       call DeclareMissionComplete
//     end
// False, with the reason in the error, when it is wrong.
bool AssembleScript(std::istream& source, ScriptFile& script, std::string& error);
