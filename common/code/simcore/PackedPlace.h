#pragma once

#include "common/code/core/BFVector3.h"

#include <iosfwd>

// Positions on the current map in 6 bytes, precise to about 1/65000 of its size.
BFVector3 ReadPackedPlace(std::istream& in);
void WritePackedPlace(std::ostream& out, const BFVector3& place);
