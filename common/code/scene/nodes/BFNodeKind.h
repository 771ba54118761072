#pragma once

#include "common/code/scene/nodes/BFXformObject.h"

// Registers a class of nodes that files can store below a group. Each such class has a static instance, whose
// function creates an empty node. The node then reads its own record.
class BFNodeKind {
public:
    using Make = BFRef<BFXformObject> (*)(std::istream& in); // reads what WriteKind has written

    BFNodeKind(BFNodeType type, Make make);
    static bool IsKnown(std::int32_t type);
    static BFRef<BFXformObject> Create(std::int32_t type, std::istream& in); // null for an unknown type

    template <class T> static BFRef<BFXformObject> MakeNew(std::istream&)
    {
        return BFRef<BFXformObject>::Take(new T);
    }
};
