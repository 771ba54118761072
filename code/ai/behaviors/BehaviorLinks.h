#pragma once

#include <iosfwd>

class Behavior;

// Saved games refer to a linked behaviour by the unit that runs it and its index in that unit's list.
void WriteBehaviorLink(std::ostream& out, const Behavior* linked);
void ReadIssuer(std::istream& in, Behavior& behavior);
void ReadDelegate(std::istream& in, Behavior& behavior);
void ResolveBehaviorLinks(); // once all units have been read
