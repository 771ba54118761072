#pragma once

#include "common/code/animation/Motion.h"

// The motions of a kind of people by their numbers; null where there is none.
using MotionTable = std::vector<std::unique_ptr<Motion>>;

class MotionLoader {
public:
    // Adds a set, a .mrf file, to the table. Motions that can't be right are left out. False when there is no
    // such file, or one of a later version.
    static bool LoadMotionSet(const BFString& folder, const BFString& name, MotionTable& table,
                              const MotionEventMaker* events);
    // Its contents, as files hold them. Here the names of events are those of the maker.
    static bool ReadMotionSet(std::istream& in, MotionTable& table, const MotionEventMaker* events);
};
