#pragma once

#include "common/code/animation/MorphMotion.h"

#include <memory>

// Reads how a face or a model moves by itself: "blink.mtm".
class BFMorphMotionReader {
public:
    // Null when there is no such file, or it can't be right. With a search the name is looked up in the data
    // folders, else it is a path.
    static std::shared_ptr<MorphMotion> Load(const BFString& name, std::uint16_t id, bool search);
};
