#include "common/code/scene/map/SceneFunctions.h"

#include "common/code/core/BFRandom.h"
#include "common/code/render/material/BFPCMaterialDesc.h"
#include "common/code/scene/loaders/BFModelManager.h"
#include "common/code/scene/map/BFMapScene.h"
#include "common/code/scene/nodes/BFProjectorNode.h"
#include "common/code/scene/view/BFRenderer.h"

void DeleteMapObject(const Actor& actor)
{
    if (BFMapScene* scene = BFMapScene::Get()) {
        scene->DeleteActor(actor);
    }
}

void ClearRoomChildren(BFRoom& room)
{
    room.GetDynamicChildren().ReleaseAllChildren();
}

std::span<const BFVector3> GetModelVertices(const BFPolygonalModelBase& model)
{
    return model.GetVertexPool()->positions;
}

void AddVerticesAbove(const BFPolygonalModelBase& model, float height, BFBox& box)
{
    for (const BFVector3& position : GetModelVertices(model)) {
        if (position.z >= height) {
            box.AddPoint(position);
        }
    }
}

void SetGroupChildPosition(BFGroupNode& group, std::size_t index, const BFVector3& position)
{
    if (index < group.GetChildren().size()) {
        group.GetChildren()[index]->SetPosition(position);
    }
}

BFGroupNode* GetGroupChild(const BFGroupNode& group, std::size_t index)
{
    return index < group.GetChildren().size() ? group.GetChildren()[index]->AsGroup() : nullptr;
}

void CollectModels(BFXformObject& node, std::vector<BFModelNode*>& models)
{
    if (BFGroupNode* group = node.AsGroup()) {
        group->CollectModels(models, true, false);
    } else if (BFModelNode* model = node.AsModel()) {
        models.push_back(model);
    }
}

void CollectReceivers(const Actor& thing, const BFProjectorNode& projector,
                      std::vector<BFPolygonalModelBase*>& receivers)
{
    if (!thing.mNode || !thing.mNode->IsGroup() || thing.mNode->IsHidden() ||
        projector.IsSphereCulled(thing.GetBoundingSphere())) {
        return;
    }
    std::vector<BFModelNode*> models;
    CollectModels(*thing.mNode, models);
    for (BFModelNode* const model : models) {
        auto* const solid = dynamic_cast<BFPolygonalModelBase*>(model);
        if (solid && solid->GetCode() != BFModelNode::kSkinned) { // skinned vertices are in the bind pose
            receivers.push_back(solid);
        }
    }
}

BFModelNode* FindFirstMatchingGeometry(BFXformObject& node,
                                       const std::function<bool(const BFModelNode&)>& matches)
{
    std::vector<BFModelNode*> models;
    CollectModels(node, models);
    const auto found =
        std::ranges::find_if(models, [&](const BFModelNode* model) { return matches(*model); });
    return found == models.end() ? nullptr : *found;
}

bool IsSeeThrough(const BFGeometry& part)
{
    const BFPCPrimitive* material = part.GetMaterial();
    return material && (material->Has(BFPCPrimitive::kBlends) || material->Has(BFPCPrimitive::kTestsAlpha));
}

bool HasBlendedSubmesh(BFXformObject& node)
{
    std::vector<BFModelNode*> models;
    CollectModels(node, models);
    return std::ranges::any_of(models, [](const BFModelNode* model) {
        for (std::uint32_t i = 0; i < model->GetSubMeshCount(); ++i) {
            if (IsSeeThrough(*model->GetSubMesh(i))) {
                return true;
            }
        }
        return false;
    });
}

void AddDebugMarkerModel(BFGroupNode& group)
{
    constexpr float kHalfSize = 0.5f;
    const BFRef<BFModelNode> model = BFModelManager::Get().CreateModel(BFModelNode::kIndexed);
    static_cast<BFPolygonalModelBase&>(*model).BuildCube(kHalfSize);
    BFRandom& random = BFRandom::GetShared();
    model->ApplyToAllSubMeshes({random.GetFloat(), random.GetFloat(), random.GetFloat(), 0.5f});
    if (BFRenderer* renderer = BFRenderer::Get()) {
        BFPCMaterialDescEx desc;
        desc.SetBlend(BFPCMaterialDesc::kSrcAlpha, BFPCMaterialDesc::kInvSrcAlpha);
        desc.SetAlphaTest(true, BFPCMaterialDesc::kGreaterEqual, 0);
        desc.SetDepthState(true, BFPCMaterialDesc::kDepthLessEqual, false, 0);
        model->GetSubMesh(0)->SetMaterial(renderer->FindOrCreateMaterial(desc).Get());
    }
    model->ComputeLocalSphere();
    model->RefreshNoHook();
    group.AddChild(model);
}

BFGroupNode& GetLastSuccessor(BFGroupNode& node)
{
    BFGroupNode* last = &node;
    while (last->GetAttachedNode()) {
        last = last->GetAttachedNode();
    }
    return *last;
}

void FollowSuccessor(BFGroupNode& node)
{
    BFGroupNode& last = GetLastSuccessor(node);
    if (BFXformObject* parent = &last == &node ? nullptr : node.GetParent()) {
        parent->AsGroup()->ReplaceChild(node, &last);
    }
}
