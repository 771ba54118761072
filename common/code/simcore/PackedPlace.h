#pragma once

#include "common/code/core/BFVector3.h"

#include <iosfwd>

// Places on the current map in 6 bytes, right to about a thousandth of its size.
BFVector3 ReadPackedPlace(std::istream& in);
void WritePackedPlace(std::ostream& out, const BFVector3& place);
