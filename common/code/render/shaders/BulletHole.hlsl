// Bullet holes with parallax: a height map shifts the texture with the view angle. LIGHTS: 0 to 3.

#include "Common.hlsl"

Seen vsBulletHole(Corner corner)
{
    const float3 toEye = normalize(g_CamPos.xyz - corner.place.xyz);
    const float3 normal = cross(corner.tangent, corner.binormal);
    Seen seen = Show(corner);
    seen.t1 = float4(dot(toEye, corner.tangent), dot(toEye, corner.binormal), dot(toEye, normal), 1);
    seen.t2 = float4(corner.tangent, 0);
    seen.t3 = float4(corner.binormal, 0);
    return seen;
}

float4 gLights[7] : register(c5); // ambient colour, then direction and colour of each light

// gParams: depth of the holes along u and v, exponent and strength of the highlights.
float4 psBulletHole(Seen seen, uniform sampler2D primaryMap : register(s0),
                    uniform sampler2D heightMap : register(s1), uniform sampler2D normalMap : register(s2),
                    uniform float4 gParams : register(c3),
                    uniform float4 gMatSpecular : register(c4)) : COLOR
{
    const float3 toEye = normalize(seen.t1.xyz);
    const float depth = 1 - tex2D(heightMap, seen.t0.xy).a;
    const float2 uv = seen.t0.xy - depth * gParams.xy * toEye.xy;
    const float4 surface = tex2D(primaryMap, uv);
    float3 diffuse = gLights[0].rgb;
    float3 specular = 0;
#if LIGHTS > 0
    const float3 normal = normalize(tex2D(normalMap, uv).xyz * 2 - 1);
    const float3 outward = cross(seen.t2.xyz, seen.t3.xyz);
    for (int i = 0; i < LIGHTS; ++i) {
        const float3 way = gLights[2 * i + 1].xyz;
        const float3 toLight =
            normalize(float3(dot(way, seen.t2.xyz), dot(way, seen.t3.xyz), dot(way, outward)));
        const float3 color = gLights[2 * i + 2].rgb;
        const float shine = saturate(dot(normal, normalize(toEye + toLight)));
        diffuse += saturate(dot(normal, toLight)) * color;
        specular += pow(shine, max(gParams.z, 1)) * gParams.w * color;
    }
#endif
    return Paint(float4(surface.rgb * diffuse + specular * gMatSpecular.rgb, surface.a) * seen.color);
}
