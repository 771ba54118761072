#pragma once

#include <iosfwd>

class Behavior;

// A saved game knows what was handed over by the unit that does it and by the place in its list.
void WriteBehaviorLink(std::ostream& out, const Behavior* linked);
void ReadIssuer(std::istream& in, Behavior& behavior);
void ReadDelegate(std::istream& in, Behavior& behavior);
void ResolveBehaviorLinks(); // once all units have been read
