// Blends two or three textures on one surface.

#include "Common.hlsl"

float4 psPrimaryBlend(Seen seen, uniform sampler2D primaryMap : register(s0),
                      uniform sampler2D primaryBlendMap : register(s1),
                      uniform float4 tFactor : register(c0)) : COLOR
{
    const float4 below = tex2D(primaryMap, seen.t0.xy);
    const float4 above = tex2D(primaryBlendMap, seen.t1.xy) * tFactor;
    return Paint(float4(lerp(below.rgb, above.rgb, above.a), below.a) * seen.color);
}

// Ice on the lens: a blurred copy of the screen under a crystal texture. The mask and tFactor.a control its
// extent.
float4 psFrost(Seen seen, uniform sampler2D maskMap : register(s0),
               uniform sampler2D blurredMap : register(s1), uniform sampler2D detailMap : register(s2),
               uniform float4 tFactor : register(c0)) : COLOR
{
    const float3 ice = tex2D(detailMap, seen.t2.xy).rgb * tFactor.rgb;
    const float alpha = tex2D(maskMap, seen.t0.xy).a * seen.color.a * tFactor.a;
    return Paint(float4(tex2D(blurredMap, seen.t1.xy).rgb + ice, alpha));
}
