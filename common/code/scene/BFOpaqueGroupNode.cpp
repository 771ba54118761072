/*
 * Ties kOpaqueGroupNode to a function that makes such nodes, and copies a group into a new one of
 * the same type.
 */
#include "common/code/scene/BFOpaqueGroupNode.h"

#include "common/code/scene/BFNodeKind.h"

namespace {

const BFNodeKind kKind(kOpaqueGroupNode, BFNodeKind::MakeNew<BFOpaqueGroupNode>);

} // namespace

BFRef<BFGroupNode> BFOpaqueGroupNode::Copy()
{
    auto copy = BFRef<BFOpaqueGroupNode>::Take(new BFOpaqueGroupNode);
    copy->CopyGroup(*this);
    return copy;
}
