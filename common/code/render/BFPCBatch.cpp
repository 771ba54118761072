#include "common/code/render/BFPCBatch.h"

#include "common/code/render/material/BFPCPrimitive.h"
#include "common/code/scene/nodes/BFGeometryNode.h"
#include "common/code/scene/view/BFRenderer.h"

const BFSphere& BFPCBatch::GetWorldSphere() const
{
    return GetGeometry().GetWorldSphere();
}

void BFPCBatch::Draw(BFCamera& camera, int category)
{
    const BFPCPrimitive* const override = BFRenderer::Get()->GetMaterialOverride();
    const BFPCPrimitive* const material = GetGeometry().GetMaterial();
    if (material && Update(camera)) {
        (override ? override : material)->Draw(*this, category);
    }
}
