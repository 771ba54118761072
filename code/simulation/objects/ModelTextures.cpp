#include "code/simulation/objects/ModelTextures.h"

#include "common/code/render/material/BFPCMaterialDesc.h"
#include "common/code/scene/nodes/BFGroupNode.h"
#include "common/code/scene/nodes/BFModelNode.h"
#include "common/code/scene/view/BFRenderer.h"
#include "common/code/scene/view/BFSurfaceManager.h"

std::vector<ModelTexture> CollectTextures(BFGroupNode& model)
{
    std::vector<BFModelNode*> models;
    model.CollectModels(models, true, false);
    std::vector<ModelTexture> found;
    for (BFModelNode* const each : models) {
        for (std::uint32_t i = 0; i < each->GetSubMeshCount(); ++i) {
            BFGeometry& part = *each->GetSubMesh(i);
            BFSurface* const texture = part.GetMaterial() ? part.GetMaterial()->GetPrimaryTexture() : nullptr;
            if (texture) {
                found.push_back({&part, texture});
            }
        }
    }
    return found;
}

void SetTexture(BFGeometry& part, BFSurface& texture)
{
    BFPCMaterialDescEx look;
    part.GetMaterial()->WriteToDesc(look);
    look.mPrimaryTexture.surface = &texture;
    part.SetMaterial(BFRenderer::Get()->FindOrCreateMaterial(look).Get());
    part.RefreshMaterial();
}

BFRef<BFSurface> LoadTexture(const char* file)
{
    const BFRenderer* const renderer = BFRenderer::Get();
    return renderer ? renderer->GetSurfaceManager().GetTexture(file, BFPerformanceType::Level)
                    : BFRef<BFSurface>();
}
