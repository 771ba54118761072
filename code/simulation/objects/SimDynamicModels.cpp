// Reads the properties of an object from the text of its model.
#include "code/simulation/objects/ModelProperties.h"
#include "code/simulation/objects/SimDynamic.h"
#include "code/simulation/objects/SurfaceMaterials.h"
#include "common/code/scene/nodes/BFGeometryNode.h"
#include "common/code/simcore/BFFilterWord.h"

#include <algorithm>
#include <array>

namespace {

constexpr std::array<std::string_view, 5> kCategoryNames = {"light", "medium", "heavy", "extraheavy",
                                                            "indestructible"};
constexpr std::array<std::int8_t, 5> kHitPoints = {1, 24, 40, 60, 100};

float GetSizeFactor(const BFBox& box)
{
    constexpr float kLeast = 0.05f;
    const BFVector3 size = box.max - box.min;
    const float mean = (size.x + size.y + size.z) / 3;
    return std::max(kLeast, mean * mean);
}

} // namespace

void SimDynamic::AddState(BFGroupNode& node)
{
    if (!mStates.empty()) { // all states share the transform of the first one
        node.SetLocal(mStates[0].mNode->GetLocal());
        node.UpdateTransform();
    }
    SimDamageState state;
    state.mNode = &node;
    const ModelProperties text(node);
    state.mCollisionSubGroup = std::uint16_t(text.FindInt("collisionSubGroup=").value_or(0));
    state.mBox = node.GetChildrenBoundingBox(false, true);
    state.mSizeFactor = GetSizeFactor(state.mBox);
    mSoundKind = text.FindInt("objectDType=").value_or(mSoundKind);
    SetFlag(kHasOwnLight, HasFlag(kHasOwnLight) || node.HasDrawClassThree());
    SetFlag(kChangesShape, HasFlag(kChangesShape) || node.HasSkinnedModel(true));
    mStates.push_back(std::move(state));
}

bool SimDynamic::InitializeModels()
{
    BFGroupNode* const first = mNode->AsGroup();
    if (!first) {
        return false;
    }
    for (BFGroupNode* node = first; node; node = node->GetAttachedNode()) {
        AddState(*node);
    }
    mBox = mStates[0].mBox;
    mFirstPlace = first->GetLocal();
    PoseNode(0);

    const ModelProperties text(*first);
    if (const auto word = text.Find("penetrationType=")) {
        mMaterial = ReadMaterial(*word);
    }
    if (const auto word = text.Find("destroycatagory=")) {
        const auto name = std::ranges::find(kCategoryNames, *word);
        mCategory = name == kCategoryNames.end() ? mCategory : std::uint32_t(name - kCategoryNames.begin());
    } else {
        mCategory = GetUsualCategory();
    }
    ApplyDestroyCategory();
    mCategories |= text.Has("lostransparent") ? kLetsLooksThrough : 0u;
    ReadDebris(text, *first);
    if (const auto file = text.Find("specialfx="); file && file->ends_with("anm")) {
        mDestructionAnimation = *file;
        SetFlag(kPlaysDestruction, true);
    }
    SetFlag(kStartsAnimating, text.Has("startsanimating"));
    SetFlag(kEndsDisabled, text.Has("endsdisabled"));
    ReadAnimationLength();
    if (text.Has("startsdisabled")) {
        SetFlag(kStartsDisabled, true);
        LeaveWorld();
    }
    return true;
}

std::uint32_t SimDynamic::ReadMaterial(std::string_view word) const
{
    return MaterialFromWord(word, false);
}

void SimDynamic::ReadDebris(const ModelProperties& text, BFGroupNode& node)
{
    mDebrisCount = std::uint16_t(std::max(text.FindInt("dcount=").value_or(0), 0));
    for (std::size_t i = 0; const auto model = text.Find("debris=", i); ++i) {
        mDebris.push_back({BFString(*model)});
    }
    mDebrisBox = mStates[0].mBox;
    const std::vector<BFHelperPoint*> field = FindHelperPoints(node, "fragmentfield");
    if (field.size() == 2) {
        mDebrisBox.SetFromPoints(field[0]->position, field[1]->position);
    }
    if (const std::vector<BFHelperPoint*> force = FindHelperPoints(node, "fragmentforce"); !force.empty()) {
        mFragmentOrigin = force[0]->position;
        const std::vector<float> numbers = ReadNumbersInBrackets(force[0]->name);
        mFragmentForce = numbers.empty() ? 0 : numbers[0];
    }
    mShatters = text.Find("generalfx=") == "triangleshatter";
}

void SimDynamic::ApplyDestroyCategory()
{
    mHitPoints = kHitPoints[std::min<std::size_t>(mCategory, kIndestructible)];
}
