/*
 * Turns the fields of a map light into one or two light nodes and keeps these up to date.
 * CreateNodes chooses the node class and calls UpdateNodes, which loads the texture and configures
 * both nodes; a projecting light gets the common settings first and those of a projector on top.
 * SetEnabled and Animate change the existing nodes directly and skip null ones. ShineOn registers
 * just the first node and needs CreateNodes to have run.
 */
#include "common/code/scene/map/BFLight.h"

#include "common/code/core/BFRandom.h"
#include "common/code/scene/map/BFRoom.h"
#include "common/code/scene/view/BFRenderer.h"
#include "common/code/scene/view/BFSurfaceManager.h"

namespace {

constexpr float kEverywhere = 1000; // the radius of lights without a position
constexpr BFColor kBlack = {0, 0, 0, 1};

struct NodeKind {
    BFLightNode::Kind kind;
    bool isEverywhere, isTurned;
};
// Indexed by BFLight::Kind, so the rows must keep the order of the enum; the empty one keeps
// kHemispherical at its index. With isEverywhere the node's sphere has the radius kEverywhere
// instead of the light's range.
constexpr std::array<NodeKind, BFLight::kKindCount> kNodeKinds = {{
    {BFLightNode::kAmbient, true, false},
    {BFLightNode::kPoint, false, false},
    {BFLightNode::kDirectional, true, true},
    {BFLightNode::kPoint, false, false},
    {BFLightNode::kSpot, false, true},
    {BFLightNode::kSpot, false, true},
    {BFLightNode::kDirectional, true, true},
    {}, // kProjected: unused
    {BFLightNode::kSun, true, true},
}};

constexpr std::array<const char*, BFLight::kKindCount> kPrefixes = {
    "Ambient_", "A.Point_", "Directional_", "Point_",        "Spot_",
    "Sq.Spot_", "Sun_",     "Projected_",   "Hemispherical_"};

// A cube map is named after any of its faces.
BFSurfaceManager::Faces GetCubeFaces(std::string_view name)
{
    constexpr std::size_t kSuffix = 3; // "_fr"
    // For "sky_fr.bfb" this gives "sky_fr" and then "sky", from which the six names "sky_fr.bfb",
    // "sky_bk.bfb" and so on are made. A base of three characters or fewer is kept whole.
    std::string_view base = name.substr(0, name.rfind('.'));
    if (base.size() > kSuffix) {
        base.remove_suffix(kSuffix);
    }
    BFSurfaceManager::Faces faces;
    std::ranges::transform(std::array{"_fr", "_bk", "_rt", "_lf", "_up", "_dn"}, faces.begin(),
                           [&](const char* face) { return BFString(std::string(base) + face + ".bfb"); });
    return faces;
}

} // namespace

const char* BFLight::GetPrefix() const
{
    return kPrefixes[mKind];
}

void BFLight::CreateNodes()
{
    const auto create = [this] {
        // ConfigureNode casts by the same flag, so setting kProjectsTexture on a light that has
        // nodes needs CreateNodes again, not just UpdateNodes.
        return mFlags[kProjectsTexture] ? BFRef<BFLightNode>::Take(new BFProjectorNode)
                                        : BFRef<BFLightNode>::Take(new BFLightNode);
    };
    mNode = create();
    if (mFlags[kHasTwoNodes]) {
        mSecondNode = create();
    }
    UpdateNodes();
}

void BFLight::UpdateNodes()
{
    // Comes before the loop, as ConfigureProjector gives this one texture to both nodes.
    mTexture = mFlags[kProjectsTexture] ? LoadTexture() : BFRef<BFSurface>();
    for (BFLightNode* node : {mNode.Get(), mSecondNode.Get()}) {
        if (node) {
            ConfigureNode(*node);
        }
    }
}

void BFLight::ConfigureNode(BFLightNode& node) const
{
    node.mName = mName;
    node.mEnabled = mFlags[kEnabled];
    if (mKind != kProjected) {
        const NodeKind& kind = kNodeKinds[mKind];
        const bool isAmbient = mKind == kAmbient;
        node.mKind = kind.kind;
        // The colour and, below, the brightness go to either the ambient or the diffuse part. The
        // other part is black, so a light never adds to both.
        node.mAmbient = isAmbient ? mColour : kBlack;
        node.mDiffuse = isAmbient ? kBlack : mColour;
        node.mSpecular = mSpecularColour;
        node.mRange = isAmbient ? kEverywhere : mRange;
        (isAmbient ? node.mAmbientScale : node.mDiffuseScale) = mBrightness;
        node.mConeAngle = mConeAngle;
        node.mIsSquare = mKind == kSquareSpot;
        if (node.mIsSquare) {
            node.mWidth = 2 * mSquareHalfWidth;
            node.mHeight = 2 * mSquareHalfHeight;
        }
        node.SetPosition(mPosition);
        if (kind.isTurned) {
            node.SetOrientation(mOrientation);
        }
        node.SetLocalSphere({{}, kind.isEverywhere ? kEverywhere : mRange});
    }
    if (mFlags[kProjectsTexture]) {
        // Comes after the common settings, because its kind and sizes must replace those set
        // above.
        ConfigureProjector(static_cast<BFProjectorNode&>(node)); // see CreateNodes
    }
    node.UpdateTransform();
}

