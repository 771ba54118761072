#pragma once

#include "common/code/core/BFString.h"
#include "common/code/core/BFVector3.h"

#include <string_view>

// Vectors in XML attributes and texts: "1.00;-2.50;0.00;".
void BFVectorToText(const BFVector3& vector, BFString& text);
BFVector3 BFTextToVector(std::string_view text); // a number without its ';' is 0
