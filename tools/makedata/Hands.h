#pragma once

#include "tools/makedata/Tubes.h"

class BFXMLTag;

// The palm, the knuckles' guard and the fingers of one hand, as hands.xml describes it.
std::vector<Tube> MakeHand(const BFXMLTag& tag);
