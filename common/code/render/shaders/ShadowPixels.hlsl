// Pixel shaders for ShadowVertices.hlsl. The result is multiplied into the frame; pixels with an alpha of 0
// are discarded.

#include "ShadowMap.hlsl"

float4 Darken(float light, float alpha, float4 shadowColor, float4 oneMinusShadowColor)
{
    const float shadow = alpha * (1 - light);
    return float4((shadowColor + oneMinusShadowColor * (1 - shadow)).rgb, shadow);
}

float4 psShadowDirectional(Seen seen, uniform float4 shadowMapFarClipPlane : register(c5),
                           uniform float4 shadowColor : register(c7),
                           uniform float4 oneMinusShadowColor : register(c8)) : COLOR
{
    const bool inFront = dot(shadowMapFarClipPlane.xyz, seen.t1.xyz) + shadowMapFarClipPlane.w >= 0;
    return Darken(Light(seen.t0), inFront ? seen.color.a : 0, shadowColor, oneMinusShadowColor);
}

// Attenuation of the light: its shadow fades with distance as the light does.
float Reach(float3 way, sampler2D atten2DMap, sampler2D atten1DMap)
{
    return 1 - saturate(tex2D(atten2DMap, way.xy).a + tex2D(atten1DMap, float2(way.z, 0.5)).a);
}

float4 psShadowSpot(Seen seen, uniform sampler2D spotLightMap : register(s1),
                    uniform sampler2D atten2DMap : register(s2), uniform sampler2D atten1DMap : register(s3),
                    uniform float4 shadowMapClipPlane : register(c5),
                    uniform float4 shadowColor : register(c7),
                    uniform float4 oneMinusShadowColor : register(c8)) : COLOR
{
    const bool inFront = dot(shadowMapClipPlane.xyz, seen.t3.xyz) + shadowMapClipPlane.w >= 0;
    const float power = tex2Dproj(spotLightMap, seen.t1).a * Reach(seen.t2.xyz, atten2DMap, atten1DMap);
    const float light = lerp(1, Light(seen.t0), power);
    return Darken(light, inFront ? seen.color.a : 0, shadowColor, oneMinusShadowColor);
}

float4 psShadowPoint(Seen seen, uniform sampler2D atten2DMap : register(s1),
                     uniform sampler2D atten1DMap : register(s2), uniform float4 shadowMapPos : register(c5),
                     uniform float4 shadowMapDirCosAngle : register(c6),
                     uniform float4 shadowColor : register(c7),
                     uniform float4 oneMinusShadowColor : register(c8)) : COLOR
{
    // The shadow map only covers a cone around its direction.
    const float3 ray = normalize(seen.t2.xyz - shadowMapPos.xyz);
    const bool inCone = dot(ray, shadowMapDirCosAngle.xyz) >= shadowMapDirCosAngle.w;
    const float power = Reach(seen.t1.xyz, atten2DMap, atten1DMap);
    const float light = lerp(1, Light(seen.t0), power);
    return Darken(light, inCone ? seen.color.a : 0, shadowColor, oneMinusShadowColor);
}

float4 psShadowTextured(Seen seen, uniform sampler2D primaryMap : register(s0)) : COLOR
{
    const float4 surface = tex2D(primaryMap, seen.t0.xy);
    return Paint(float4(surface.rgb * seen.color.rgb * 2 * Light(seen.t1), surface.a));
}
