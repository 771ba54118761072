#include "common/code/scene/map/BFSky.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFRandom.h"
#include "common/code/scene/geometry/BFPolygonalModelBase.h"
#include "common/code/scene/loaders/POBLoader.h"
#include "common/code/scene/view/BFRenderer.h"
#include "common/code/scene/view/BFSceneCamera.h"
#include "common/code/scene/view/OverlayMaterial.h"

#include <cstdlib>
#include <ranges>
#include <span>
#include <utility>

namespace {

// Reads the parameters in square brackets of a name, such as "sun[0.5][glow.bfb]".
class NameParameters {
public:
    explicit NameParameters(std::string_view name) : mRest(name) {}

    void Read(BFString& text) // a missing parameter leaves the value unchanged, here and below
    {
        if (const std::optional<std::string_view> field = Next()) {
            text = std::string(*field);
        }
    }
    void Read(float& value, float unit = 1)
    {
        if (const std::optional<std::string_view> field = Next()) {
            value = std::strtof(std::string(*field).c_str(), nullptr) * unit;
        }
    }
    void Read(bool& value)
    {
        float number = value;
        Read(number);
        value = number == 1;
    }
    void Read(BFColor& colour)
    {
        for (float* part : {&colour.red, &colour.green, &colour.blue}) {
            Read(*part, 1.0f / 255);
        }
    }

private:
    std::optional<std::string_view> Next()
    {
        const std::size_t start = mRest.find('[');
        const std::size_t end = start == mRest.npos ? mRest.npos : mRest.find(']', start);
        if (end == mRest.npos) {
            return std::nullopt;
        }
        const std::string_view field = mRest.substr(start + 1, end - start - 1);
        mRest.remove_prefix(end + 1);
        return field;
    }

    std::string_view mRest;
};

// A group with a model, or the model itself.
BFXformObject* FindNode(BFGroupNode& root, std::string_view name)
{
    if (BFGroupNode* group = root.FindGroupByPrefix(name)) {
        return group;
    }
    return root.FindModelByPrefix(name);
}

BFModelNode* GetModel(BFXformObject* node)
{
    BFGroupNode* group = node ? node->AsGroup() : nullptr;
    return group ? group->FindFirstModel(true) : node ? node->AsModel() : nullptr;
}

} // namespace

BFRef<BFModelNode> BFSky::CreateQuad(const BFVector2& from, const BFVector2& to, Plane plane,
                                     const BFString& texture, const BFColor& colour)
{
    const auto place = [plane](float a, float b) {
        return plane == kAcrossX   ? BFVector3{0, a, b}
               : plane == kAcrossY ? BFVector3{a, 0, b}
                                   : BFVector3{a, b, 0};
    };
    auto model = BFRef<BFPolygonalModelBase>::Take(new BFPolygonalModelBase);
    const BFRef<BFGeometry> part = model->NewGeometry();
    part->SetVertexCount(4);
    part->SetFaceCount(2);
    part->SetTextureSetCount(1);
    model->AddSubMesh(part);
    model->GetPositions() = {place(from.x, from.y), place(to.x, from.y), place(from.x, to.y),
                             place(to.x, to.y)};
    model->SetTriangle(0, 0, {0, 1, 2}, {0, 1, 2});
    model->SetTriangle(0, 1, {2, 1, 3}, {2, 1, 3});
    const std::array<BFVector2, 4> coordinates = {{{0, 1}, {1, 1}, {0, 0}, {1, 0}}};
    for (std::uint32_t i = 0; i < coordinates.size(); ++i) {
        part->SetVertexUV(i, coordinates[i]);
    }
    part->SetColor(colour);
    part->SetMaterial(CreateOverlayMaterial(texture, false).Get());
    model->ComputeLocalSphere();
    model->RefreshNoHook();
    return model;
}

BFQuaternion BFSky::FaceCentre(const BFVector3& position)
{
    const BFVector3 level = BFVector3{-position.x, -position.y, 0}.GetNormalized();
    if (level.IsZero()) { // straight above
        return BFQuaternion().SetFromTwoVectors({1, 0, 0}, (-position).GetNormalized());
    }
    return BFQuaternion().SetFromTwoVectors(level, (-position).GetNormalized()) *
           BFQuaternion().SetFromTwoVectors({1, 0, 0}, level);
}

