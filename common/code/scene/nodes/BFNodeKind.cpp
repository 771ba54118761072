#include "common/code/scene/nodes/BFNodeKind.h"

#include <array>

namespace {

constinit std::array<BFNodeKind::Make, kSceneNode + 1> gKinds{}; // filled by static objects

} // namespace

BFNodeKind::BFNodeKind(BFNodeType type, Make make)
{
    gKinds[std::size_t(type)] = make;
}

bool BFNodeKind::IsKnown(std::int32_t type)
{
    return type >= 0 && type < std::int32_t(gKinds.size()) && gKinds[std::size_t(type)];
}

BFRef<BFXformObject> BFNodeKind::Create(std::int32_t type, std::istream& in)
{
    return IsKnown(type) ? gKinds[std::size_t(type)](in) : BFRef<BFXformObject>();
}
