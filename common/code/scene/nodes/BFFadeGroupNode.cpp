/*
 * Draws a card whose opacity grows with the distance between the eye and the group. Loading reads
 * the limits, and OnModelLoaded then gives the card's front piece a blended material with a batch
 * key. ComputeWorld keeps the plane of the card, which Draw uses to skip it from behind. Draw sets
 * the opacity again each time, so the colour left in the card belongs to the last camera that drew
 * it.
 */
#include "common/code/scene/nodes/BFFadeGroupNode.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/render/material/BFPCMaterialDesc.h"
#include "common/code/scene/nodes/BFModelNode.h"
#include "common/code/scene/nodes/BFNodeKind.h"
#include "common/code/scene/view/BFCamera.h"
#include "common/code/scene/view/BFRenderer.h"

namespace {

const BFNodeKind kKind(kFadeGroupNode, BFNodeKind::MakeNew<BFFadeGroupNode>);

} // namespace

bool BFFadeGroupNode::LoadPOB(std::istream& in, std::uint32_t fileVersion, std::uint32_t version)
{
    if (!BFGroupNode::LoadPOB(in, fileVersion, version)) {
        return false;
    }
    ReadBytes(in, mSettings.maxAlpha);
    ReadBytes(in, mSettings.start);
    ReadBytes(in, mSettings.range);
    return bool(in);
}

void BFFadeGroupNode::OnModelLoaded()
{
    BFModelNode* card = FindFirstModel(false);
    // Draw needs both pieces as well, so a card with fewer than two stays as loaded and is not
    // drawn.
    if (!card || card->GetSubMeshCount() < 2 || !card->GetSubMesh(0)->GetMaterial()) {
        return;
    }
    BFGeometry& front = *card->GetSubMesh(0);
    BFPCMaterialDescEx desc;
    front.GetMaterial()->WriteToDesc(desc);
    desc.SetBlend(desc.kSrcAlpha, desc.kInvSrcAlpha);
    desc.SetDepthState(true, desc.kDepthLessEqual, false, 0);
    card->SetSubMeshColour(1, {1, 1, 1, 0});
    mSettings.key = desc.mMaterial.mHighlight;
    mSettings.key.bytes[0] = 1;
    // The material and mSettings hold the same key, which Draw later hands to CollectPart.
    desc.mMaterial.mHighlight = mSettings.key;
    front.SetMaterial(BFRenderer::Get()->FindOrCreateMaterial(desc).Get());
    card->RefreshMaterial();
}

BFRef<BFGroupNode> BFFadeGroupNode::Copy()
{
    auto copy = BFRef<BFFadeGroupNode>::Take(new BFFadeGroupNode);
    copy->CopyGroup(*this);
    copy->mSettings = mSettings;
    return copy;
}

void BFFadeGroupNode::ComputeWorld()
{
    // Must come first, because the plane below is built from the card's new world transform.
    BFGroupNode::ComputeWorld();
    BFModelNode* card = FindFirstModel(false);
    if (card && card->GetSubMeshCount() > 0) {
        const BFTransform& world = card->GetWorld();
        // The second and third corners are swapped, which turns the plane to face the other way
        // from the triangle's winding.
        const BFTriangle triangle = card->GetTriangle(0, 0);
        mFacing = {world.TransformPoint(triangle.a), world.TransformPoint(triangle.c),
                   world.TransformPoint(triangle.b)};
    }
}

void BFFadeGroupNode::Draw(BFCamera& camera, int category)
{
    const BFVector3 eye = camera.GetSceneEye();
    if (IsHidden() || !camera.mSortedDraw || mFacing.GetDistance(eye) <= 0) {
        return;
    }
    BFModelNode* card = FindFirstModel(false);
    if (!card || card->GetSubMeshCount() < 2) {
        return;
    }
    const float beyond = std::max(BFVector3::Distance(eye, GetWorld().position) - mSettings.start, 0.0f);
    // With start 1, range 10 and maxAlpha 128, a distance of 6 gives 5 / 10 = 0.5 and an alpha of
    // 64 / 255. A range of 0 takes the other branch, so nothing is divided by zero.
    const float density = beyond < mSettings.range ? beyond / mSettings.range : 1;
    BFColor colour;
    colour.SetFromARGB(mSettings.key.colour);
    colour.alpha = std::round(density * float(mSettings.maxAlpha)) / 255;
    card->SetSubMeshColour(0, colour);
    camera.DrawThroughListener(*card->GetSubMesh(0), *card, category);
    camera.CollectPart(*card->GetSubMesh(0), card->GetSubMesh(1), *card, mSettings.key, category);
}