bool BFSky::Initialize(const BFString& fileName)
{
    const BFRef<BFGroupNode> model = POBLoader().Load(fileName, false, BFPerformanceType::Level);
    if (!model || !Build(model)) {
        BFErrorRecord("BFSky::Initialize") << "BFSky: Couldn't load file [" << fileName << "]\n";
        return false;
    }
    return true;
}

bool BFSky::Build(const BFRef<BFGroupNode>& model)
{
    mModel = model;
    AddChild(mModel);
    UpdateTransform();
    mDome = FindNode(*model, "<skybox>");
    BFModelNode* dome = GetModel(mDome.Get());
    if (!dome) {
        return false;
    }
    IgnoreDepth(*dome);
    const BFString& name = mDome->IsGroup() ? mDome->AsGroup()->GetName() : dome->GetName();
    if (!name.Contains("<vc>")) { // "<vc>" keeps the dome's vertex colours
        dome->ApplyToAllSubMeshes({});
    }
    mClouds = FindNode(*model, "<cloudlayer>");
    if (BFModelNode* clouds = GetModel(mClouds.Get())) {
        IgnoreDepth(*clouds);
    }
    const auto isAt = [](std::string_view what) {
        return [what](const BFHelperPoint& point) { return point.name.View().starts_with(what); };
    };
    const auto place = [dome](const BFHelperPoint& point) {
        return dome->GetWorld().TransformPoint(point.position);
    };
    const std::span<const BFHelperPoint> points = dome->GetHelperPoints();
    for (const auto& [body, what] : {std::pair(kSun, "sun"), {kMoon, "moon"}}) { // a sun outshines the moon
        const auto point = std::ranges::find_if(points, isAt(what));
        if (mBody == kNoBody && point != points.end()) {
            mBody = body;
            BuildBody(*point, place(*point));
        }
    }
    for (const BFHelperPoint& point : points | std::views::filter(isAt("lightning"))) {
        AddLightning(point, place(point));
    }
    if (!mDefinitions.empty()) {
        mLightning.CreateQuads(*mModel);
    }
    if (BFRenderer* renderer = BFRenderer::Get()) {
        renderer->SetClearColor(0xFF0F0F0F);
    }
    return true;
}

void BFSky::BuildBody(const BFHelperPoint& point, const BFVector3& position)
{
    float size = 0.5f;
    BFString glow = "glow.bfb", disc = "sun.bfb";
    NameParameters parameters(point.name);
    parameters.Read(size);
    parameters.Read(glow);
    parameters.Read(disc);
    parameters.Read(mBodyColour);
    mSunDirection = position.GetNormalized();
    const auto create = [&](float half, const BFString& texture) {
        BFRef<BFModelNode> quad = CreateQuad({-half, -half}, {half, half}, kAcrossX, texture, mBodyColour);
        quad->SetPosition(position);
        quad->SetOrientation(FaceCentre(position));
        mModel->AddChild(quad);
        quad->UpdateTransform();
        return quad;
    };
    mGlow = create(size, glow);
    mDisc = create(2 * size, disc);
    if (mBody == kSun) {
        mFlare = create(6 * size, "lensflare.bfb");
    }
}

void BFSky::AddLightning(const BFHelperPoint& point, const BFVector3& position)
{
    BFSkyLightning::Definition& definition = mDefinitions.emplace_back();
    definition.direction = position;
    NameParameters parameters(point.name);
    parameters.Read(definition.withBolt);
    parameters.Read(definition.behindClouds);
    parameters.Read(definition.flashScale);
    parameters.Read(definition.boltScale);
    parameters.Read(definition.spread, kBFPi / 180);
    parameters.Read(definition.peak);
    parameters.Read(definition.colour);
}

bool BFSky::ReadBinary(std::istream& in)
{
    for (float* value : {&mFlareTarget, &mFlares[0].intensity, &mFlares[0].target, &mFlareRoll}) {
        ReadBytes(in, *value);
    }
    return bool(in);
}

bool BFSky::WriteBinary(std::ostream& out)
{
    for (const float value : {mFlareTarget, mFlares[0].intensity, mFlares[0].target, mFlareRoll}) {
        WriteBytes(out, value);
    }
    return bool(out);
}

