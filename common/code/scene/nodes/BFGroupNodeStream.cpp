/*
 * Stores a group with everything below it, reads it back, loads a group's own fields from a POB
 * and copies trees. In the binary form, the base class's fields are followed by the flags, the
 * child count, the children, and a byte that tells whether an attached node follows. Each nested
 * node starts with its type, which ReadNode needs to create it. ReadBinary and WriteBinary must
 * keep the same order.
 */
#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFMatrix43.h"
#include "common/code/scene/nodes/BFGroupNode.h"
#include "common/code/scene/nodes/BFNodeKind.h"

namespace {

// Trees are read and written recursively. No real tree is nearly as deep as this limit.
constexpr int kDeepestNode = 1000;
int gDepth = 0;

// The destructor lowers the count on every way out, including the early returns on failure. The
// outermost group counts as 1, so level 1000 still passes and 1001 fails.
class DepthGuard {
public:
    DepthGuard() { ++gDepth; }
    ~DepthGuard() { --gDepth; }
    bool IsTooDeep() const { return gDepth > kDeepestNode; }
};

// In bytes: a node's type and its own fields, without strings and material.
constexpr std::uint32_t kSmallestChild = 170;

// A single node of unknown kind, such as a light, makes the whole write fail, with the part before
// it already in the stream.
bool WriteNode(std::ostream& out, BFXformObject& node)
{
    if (!BFNodeKind::IsKnown(node.GetNodeType())) {
        return false;
    }
    WriteBytes(out, std::int32_t(node.GetNodeType()));
    node.WriteKind(out);
    return node.WriteBinary(out);
}

BFRef<BFXformObject> ReadNode(std::istream& in)
{
    const auto type = ReadBytes<std::int32_t>(in);
    BFRef<BFXformObject> node = BFNodeKind::Create(type, in);
    return node && node->ReadBinary(in) ? node : BFRef<BFXformObject>();
}

const BFNodeKind kKind(kGroupNode, BFNodeKind::MakeNew<BFGroupNode>);

} // namespace

bool BFGroupNode::ReadBinary(std::istream& in)
{
    const DepthGuard guard;
    if (guard.IsTooDeep() || !BFXformObject::ReadBinary(in)) {
        return false;
    }
    ReadBytes(in, mGroupFlags);
    const std::uint32_t count = ReadCount(in, kSmallestChild);
    for (std::uint32_t i = 0; i < count; ++i) {
        const BFRef<BFXformObject> child = ReadNode(in);
        if (!child) {
            return false;
        }
        AddChild(child);
    }
    if (ReadBytes<std::uint8_t>(in)) {
        const BFRef<BFXformObject> node = ReadNode(in);
        BFGroupNode* group = node ? node->AsGroup() : nullptr;
        if (!group) {
            return false;
        }
        SetAttachedNode(group);
    }
    return bool(in);
}

bool BFGroupNode::WriteBinary(std::ostream& out)
{
    const DepthGuard guard;
    if (guard.IsTooDeep() || !BFXformObject::WriteBinary(out)) {
        return false;
    }
    WriteBytes(out, mGroupFlags);
    WriteBytes(out, std::uint32_t(mChildren.size()));
    for (const BFRef<BFXformObject>& child : mChildren) {
        if (!WriteNode(out, *child)) {
            return false;
        }
    }
    WriteBytes(out, std::uint8_t(bool(mAttachedNode)));
    return mAttachedNode ? WriteNode(out, *mAttachedNode) : bool(out);
}

bool BFGroupNode::LoadPOB(std::istream& in, std::uint32_t, std::uint32_t)
{
    BFString text;
    text.ReadBin(in);
    // The text is read in any case to move the stream on, but once a non-empty one is kept, later
    // ones are ignored.
    if (mPropertyText.IsEmpty()) {
        mPropertyText = text;
        if (text.Contains("hidelb1")) {
            mGroupFlags &= ~(1u << kModeShift);
        }
        if (text.Contains("hidelb2")) {
            mGroupFlags &= ~(2u << kModeShift);
        }
    }
    const auto place = ReadBytes<BFMatrix43>(in);
    // The first row's length stands for the scale of all axes. At 0 the division is skipped and
    // the orientation stays as it was.
    const float scale = place.rotation.r0.Length();
    if (scale > 0) {
        SetOrientation(BFQuaternion::FromMatrix(place.rotation / scale));
    }
    SetPosition(place.translation);
    SetScale(scale);
    return bool(in);
}

BFRef<BFGroupNode> BFGroupNode::Clone()
{
    // Copy recurses through the children, so the refresh waits until the whole tree exists and
    // runs once from the root.
    BFRef<BFGroupNode> copy = Copy();
    copy->RefreshNoHook();
    return copy;
}

BFRef<BFGroupNode> BFGroupNode::Copy()
{
    auto copy = CreateSceneNode();
    copy->CopyGroup(*this);
    return copy;
}

void BFGroupNode::CopyGroup(const BFGroupNode& source)
{
    CopyTransform(source);
    mGroupFlags = source.mGroupFlags;
    mName = source.mName;
    mPropertyText = source.mPropertyText;
    for (const BFRef<BFXformObject>& child : source.mChildren) {
        AddChild(child->IsShared() ? child : child->CloneForTree());
    }
    if (source.mAttachedNode) {
        SetAttachedNode(source.mAttachedNode->Copy());
    }
}
