/*
 * Gives the parts of a model a second look and switches between the two. BuildVariants makes one
 * entry per part, in the same order, and ToggleVariants exchanges each entry with its part, so the
 * entries hold whichever look is not shown. Brightness and glow for the second look are parsed
 * from the property text of the part's material. The list of parts must not change between
 * building and toggling, since both lists are matched by index.
 */
#include "common/code/render/material/BFPCPrimitive.h"
#include "common/code/scene/nodes/BFModelNode.h"
#include "common/code/scene/view/BFRenderer.h"

#include <charconv>

namespace {

// Reads a number and skips the text up to and including `mark`. Returns nothing if there is no mark.
std::optional<float> ReadNumber(std::string_view& text, char mark)
{
    const std::size_t end = text.find(mark);
    if (end == std::string_view::npos) {
        return std::nullopt;
    }
    // The start is capped at the mark so that an empty field doesn't take the number after it.
    // Parsing then fails at once and leaves 0: " ,34" gives 0 and keeps "34".
    const std::string_view number = text.substr(std::min(text.find_first_not_of(" (,"), end), end);
    text.remove_prefix(end + 1);
    float value = 0;
    std::from_chars(number.data(), number.data() + number.size(), value);
    return value;
}

std::uint8_t ToByte(float value) // full strength if out of range
{
    // Fractions are cut off. Both -1 and 300 give 255.
    return value >= 0 && value <= 255 ? std::uint8_t(value) : std::uint8_t(255);
}

// Format: si(brightness), from 0 to 255.
std::optional<BFColor> ParseBrightness(std::string_view text)
{
    const std::size_t start = text.find("si(");
    if (start == std::string_view::npos) {
        return std::nullopt;
    }
    text.remove_prefix(start + 3);
    const std::optional<float> number = ReadNumber(text, ')');
    if (!number) {
        return std::nullopt;
    }
    // For example, si(51) gives 0.2 for red, green and blue.
    const float value = std::max(0.0f, std::min(1.0f, *number / 255));
    return BFColor{value, value, value, 1};
}

// Format: glow(red,green,blue,on)power)strength)
void ParseGlow(std::string_view text, BFBatchKey& key)
{
    const std::size_t start = text.find("glow(");
    if (start == std::string_view::npos) {
        return;
    }
    text.remove_prefix(start + 5);
    // The values are gathered first, so text that breaks off halfway leaves the key untouched.
    std::array<float, 6> values{};
    for (std::size_t i = 0; i < values.size(); ++i) {
        // Commas end the three colours and brackets the rest: glow(255,128,0,1)2)0.5) gives colour
        // 0xFFFF8000, strength 0.5 and bytes 0, 1, 2.
        const std::optional<float> value = ReadNumber(text, i < 3 ? ',' : ')');
        if (!value) {
            return;
        }
        values[i] = *value;
    }
    const auto [red, green, blue, on, power, strength] = values;
    if (on != 0) {
        key.colour = 0xFF000000 | std::uint32_t(ToByte(red) << 16 | ToByte(green) << 8 | ToByte(blue));
        key.strength = strength;
        key.bytes = {0, ToByte(on), ToByte(power)};
    }
}

} // namespace

void BFModelNode::BuildVariants()
{
    mVariants.clear();
    for (const BFRef<BFGeometry>& part : mSubMeshes) {
        // Parts without a second look get an empty entry, which keeps the indices equal.
        mVariants.push_back(BuildVariant(*part));
    }
    mAreVariantsActive = false;
}

BFModelNode::Variant BFModelNode::BuildVariant(const BFGeometry& part)
{
    BFPCPrimitive* material = part.GetMaterial();
    if (part.GetDrawGroup() == kPlainDrawGroup) {
        return {};
    }
    if (material && material->HasDarkmap()) {
        // Such a part keeps its geometry and only exchanges materials. Until SetVariantMaterial
        // supplies another one, toggling changes nothing visible.
        return {nullptr, material};
    }
    Variant variant = {part.Copy(kShareAllButColours), nullptr};
    AdoptSubMesh(*variant.geometry);
    if (material && material->GetPrimaryTexture()) {
        const BFString* text = material->GetPropertyText();
        std::optional<BFColor> colour;
        // Edits go to a copy, so the material of the ordinary look keeps its highlight.
        BFMaterialProperties properties = material->GetProperties();
        if (text) {
            colour = ParseBrightness(*text);
            ParseGlow(*text, properties.mHighlight);
        } else {
            properties.mHighlight = {};
        }
        // Replaces the material if it has either the colour flag or a text, but not both. With the
        // flag alone, the new one gets no colour and a default highlight.
        if (material->Has(BFPCPrimitive::kHasColour) != (text != nullptr)) { // else both look the same
            variant.geometry->SetMaterial(
                BFRenderer::Get()->ShareMaterial(*material, colour, properties).Get());
        }
    }
    variant.geometry->RefreshMaterial();
    return variant;
}

BFPCPrimitive* BFModelNode::GetVariantMaterial(std::uint32_t index) const
{
    const auto& [geometry, material] = mVariants[index];
    // A material set on the entry takes precedence over that of its geometry; an empty entry gives
    // null.
    return material || !geometry ? material.Get() : geometry->GetMaterial();
}

void BFModelNode::SetVariantMaterial(std::uint32_t index, const BFRef<BFPCPrimitive>& material)
{
    mVariants[index].material = material;
}

void BFModelNode::ToggleVariants()
{
    for (std::size_t i = 0; i < mVariants.size(); ++i) {
        BFRef<BFGeometry>& part = mSubMeshes[i];
        auto& [geometry, material] = mVariants[i];
        if (geometry) {
            // The hidden geometry may have missed changes to the part, so it takes over the sphere
            // and draw group before the swap.
            geometry->SetLocalSphere(part->GetLocalSphere());
            geometry->OnOwnerMoved();
            geometry->SetDrawGroup(part->GetDrawGroup(), false);
            std::swap(part, geometry);
        } else if (material) {
            // Holds a reference, so the old material outlives its replacement on the part and can
            // go into the entry.
            const BFRef<BFPCPrimitive> shown = part->GetMaterial();
            part->SetMaterial(material.Get());
            material = shown;
        }
    }
    // Flips the flag only if there are entries; a second call restores the first look.
    mAreVariantsActive ^= !mVariants.empty();
}
