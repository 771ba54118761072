/*
 * Captures the state needed to draw a piece of geometry later, and restores it when drawing. The
 * matrix and fade are copied, but geometry and node are only pointed to and must outlive the
 * instance. A renderer must exist for both steps.
 */
#include "common/code/scene/view/BFDrawInstance.h"

#include "common/code/scene/geometry/BFDeviceData.h"
#include "common/code/scene/nodes/BFXformObject.h"
#include "common/code/scene/view/BFRenderer.h"

BFDrawInstance::BFDrawInstance(BFSceneNode& geometry, BFXformObject& node, int category)
    : mWorld(node.GetWorldMatrix()), mGeometry(&geometry), mNode(&node), mCategory(category),
      mFade(BFRenderer::Get()->GetDrawFade())
{
}

void BFDrawInstance::Draw(BFCamera& camera) const
{
    BFRenderer& renderer = *BFRenderer::Get();
    renderer.SetWorldMatrix(mWorld);
    renderer.SetCurrentNode(mNode);
    renderer.SetDrawFade(mFade);
    if (mNode->IsShared()) { // it may have been drawn elsewhere since
        const BFSphere& local = mGeometry->GetLocalSphere();
        // The length of one row is the scale only if it is uniform: a row (0, 2, 0) doubles the
        // radius.
        const float scale = FastSqrt(mWorld.r0.XYZ().LengthSquared());
        mGeometry->SetWorldSphere({mWorld.TransformPoint(local.center), scale * local.radius});
    }
    if (BFDeviceData* data = mGeometry->GetDeviceData()) {
        data->DrawQueued(camera, mCategory);
    } else {
        mGeometry->DrawImmediate(camera, mCategory);
    }
    renderer.SetDrawFade(1);
}
