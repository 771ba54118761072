#pragma once

#include "common/code/core/BFRef.h"
#include "common/code/core/records/BFDataFile.h"

// The data file of an item of that class. If this machine lacks it, as when a mod is switched off, returns
// that of a common item; null for an unknown class.
BFRef<BFDataFile> FindItemData(std::uint16_t itemClass, const BFString& key);
