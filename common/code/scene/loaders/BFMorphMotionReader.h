#pragma once

#include "common/code/animation/MorphMotion.h"

#include <memory>

// Reads morph animations that have their own files, such as "blink.mtm".
class BFMorphMotionReader {
public:
    // Null for a missing or damaged file. With search, looks in the data folders, otherwise takes a path.
    static std::shared_ptr<MorphMotion> Load(const BFString& name, std::uint16_t id, bool search);
};
