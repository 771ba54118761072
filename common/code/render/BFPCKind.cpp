#include "common/code/render/BFPCKind.h"

#include "common/code/render/BFPCDraw.h"
#include "common/code/render/material/BFPCMaterialDesc.h"

#include <algorithm>

namespace {

using S = BFPCShaders;
using L = BFPCLightShaders;
using D = BFPCDraw;
using Kind = BFPCKind;

constexpr std::uint32_t P = BFPCMaterialDesc::kPrimary, B = BFPCMaterialDesc::kFirstBlend, C = B << 1,
                        Dm = BFPCMaterialDesc::kDarkmap, E = BFPCMaterialDesc::kSphereEnv,
                        N = BFPCMaterialDesc::kNormal, X = BFPCMaterialDesc::kDistortion,
                        Sp = BFPCMaterialDesc::kSpecMask, A = BFPCMaterialDesc::kFirstAux;

constexpr BFPCLayer kPrimary = {
    "P", &S::vsDiffuse, &S::psTextureModulate, &S::psTextureModulate2x, &S::psTexture, &S::vsDiffusePmDynLit};
constexpr BFPCLayer kBrightPrimary = {"P",     &S::vsDiffuse, &S::psTextureModulate2x,
                                      nullptr, &S::psTexture, &S::vsDiffusePmDynLit};
constexpr BFPCLayer kPainted = {"P", &S::vsDiffuse, &S::psTextureModulate2x};
constexpr BFPCLayer kTwoMaps = {"DP", &S::vsDiffuse, &S::psTwoMaps2x};
constexpr BFPCLayer kSphere = {"E", &S::vsSphereEnv, &S::psTextureFactor};
constexpr BFPCLayer kMaskedSphere = {"SE", &S::vsPrimarySphereEnv, &S::psSpecEnv};
constexpr BFPCLayer kMaskedScreen = {"SA", &S::vsScreenMap, &S::psScreenMap};
constexpr BFPCLayer kBumpedScreen = {"XA", &S::vsScreenMap, &S::psDistortion};
constexpr BFPCLayer kBumpedSurface = {"PXA", &S::vsPrimaryScreenMap, &S::psPrimaryDistortion};
constexpr BFPCLayer kBumpedDarkSurface = {"DPXA", &S::vsDarkmapScreenMap, &S::psDarkmapDistortion};
constexpr BFPCLayer kGlass = {"PB",    &S::vsSafetyGlass, &S::psSafetyGlass,
                              nullptr, nullptr,           &S::vsSafetyGlassDynLit};
constexpr BFPCLayer kNothing = {};

const BFPCKind kKinds[] = {
    {Kind::kFallback, 0, &D::DrawSurface, {"", &S::vsDiffuse, &S::psFactor}},
    {Kind::kUntextured,
     0,
     &D::DrawSurface,
     {"", &S::vsDiffuse, &S::psColour, &S::psColour2x, nullptr, &S::vsDiffuseDynLit}},
    {Kind::kPrimary, P, &D::DrawSurface, kPrimary, Kind::kAllLights},
    {.number = Kind::kDarkmap,
     .textures = Dm,
     .draw = &D::DrawSurface,
     .surface = {"D", &S::vsDiffuse, &S::psTexture},
     .lights = Kind::kAllLights,
     .hasFog = false},
    {Kind::kPrimaryDarkmap, P | Dm, &D::DrawSurface, kTwoMaps, Kind::kAllLights},
    {Kind::kSphereEnv, E, &D::DrawSurface, kSphere, Kind::kAllLights},
    {Kind::kPrimarySphereEnv,
     P | E,
     &D::DrawSurface,
     {"PE", &S::vsPrimarySphereEnv, &S::psPrimarySphereEnv, &S::psPrimarySphereEnvLit, nullptr,
      &S::vsDiffusePmSEmDynLit},
     Kind::kAllLights,
     -1,
     Kind::kWhenTransparent,
     kPrimary,
     kSphere},
    {Kind::kPrimarySpecMaskSphereEnv,
     P | E | Sp,
     &D::DrawSurface,
     {"PSE", &S::vsSpecMaskSphereEnv, &S::psSpecMaskSphereEnv, nullptr, nullptr, &S::vsDiffusePmSmSEmDynLit},
     Kind::kAllLights,
     L::kSpecular,
     Kind::kWhenBlended,
     kBrightPrimary,
     kMaskedSphere},
    {Kind::kPrimaryDarkmapSphereEnv,
     P | Dm | E,
     &D::DrawSurface,
     {"DPE", &S::vsDarkmapSphereEnv, &S::psDarkmapSphereEnv},
     Kind::kAllLights},
    {Kind::kPrimaryDarkmapSpecMaskSphereEnv,
     P | Dm | E | Sp,
     &D::DrawSurface,
     {"DPSE", &S::vsDarkmapSpecMaskSphereEnv, &S::psDarkmapSpecMaskSphereEnv},
     Kind::kAllLights,
     L::kDarkmap},
    {Kind::kTint, 0, &D::DrawTint, kNothing},
    {Kind::kMotionEffect, P | B, &D::DrawMotion, kNothing},
    {Kind::kHighlight, 0, &D::DrawHighlight, kNothing},
    {Kind::kFluid, P | E, &D::DrawSurface, {"PE", &S::vsPrimarySphereEnv, &S::psFluid}},
    {Kind::kSkinnedPrimary,
     P,
     &D::DrawSurface,
     {"P", {}, &S::psTextureModulate2x, nullptr, &S::psTexture, &S::vsSkin2DTex1},
     Kind::kHighlights,
     L::kSpecular},
    {Kind::kSkinnedPrimarySpecMask,
     P | Sp,
     &D::DrawSurface,
     {"P", {}, &S::psTextureModulate2x, nullptr, nullptr, &S::vsSkin2DTex1},
     Kind::kHighlights,
     L::kSpecular},
    {Kind::kPrimaryNormal, P | N, &D::DrawSurface, kBrightPrimary, Kind::kAllLights, L::kNormalMap},
    {Kind::kPrimaryDarkmapNormal, P | Dm | N, &D::DrawSurface, kTwoMaps, Kind::kAllLights,
     L::kNormalMapDarkmap},
    {Kind::kPrimarySpecMask, P | Sp, &D::DrawSurface, kPrimary, Kind::kAllLights, L::kSpecular},
    {Kind::kPrimaryDarkmapSpecMask, P | Dm | Sp, &D::DrawSurface, kTwoMaps, Kind::kAllLights, L::kDarkmap},
    {Kind::kPrimarySpecMaskAux,
     P | Sp | A,
     &D::DrawSurface,
     {"PSA", &S::vsPrimaryScreenMap, &S::psPrimaryScreenMap},
     Kind::kAllLights,
     L::kSpecular,
     Kind::kWhenBlended,
     kPainted,
     kMaskedScreen},
    {Kind::kPrimaryDistortionAux, P | X | A, &D::DrawSurface, kBumpedSurface, Kind::kAllLights, -1,
     Kind::kWhenBlended, kPainted, kBumpedScreen},
    {Kind::kPrimaryDistortionSpecMaskAux, P | X | Sp | A, &D::DrawSurface, kBumpedSurface, Kind::kAllLights,
     L::kSpecular, Kind::kWhenBlended, kPainted, kBumpedScreen},
    {Kind::kPrimaryDarkmapSpecMaskAux,
     P | Dm | Sp | A,
     &D::DrawSurface,
     {"DPSA", &S::vsDarkmapScreenMap, &S::psDarkmapScreenMap},
     Kind::kAllLights,
     L::kDarkmap},
    {Kind::kPrimaryDarkmapDistortionAux, P | Dm | X | A, &D::DrawSurface, kBumpedDarkSurface,
     Kind::kAllLights},
    {Kind::kPrimaryDarkmapDistortionSpecMaskAux, P | Dm | X | Sp | A, &D::DrawSurface, kBumpedDarkSurface,
     Kind::kAllLights, L::kDarkmap},
    {Kind::kShadowPass, 0, &D::DrawShadowPass, kNothing},
    {Kind::kColorOverlay, 0, &D::DrawColorOverlay, kNothing},
    {Kind::kBulletHole, P | B | N, &D::DrawBulletHole, kNothing},
    {Kind::kWaterDrops, P | X | A, &D::DrawLens, {"PAX", &S::vsWaterDrops, &S::psWaterDrops}},
    {Kind::kPrimaryBlend, P | B, &D::DrawSurface, {"PB", &S::vsDiffuse, &S::psPrimaryBlend}},
    {.number = Kind::kFrost,
     .textures = P | B | C,
     .draw = &D::DrawSurface,
     .surface = {"PBC", &S::vsDiffuse, &S::psFrost},
     .hasFog = false},
    {Kind::kEffectTexture, P, &D::DrawSurface, {"P", &S::vsScreenPassThrough, &S::psTextureModulate}},
    {Kind::kHeatHaze, P | X, &D::DrawLens, {"XP", &S::vsHeatHaze, &S::psHeatHaze}},
    {Kind::kAdditive, 0, &D::DrawAdditive, kNothing},
    {Kind::kWater, P | E | N, &D::DrawWater, kNothing},
    {Kind::kSafetyGlass,
     P | B | E | Sp,
     &D::DrawSurface,
     kGlass,
     Kind::kNoLights,
     -1,
     Kind::kWhenMirroring,
     kGlass,
     {"SBE", &S::vsDarkmapSphereEnv, &S::psSafetyGlassSpec}},
};

} // namespace

const BFPCKind* BFPCKind::Find(int number)
{
    const auto kind = std::ranges::find(kKinds, number, &BFPCKind::number);
    return kind != std::end(kKinds) ? kind : nullptr;
}
