#pragma once

#include "code/script/ScriptFile.h"

// Compiles a script that people write, one block after the other:
//     block 2 Tick once                ; block <group> <trigger> [key] [once] [off]
//       query CountLivingPlayers
//       query Equal 0                  ; literals are pushed first, from left to right
//       call Require
//       call DeclareMissionFailed
//     end
// False, with the reason in the error, when it is wrong.
bool AssembleScript(std::istream& source, ScriptFile& script, std::string& error);
