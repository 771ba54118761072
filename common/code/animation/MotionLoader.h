#pragma once

#include "common/code/animation/Motion.h"

// The motions of a kind of person, indexed by ID; null where there is none.
using MotionTable = std::vector<std::unique_ptr<Motion>>;

class MotionLoader {
public:
    // Adds a set, a .mrf file, to the table, up to the first invalid motion. False if the file is missing or
    // of a later version.
    static bool LoadMotionSet(const BFString& folder, const BFString& name, MotionTable& table,
                              const MotionEventMaker* events);
    // Reads the contents of a .mrf file. The maker creates the events; without one they are dropped.
    static bool ReadMotionSet(std::istream& in, MotionTable& table, const MotionEventMaker* events);
};
