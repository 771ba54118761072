/*
 * Helpers that work on the scene and its node trees from outside. Model searches flatten a tree
 * into a list first, and damaged nodes are followed along their chain of attached nodes to the
 * last one.
 */
#include "common/code/scene/SceneFunctions.h"

#include "common/code/render/BFPCPrimitive.h"
#include "common/code/scene/BFMapScene.h"

void DeleteMapObject(const Actor& actor)
{
    if (BFMapScene* scene = BFMapScene::Get()) {
        scene->DeleteActor(actor);
    }
}

void AddVerticesAbove(const BFPolygonalModelBase& model, float height, BFBox& box)
{
    // Height and box are in the frame of the stored positions. The box is not emptied first, so it
    // can grow over several models.
    for (const BFVector3& position : model.GetVertexPool()->positions) {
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

void CollectModels(BFXformObject& node, std::vector<BFModelNode*>& models)
{
    // A node that is neither group nor model adds nothing; the list keeps what it already held.
    if (BFGroupNode* group = node.AsGroup()) {
        group->CollectModels(models, true, false);
    } else if (BFModelNode* model = node.AsModel()) {
        models.push_back(model);
    }
}

bool IsSeeThrough(const BFGeometry& part)
{
    const BFPCPrimitive* material = part.GetMaterial();
    // A part without a material counts as opaque.
    return material && (material->Has(BFPCPrimitive::kBlends) || material->Has(BFPCPrimitive::kTestsAlpha));
}

bool HasBlendedSubmesh(BFXformObject& node)
{
    std::vector<BFModelNode*> models;
    CollectModels(node, models);
    // Stops at the first see-through part; a tree without models gives false.
    return std::ranges::any_of(models, [](const BFModelNode* model) {
        for (std::uint32_t i = 0; i < model->GetSubMeshCount(); ++i) {
            if (IsSeeThrough(*model->GetSubMesh(i))) {
                return true;
            }
        }
        return false;
    });
}

BFGroupNode& GetLastSuccessor(BFGroupNode& node)
{
    BFGroupNode* last = &node;
    // The chain must end somewhere; a node with nothing attached is its own last successor.
    while (last->GetAttachedNode()) {
        last = last->GetAttachedNode();
    }
    return *last;
}

void FollowSuccessor(BFGroupNode& node)
{
    BFGroupNode& last = GetLastSuccessor(node);
    // Nothing happens when the node has no successor or no parent. With A followed by B and C, C
    // takes A's place and B is skipped.
    if (BFXformObject* parent = &last == &node ? nullptr : node.GetParent()) {
        parent->AsGroup()->ReplaceChild(node, &last);
    }
}
