#include "common/code/scene/nodes/BFOpaqueGroupNode.h"

#include "common/code/render/material/BFPCMaterialDesc.h"
#include "common/code/scene/nodes/BFModelNode.h"
#include "common/code/scene/nodes/BFNodeKind.h"
#include "common/code/scene/view/BFRenderer.h"

namespace {

const BFNodeKind kKind(kOpaqueGroupNode, BFNodeKind::MakeNew<BFOpaqueGroupNode>);

} // namespace

void BFOpaqueGroupNode::OnModelLoaded()
{
    BFModelNode* model = FindFirstModel(false);
    for (std::uint32_t i = 0; model && i < model->GetSubMeshCount(); ++i) {
        BFGeometry& part = *model->GetSubMesh(i);
        if (part.GetMaterial()) {
            BFPCMaterialDescEx desc;
            part.GetMaterial()->WriteToDesc(desc);
            desc.SetState(desc.kBlends, false);
            desc.mExtFlags &= ~std::uint32_t(desc.kHalfBright);
            part.SetMaterial(BFRenderer::Get()->FindOrCreateMaterial(desc).Get());
        }
    }
}

BFRef<BFGroupNode> BFOpaqueGroupNode::Copy()
{
    auto copy = BFRef<BFOpaqueGroupNode>::Take(new BFOpaqueGroupNode);
    copy->CopyGroup(*this);
    return copy;
}
