#pragma once

#include "tools/makedata/people/Tubes.h"

class BFXMLTag;

// The palm, the knuckles' guard and the fingers of one hand, as hands.xml describes it.
std::vector<Tube> MakeHand(const BFXMLTag& tag);
