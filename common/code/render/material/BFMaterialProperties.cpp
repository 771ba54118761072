#include "common/code/render/material/BFMaterialProperties.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFMath.h"

namespace {

// Visits the fields in file order; the extra bytes follow them.
template <class Material, class Visitor> void VisitFields(Material& material, Visitor visit)
{
    visit(material.mColours);
    visit(material.mSpecularPower);
    visit(material.mSpecularScale);
    visit(material.mFlags);
    visit(material.mMirrorKind);
    visit(material.mMirrorBlend);
    visit(material.mPercent);
    visit(material.mType);
    visit(material.mHighlight.bytes[0]);
    visit(material.mHighlight.bytes[1]);
    visit(material.mHighlight.colour);
    visit(material.mHighlight.bytes[2]);
    visit(material.mHighlight.strength);
}

} // namespace

bool BFMaterialProperties::Equals(const BFMaterialProperties& other) const
{
    return mMirrorKind == other.mMirrorKind && mType == other.mType &&
           mHighlight.bytes == other.mHighlight.bytes && mHighlight.colour == other.mHighlight.colour &&
           IsNearlyZero(mHighlight.strength - other.mHighlight.strength) &&
           IsNearlyZero(mMirrorBlend - other.mMirrorBlend) && mColours == other.mColours &&
           mSpecularPower == other.mSpecularPower && mSpecularScale == other.mSpecularScale &&
           mFlags == other.mFlags && mPercent == other.mPercent && mExtra == other.mExtra;
}

std::istream& ReadMaterialRecord(std::istream& in, BFMaterialProperties& material)
{
    VisitFields(material, [&](auto& field) { ReadBytes(in, field); });
    material.mExtra.resize(ReadCount(in, 1));
    return in.read(reinterpret_cast<char*>(material.mExtra.data()), std::streamsize(material.mExtra.size()));
}

std::ostream& WriteMaterialRecord(std::ostream& out, const BFMaterialProperties& material)
{
    VisitFields(material, [&](const auto& field) { WriteBytes(out, field); });
    WriteBytes(out, std::uint32_t(material.mExtra.size()));
    return out.write(reinterpret_cast<const char*>(material.mExtra.data()),
                     std::streamsize(material.mExtra.size()));
}

BFColor& HalveColour(BFColor& colour)
{
    colour.red *= 0.5f, colour.green *= 0.5f, colour.blue *= 0.5f;
    return colour;
}
