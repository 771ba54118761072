#include "common/code/scene/nodes/BFXformObject.h"

#include "common/code/core/BFBinaryStream.h"

BFXformObject::~BFXformObject()
{
    while (!mAccumulated.empty()) {
        BFAccumulatedObject* first = mAccumulated.front();
        first->DetachFromNode(*this);
        RemoveAccumulatedObject(*first); // in case DetachFromNode hasn't done so
    }
}

void BFXformObject::SetLocal(const BFTransform& local)
{
    mLocal = local;
    mTransformFlags |= kChanged;
}

void BFXformObject::SetPosition(const BFVector3& position)
{
    mLocal.position = position;
    mTransformFlags |= kChanged;
}

void BFXformObject::SetOrientation(const BFQuaternion& orientation)
{
    mLocal.rotation = orientation.ToMatrix3();
    mTransformFlags |= kChanged;
}

void BFXformObject::SetScale(float scale)
{
    mLocal.scale = scale;
    mTransformFlags |= kChanged;
}

void BFXformObject::SetShared(bool on)
{
    mTransformFlags = on ? mTransformFlags | kShared : mTransformFlags & ~kShared;
}

void BFXformObject::PlaceShared(const BFXformObject& group)
{
    mParent = nullptr; // may be left from before it was shared
    SetLocal(group.mWorld);
    ComputeWorldTransform();
}

void BFXformObject::CopyTransform(const BFXformObject& source)
{
    CopyNode(source);
    mTransformFlags = source.mTransformFlags | 0xFFFF | kChanged;
    mLocal = source.mLocal;
    mWorldMatrix = source.mWorldMatrix;
}

bool BFXformObject::ReadBinary(std::istream& in)
{
    if (!BFSceneNode::ReadBinary(in)) {
        return false;
    }
    ReadBytes(in, mTransformFlags);
    mTransformFlags |= kChanged;
    ReadBytes(in, mLocal.position);
    mLocal.rotation = ReadRotation(in);
    ReadBytes(in, mLocal.scale);
    ReadBytes(in, mWorldMatrix);
    return bool(in);
}

bool BFXformObject::WriteBinary(std::ostream& out)
{
    if (!BFSceneNode::WriteBinary(out)) {
        return false;
    }
    WriteBytes(out, mTransformFlags);
    WriteBytes(out, mLocal.position);
    WriteRotation(out, mLocal.rotation);
    WriteBytes(out, mLocal.scale);
    WriteBytes(out, mWorldMatrix);
    return bool(out);
}

void BFXformObject::UpdateTransform()
{
    ComputeWorld();
    PropagateBounds();
    mTransformFlags &= ~kChanged;
}

BFBox BFXformObject::GetLocalBox()
{
    BFBox box;
    box.SetFromPoints({});
    return box;
}

void BFXformObject::ResetTransform()
{
    mLocal = mWorld = {};
    mTransformFlags |= kChanged;
}

void BFXformObject::ComputeWorldTransform()
{
    mWorld = mParent ? mLocal * mParent->mWorld : mLocal;
    mWorldMatrix = mWorld.ToMatrix();
    MarkWorldSphereStale();
}

void BFXformObject::SetWorldRotation(const BFMatrix3& rotation)
{
    mWorld.rotation = rotation;
}

void BFXformObject::PropagateBounds()
{
    for (BFXformObject* node = this; node; node = node->mParent) {
        node->MarkWorldSphereStale();
    }
}
