#pragma once

#include "tools/makedata/people/Tubes.h"

class BFXMLTag;

// The palm, the knuckle guard and the fingers of one hand, as hands.xml describes them.
std::vector<Tube> MakeHand(const BFXMLTag& tag);