void BFLight::ConfigureProjector(BFProjectorNode& node) const
{
    node.mKind = BFLightNode::kProjected;
    node.mTexture = mTexture.Get();
    node.mCubeTexture = mTexture && mTexture->Has(BFSurface::kCube);
    node.mNear = 0.1f;
    node.mFar = mRange;
    node.mFieldOfView = GetConeRadians();
    node.mAspect = 1;
    switch (mKind) {
    case kPoint:
        node.mProjection = BFProjectorNode::kSpherical;
        node.mWidth = node.mHeight = 2 * mRange;
        break;
    case kDirectional:
        node.mProjection = BFProjectorNode::kOrthographic;
        node.mWidth = mSquareHalfWidth;
        node.mHeight = mSquareHalfHeight;
        break;
    case kSquareSpot:
        node.mProjection = BFProjectorNode::kPerspective;
        // Half sizes of 2 wide and 1 high give an aspect of 0.5 and a view of 4 by 2.
        node.mAspect = mSquareHalfHeight / mSquareHalfWidth;
        node.mWidth = 2 * mSquareHalfWidth;
        node.mHeight = 2 * mSquareHalfHeight;
        break;
    default:
        node.mProjection = BFProjectorNode::kPerspective;
        node.UpdateViewSize();
        break;
    }
}

BFRef<BFSurface> BFLight::LoadTexture() const
{
    BFRenderer* renderer = BFRenderer::Get();
    // Without a ready device the light stays without a texture until UpdateNodes runs again.
    if (!renderer || !renderer->IsDeviceReady()) {
        return {};
    }
    BFSurfaceManager& textures = renderer->GetSurfaceManager();
    BFRef<BFSurface> texture;
    if (mTextureName.View().ends_with(".bfb")) {
        texture = mFlags[kIsCube]
                      ? textures.GetCubeTexture(GetCubeFaces(mTextureName), BFPerformanceType::Level)
                      : textures.GetTexture(mTextureName, BFPerformanceType::Level);
    }
    // Also reached with a name that doesn't end in ".bfb", for which no load is tried.
    return texture ? texture : textures.GetDefaultTexture();
}

void BFLight::SetEnabled(bool on)
{
    mFlags[kEnabled] = on;
    for (BFLightNode* node : {mNode.Get(), mSecondNode.Get()}) {
        if (node) {
            node->mEnabled = on;
        }
    }
    for (const BFString& name : mMotion.names) { // nodes that only show while the light is on
        BFXformObject* const lamp = mHomeRoom && !name.IsEmpty() ? mHomeRoom->FindNode(name.View()) : nullptr;
        // A name that finds the room's whole model is ignored, or switching off the light would
        // hide the room.
        if (lamp && lamp != mHomeRoom->GetModel()) {
            lamp->SetHidden(!on);
        }
    }
}

void BFLight::ShineOn(BFSceneNode& node) const
{
    const std::vector<BFPassEntry>& entries = node.GetPassEntries();
    // The search keeps repeated calls from adding the light twice.
    if (std::ranges::find(entries, mNode.Get(), &BFPassEntry::light) == entries.end()) {
        node.AddPassEntry(*mNode, 0);
    }
}

void BFLight::Animate(float frameTime)
{
    float intensity = 1;
    if (mAnimation.kind == Animation::kBlinks || mAnimation.kind == Animation::kFades) {
        // The time left runs down until it is negative; then the phase flips and its length is
        // added to the remainder, so that the overshoot isn't lost. With -0.1 left and a new phase
        // of 1 second, 0.9 remains. A call flips the phase once at most, and the first one with a
        // positive frame time switches the light on.
        mTimeLeft -= frameTime;
        if (mTimeLeft < 0) {
            mIsLit = !mIsLit;
            mTimeLeft += mIsLit ? mAnimation.onTime : mAnimation.offTime;
            mTimeLeft +=
                BFRandom::GetShared().GetFloatInRange(0, mIsLit ? mAnimation.onRandom : mAnimation.offRandom);
        }
        float strength = mIsLit;
        if (mAnimation.kind == Animation::kFades) {
            const float left =
                mTimeLeft / std::max(mIsLit ? mAnimation.onTime : mAnimation.offTime, kBFTolerance);
            // The strength rises in the lit phase and falls in the other: with 0.5 of 2 seconds
            // left, it is 0.75 when lit and 0.25 when not. Random extra time can push `left` above
            // 1, hence the clamp; kBFTolerance avoids a division by zero.
            strength = std::clamp(mIsLit ? 1 - left : left, 0.0f, 1.0f);
        }
        // A minimum of 0.2 and a strength of 0.5 give 0.6. A steady light keeps 1.
        intensity = mAnimation.minimum + strength * (1 - mAnimation.minimum);
    }
    for (BFLightNode* node : {mNode.Get(), mSecondNode.Get()}) {
        // The flag guards the cast, so the animation only shows in lights that project a texture.
        if (node && mFlags[kProjectsTexture]) {
            static_cast<BFProjectorNode&>(*node).SetIntensityByte(intensity);
        }
    }
}
