#pragma once

#include "common/code/scene/nodes/BFXformObject.h"

// A kind of node that can stand below a group in a file: a static object beside each such class. Its function
// makes an empty node, which then reads its own record.
class BFNodeKind {
public:
    using Make =
        BFRef<BFXformObject> (*)(std::istream& in); // reads what the node's WriteKind wrote, if anything

    BFNodeKind(BFNodeType type, Make make);
    static bool IsKnown(std::int32_t type);
    static BFRef<BFXformObject> Create(std::int32_t type, std::istream& in); // null for an unknown type

    template <class T> static BFRef<BFXformObject> MakeNew(std::istream&)
    {
        return BFRef<BFXformObject>::Take(new T);
    }
};
