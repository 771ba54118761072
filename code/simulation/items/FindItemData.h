#pragma once

#include "common/code/core/BFRef.h"
#include "common/code/core/records/BFDataFile.h"

// The data of an item of that class, or of a common one when this machine lacks the file: a mod may be
// switched off. Null for no such class.
BFRef<BFDataFile> FindItemData(std::uint16_t itemClass, const BFString& key);