void BFSky::SetSunOcclusion(float occlusion, bool atOnce, std::size_t player)
{
    mFlares[player].occlusion = occlusion;
    mFlares[player].jumps = atOnce;
}

float BFSky::Strike(int kind, int definition)
{
    if (!mLightning.HasQuads()) { // the sky file may define no lightning
        mLightning.CreateQuads(*mModel);
    }
    const int count = int(mDefinitions.size());
    if (count == 0) {
        return mLightning.Strike(kind, {});
    }
    if (definition < 0 || definition >= count) {
        definition = BFRandom::GetShared().GetIntInRange(0, count - 1);
    }
    return mLightning.Strike(kind, mDefinitions[std::size_t(definition)]);
}

void BFSky::Update(float frameTime)
{
    constexpr float kStrikePeriod = 10;
    if (mFlare) {
        UpdateFlare(frameTime);
    }
    if (mLightning.HasQuads()) {
        mLightning.Update(frameTime);
        if (mHasLightning && !mDefinitions.empty() && mLightning.GetTime() >= mNextStrike) {
            Strike(BFRandom::GetShared().GetBool(), -1);
            mNextStrike = mLightning.GetTime() + kStrikePeriod;
        }
    }
}

void BFSky::UpdateFlare(float frameTime)
{
    constexpr float kSpeed = 2, kTurn = 5.5f * kBFPi / 180; // per second
    for (Flare& flare : mFlares) {
        flare.target = std::min(mFlareTarget, 1 - flare.occlusion);
        const float change = flare.target - flare.intensity;
        if (!IsNearlyZero(change)) {
            const float most = flare.jumps ? std::abs(change) : kSpeed * std::max(frameTime, 0.0f);
            flare.intensity = std::clamp(flare.intensity + std::clamp(change, -most, most), 0.0f, 1.0f);
            flare.jumps = false;
        }
    }
    mFlareRoll = WrapAngle(mFlareRoll + kTurn * frameTime);
    mFlare->SetOrientation(BFQuaternion().SetFromTwoVectors({1, 0, 0}, -mSunDirection) *
                           BFQuaternion().SetFromAxisAngle({1, 0, 0}, mFlareRoll));
    mFlare->UpdateTransform();
}

void BFSky::DrawSky(BFSceneCamera& camera, int category)
{
    BFRenderer& renderer = *BFRenderer::Get();
    const std::optional<BFPlane> clipPlane = renderer.GetClipPlane();
    const float nearDistance = camera.mNear;
    const bool sorts = std::exchange(camera.mSortedDraw, false); // the layers must keep their order
    const bool hasFog = renderer.IsFogOn();
    renderer.FogOff();
    renderer.SetClipPlane(std::nullopt);
    renderer.SetBehindAll(true);
    camera.mNear = std::min(nearDistance, 0.1f); // the sky is small and close to the eye
    camera.UpdateMatrices();
    camera.Apply();
    SetPosition(camera.GetSceneEye());
    UpdateTransform();

    const auto draw = [&](BFXformObject* node) {
        if (!node) {
            return;
        }
        if (node->IsShared()) {
            node->PlaceShared(*mModel);
        }
        node->Draw(camera, category);
    };
    draw(mDome.Get());
    draw(mGlow.Get());
    mLightning.Draw(camera, category, true);
    draw(mClouds.Get());
    draw(mDisc.Get());
    mLightning.Draw(camera, category, false);

    camera.mNear = nearDistance;
    camera.mSortedDraw = sorts;
    renderer.SetBehindAll(false);
    renderer.SetClipPlane(clipPlane);
    camera.UpdateMatrices();
    camera.Apply();
    if (hasFog) {
        renderer.FogOn();
    }
}

void BFSky::DrawLensFlare(BFSceneCamera& camera, int category)
{
    const float intensity = GetFlareIntensity(camera.mPlayer);
    if (!mFlare || intensity == 0) {
        return;
    }
    if (std::exchange(mShownIntensity, intensity) != intensity) {
        mFlare->ApplyToAllSubMeshes(mBodyColour.Scale(intensity));
    }
    mFlare->Draw(camera, category);
}
