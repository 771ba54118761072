// People: three bones move each corner, and the lights of the scene light it.

#include "lights.hlsl"

float4x3 g_mBones[23] : register(c24);

struct Corner {
    float4 place : POSITION;
    float3 normal : NORMAL;
    float4 bones : BLENDINDICES; // their numbers
    float3 weights : BLENDWEIGHT;
    float4 color : COLOR0;
    float2 uv0 : TEXCOORD0;
};

struct Seen {
    float4 place : POSITION;
    float4 color : COLOR0;
    float4 t0 : TEXCOORD0;
    float fog : FOG;
};

Seen Skin2DTex1(Corner corner)
{
    const int4 bones = D3DCOLORtoUBYTE4(corner.bones);
    const float4x3 bone = g_mBones[bones.x] * corner.weights.x + g_mBones[bones.y] * corner.weights.y
        + g_mBones[bones.z] * corner.weights.z;
    const float4 place = float4(mul(corner.place, bone), 1);
    const float3 normal = mul(corner.normal, (float3x3)bone);

    Seen seen;
    seen.place = mul(place, g_mWVP);
    seen.color = float4(Light(place.xyz, normal), 1) * corner.color;
    seen.t0 = float4(corner.uv0, 0, 1);
    seen.fog = Fog(place.xyz);
    return seen;
}
